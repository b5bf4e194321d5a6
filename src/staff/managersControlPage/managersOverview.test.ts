import { expect, test } from 'vitest'
import { USUAL_TERMS } from '#/attendance/workTerms'
import { NO_ROWS } from '#/finance/financeTotals'
import { isOnline, type ManagersMonth, overviewManagers } from './managersOverview'

const now = new Date('2026-10-31T12:00+05:00')
const manager = (user_id: string) => ({ id: `p-${user_id}`, user_id, ism: user_id, avatar_url: null, branch_id: 'here', branches: null })
const minutesAgo = (minutes: number) => new Date(now.getTime() - minutes * 60_000).toISOString()
const nothing: ManagersMonth = {
  attendance: [],
  termsOf: () => ({ ...USUAL_TERMS, free: { '2026-10-04': 'rest', '2026-10-11': 'rest', '2026-11-01': 'rest' } }),
  branchRows: new Map(),
  sales: [],
  expenses: [],
  salaries: [],
  bonuses: [],
  collected: [],
  markups: new Map([['here', 25]]),
}

test('who checked in less than 15 minutes ago is online and comes first', () => {
  const checkIn = (user_id: string, minutes: number) => ({
    id: '',
    user_id,
    keldim_vaqt: minutesAgo(minutes),
    ketdim_vaqt: now.toISOString(),
    last_ping_at: null,
    last_heartbeat_at: null,
  })
  const month = { ...nothing, attendance: [checkIn('b', 16), checkIn('c', 14), checkIn('c', 300)] }
  const board = overviewManagers([manager('b'), manager('a'), manager('c')], month, now)
  expect(board.map((one) => [one.ism, isOnline(one, now.getTime()), one.attendance_days])).toEqual([
    ['c', true, 1],
    ['a', false, 0],
    ['b', false, 1],
  ])
})

test('who was here last month is not forgotten on the first', () => {
  const midnight = new Date('2026-11-01T00:05+05:00')
  const attendance = [
    { id: '', user_id: 'a', keldim_vaqt: '2026-10-31T23:55+05:00', ketdim_vaqt: null, last_ping_at: null, last_heartbeat_at: null },
  ]
  expect(overviewManagers([manager('a')], { ...nothing, attendance }, midnight)).toMatchObject([
    { last_active: new Date('2026-10-31T23:55+05:00'), attendance_days: 0 },
  ])
})

test('his month until now; the profit is that of his branch, whoever has entered its sales', () => {
  const days = ['01', '02', '03', '05', '06', '07', '08', '09', '10', '12']
  const attendance = days.map((day, i) => ({
    id: day,
    user_id: 'a',
    keldim_vaqt: `2026-10-${day}T09:${i < 2 ? 30 : 10}+05:00`,
    ketdim_vaqt: `2026-10-${day}T18:00+05:00`,
    last_ping_at: null,
    last_heartbeat_at: null,
  }))
  const sana = '2026-10-05'
  const sale = { naxt: 1000, humo: 200, uzkard: 30, click: 4 }
  const branchRows = new Map([
    ['here', { ...NO_ROWS, sales: [{ sana, ...sale, naxt: 10_000, qora_kassa: 0, uyga_pul: 0, ortiqcha_summa: 0 }] }],
  ])
  const [board] = overviewManagers(
    [manager('a')],
    {
      ...nothing,
      attendance,
      branchRows,
      sales: [{ user_id: 'a', ...sale }],
      expenses: [{ created_by: 'a', miqdor: 5000 }],
      bonuses: [{ user_id: 'a', amount: 150_000 }],
      collected: [{ paid_by: 'a', amount: 50_000 }],
    },
    new Date('2026-10-13T20:00+05:00'),
  )
  expect(board).toMatchObject({
    attendance_days: 10,
    work_days: 11,
    late_count: 2,
    sales_total: 1234,
    expenses_total: 5000,
    profit: 2047,
    rating: { score: 10 },
  })
})
