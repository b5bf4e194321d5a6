import { expect, test } from 'vitest'
import { remainingShortage, validateRejectReason } from './shortages'

test.each([
  [100, 30, 70],
  [100, 150, 0],
  [100, null, 100],
])('of a shortage of %s with %s awaiting approval %s can be filled', (qolgan_kamomad, kutilmoqda, left) => {
  expect(remainingShortage({ qolgan_kamomad, kutilmoqda })).toBe(left)
})

test('only a rejection needs a reason', () => {
  expect(validateRejectReason(false, '  ')).toBe('Rad etish sababini yozing')
  expect(validateRejectReason(false, 'xato summa')).toBeNull()
  expect(validateRejectReason(true, '')).toBeNull()
})
