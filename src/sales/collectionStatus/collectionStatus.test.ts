import { expect, it } from 'vitest'
import { collectionMoneyTypes, collectionStatusOf, sumStatuses } from './collectionStatus'

it('counts the surplus once, and fills no till from that of another branch', () => {
  const tills = [
    { till: 900, surplus_balance: 70, closed_surplus: 20 },
    { till: -300, surplus_balance: 10, closed_surplus: 0 },
  ]
  const handedOver = [{ payment_type: 'uyga_pul', amount: 100 }]
  const statuses = collectionMoneyTypes.map((type) => collectionStatusOf(type, [], handedOver, tills))
  expect(statuses.map(({ remaining }) => remaining)).toEqual([0, 0, 0, 850, 50])
  expect(sumStatuses(statuses)).toMatchObject({ expected: 1000, remaining: 900 })
})
