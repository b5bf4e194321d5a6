/*
 * Checks the pure calculations on expenses, days, profit and shifts with small hand-made rows,
 * each holding the edge case that its expected result turns on.
 */
import { expect, test } from 'vitest'
import { latestRows, presence, profitShare, sumByCategory } from './detailRules'

test('expenses by category, the largest first', () => {
  // A null and an empty type fall into one group: 4 + 3 = 7 puts it ahead of 5, though neither row
  // is larger alone.
  const expenses = [
    { turi: 'Soliq', miqdor: 5 },
    { turi: null, miqdor: 4 },
    { turi: '', miqdor: 3 },
  ]
  expect(sumByCategory(expenses)).toEqual([
    { category: 'Boshqa', count: 2, total: 7 },
    { category: 'Soliq', count: 1, total: 5 },
  ])
})

test('the five latest days', () => {
  // Six days for five places: 2025-12-31 drops out because whole dates are compared, year first.
  const days = ['2026-12-01', '2026-12-31', '2026-11-30', '2026-12-02', '2025-12-31', '2026-12-30']
  expect(latestRows(days.map((sana) => ({ sana }))).map(({ sana }) => sana.slice(5))).toEqual(['12-31', '12-30', '12-02', '12-01', '11-30'])
})

// The last row leaves out `perThousand`, which `toMatchObject` then does not check.
test.each([
  [750, 1000, { isLoss: false, percent: 75, perThousand: 750 }],
  [0, 0, { isLoss: false, percent: 0, perThousand: 0 }],
  [-500, 0, { isLoss: true, percent: 0 }],
])('a profit of %i out of %i', (profit, taken, share) => {
  expect(profitShare(profit, taken)).toMatchObject(share)
})

test('who came, and who is still there', () => {
  const staff = (['ali', 'vali', 'gani', 'on leave'] as const).map((user_id) => ({
    user_id,
    absence: user_id === 'on leave' ? ('leave' as const) : ('absent' as const),
  }))
  // Two shifts still count ali once, and his open one gives `since`. A shift keeps vali from being
  // missing despite his 'absent', so only gani is.
  const shifts = [
    { user_id: 'ali', keldim_vaqt: '2026-12-31T04:00Z', ketdim_vaqt: '2026-12-31T09:00Z' },
    { user_id: 'ali', keldim_vaqt: '2026-12-31T10:00Z', ketdim_vaqt: null },
    { user_id: 'vali', keldim_vaqt: '2026-12-31T04:00Z', ketdim_vaqt: '2026-12-31T09:00Z' },
  ]
  expect(presence(staff, shifts)).toEqual({
    came: 2,
    missing: 1,
    atWork: [{ person: staff[0], since: '2026-12-31T10:00Z' }],
  })
})
