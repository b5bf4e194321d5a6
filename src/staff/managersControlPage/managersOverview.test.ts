import { expect, test } from 'vitest'
import { NO_ROWS } from '#/finance/financeTotals'
import { type ManagersMonth, overviewManagers } from './managersOverview'

const now = new Date('2026-10-31T12:00')
const manager = (user_id: string) => ({ id: `p-${user_id}`, user_id, ism: user_id, avatar_url: null, branch_id: 'here', branches: null })
const minutesAgo = (minutes: number) => new Date(now.getTime() - minutes * 60_000).toISOString()
const nothing: ManagersMonth = {
  attendance: [],
  sales: [],
  expenses: [],
  salaries: [],
  bonuses: [],
  collected: [],
  markups: new Map([['here', 25]]),
  ofBranches: NO_ROWS,
}

test('who checked in less than 15 minutes ago is online and comes first', () => {
  const checkIn = (user_id: string, minutes: number) => ({ user_id, keldim_vaqt: minutesAgo(minutes), status: 'normal' })
  const month = { ...nothing, attendance: [checkIn('b', 16), checkIn('c', 14), checkIn('c', 300)] }
  const board = overviewManagers([manager('b'), manager('a'), manager('c')], month, now)
  expect(board.map(({ ism, online, attendance_days }) => [ism, online, attendance_days])).toEqual([
    ['c', true, 1],
    ['a', false, 0],
    ['b', false, 1],
  ])
})

test('who was here last month is not forgotten on the first', () => {
  const midnight = new Date('2026-11-01T00:05')
  const attendance = [{ user_id: 'a', keldim_vaqt: new Date('2026-10-31T23:55').toISOString(), status: 'normal' }]
  expect(overviewManagers([manager('a')], { ...nothing, attendance }, midnight)).toMatchObject([{ online: true, attendance_days: 0 }])
})

test('a full month of 31 days, its money and its rating', () => {
  const attendance = Array.from({ length: 31 }, (_, i) => ({
    user_id: 'a',
    keldim_vaqt: new Date(2026, 9, i + 1, 9).toISOString(),
    status: i < 2 ? 'kechikdi' : 'normal',
  }))
  const booked = { sana: '2026-10-05', branch_id: 'here' }
  const [board] = overviewManagers(
    [manager('a')],
    {
      ...nothing,
      attendance,
      sales: [{ user_id: 'a', naxt: 1000, humo: 200, uzkard: 30, click: 4 }],
      expenses: [{ created_by: 'a', miqdor: 700 }],
      ofBranches: {
        ...NO_ROWS,
        sales: [
          { ...booked, naxt: 5000 },
          { ...booked, branch_id: 'there', naxt: 9000 },
        ],
        expenses: [{ ...booked, miqdor: 300, turi: 'Ijara', source: 'branch' }],
      },
      bonuses: [{ user_id: 'a', amount: 150_000 }],
      collected: [{ paid_by: 'a', amount: 50_000 }],
    },
    now,
  )
  expect(board).toMatchObject({
    work_days: 30,
    attendance_pct: 103,
    sales_total: 1234,
    expenses_total: 700,
    profit: 700,
    rating: { score: 10 },
  })
})
