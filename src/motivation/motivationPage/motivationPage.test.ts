import { expect, test } from 'vitest'
import type { MotivationCampaign } from '../campaign'
import { campaignTopEmployees, campaignTotals, filterCampaigns } from './campaignTotals'
import { middleSquare, webpName } from './form/cropToSquareWebp'
import { findMistake } from './form/saveCampaign'

type Campaign = Parameters<typeof filterCampaigns>[0][number]
type Bonus = Parameters<typeof campaignTotals>[1]

const campaign = {
  status: 'active',
  remaining_quantity: 1,
  total_quantity: 10,
  bonus_per_unit: 5,
  start_date: '2026-01-01',
  end_date: '2999-01-01',
}
const campaigns = [campaign, { ...campaign, status: 'archived' }, { ...campaign, remaining_quantity: 0 }] as Campaign[]

test('the archive counts in the figures, but only its own chip lists it', () => {
  const lists = (['all', 'active', 'sold_out', 'archived'] as const).map((chip) => filterCampaigns(campaigns, chip, '2026-09-10').length)
  expect(lists).toEqual([2, 1, 1, 1])
  const bonus = {
    sales: [{ quantity: 20, bonus_amount: 100 }],
    returns: [{ returned_quantity: 3, returned_bonus: 15 }],
    payouts: [{ campaign_id: null, amount: 90 }],
  } as Bonus
  expect(campaignTotals(campaigns, bonus, '2026-09-10')).toMatchObject({
    active: 1,
    medicines: 3,
    fund: 150,
    net: 85,
    paid: 90,
    unpaid: -5,
    returned: 15,
  })
})

test('the five best employees, without those who have earned nothing', () => {
  const sales = ['a', 'b', 'c', 'd', 'e', 'f', 'g'].map((id, place) => ({
    id,
    employee_id: id,
    quantity: 1,
    bonus_amount: place === 6 ? 9 : 5,
  }))
  const returns = [
    { motivation_sale_id: 'a', employee_id: 'b', returned_quantity: 1, returned_bonus: 5 },
    { motivation_sale_id: 'of another branch', employee_id: 'b', returned_quantity: 1, returned_bonus: 5 },
  ]
  const top = campaignTopEmployees({ sales, returns, payouts: [] } as unknown as Bonus)
  expect(top.map(({ employee_id }) => employee_id)).toEqual(['g', 'b', 'c', 'd', 'e'])
})

const entry = { name: 'Para', branchId: 'b', total: '3', bonus: '5000', start: '2026-09-01', end: '2026-09-01', picture: null }

test.each([
  [{}, ''],
  [{ name: ' ' }, 'Dori nomini kiriting'],
  [{ branchId: '' }, 'Filialni tanlang'],
  [{ total: '' }, 'Miqdorni kiriting'],
  [{ total: '2.5' }, 'Miqdorni kiriting'],
  [{ total: '10001' }, 'Miqdorni kiriting'],
  [{ total: '0', before: { total_quantity: 0 } as MotivationCampaign, branchId: '' }, ''],
  [{ bonus: '0' }, 'Bonus miqdorini kiriting'],
  [{ end: '2026-08-31' }, "Tugash sanasi noto'g'ri"],
])('an entry with %o is answered "%s"', (changes, mistake) => {
  expect(findMistake({ ...entry, ...changes })).toBe(mistake)
})

test('a picture keeps its middle and its name', () => {
  expect(middleSquare(3000, 2000)).toEqual({ x: 500, y: 0, width: 2000, height: 2000 })
  expect(['photo.final.png', 'photo'].map(webpName)).toEqual(['photo.final.webp', 'photo.webp'])
})
