import { describe, expect, it, test } from 'vitest'
import { describeWorkday, greetingForHour, heroDateText, tashkentDateParts } from './heroTexts'
import { showSumsIn } from './hiddenSums'
import {
  bonusFigures,
  clientDebtFigures,
  loanFigures,
  loanState,
  paymentPeriod,
  salaryPeriodText,
  takeHomeFigures,
  unpaidWages,
} from './ownFigures'
import type { OwnClientDebt, OwnCycle, OwnPayment } from './ownQueries'
import { seasonOf, seededRandoms } from './season/seasons'

const at = (clock: string, day = '2026-03-01') => `${day}T${clock}:00+05:00`

describe('the header', () => {
  it.each([
    ['04:59', 'Xayrli tun'],
    ['05:00', 'Xayrli tong'],
    ['11:00', 'Xayrli kun'],
    ['17:00', 'Xayrli kech'],
    ['22:00', 'Xayrli tun'],
  ])('greets at %s in Tashkent with %s', (clock, greeting) => {
    expect(greetingForHour(tashkentDateParts(at(clock)).hour).text).toBe(greeting)
  })

  it('follows the calendar of Tashkent', () => {
    const firstOfMarch = at('00:30') // the last of February elsewhere
    expect([heroDateText(firstOfMarch), seasonOf(firstOfMarch)]).toEqual(['Yakshanba, 1-mart', 'spring'])
    const seasons = ['2026-12-01', '2026-02-28', '2026-05-31', '2026-06-01', '2026-11-30'].map((day) => seasonOf(at('12:00', day)))
    expect(seasons).toEqual(['winter', 'winter', 'spring', 'summer', 'autumn'])
  })

  it.each<[string, [string, string?][], string, string]>([
    ['nobody has come', [], 'Bugun hali belgilanmagan', "Davomatga o'tish"],
    ['at work', [['09:05']], 'Ishdasiz · 09:05 dan', 'Bugun: 4 soat 15 daq'],
    ['back from lunch', [['08:00', '12:00'], ['13:05']], 'Ishdasiz · 08:00 dan', 'Bugun: 4 soat 15 daq'],
    [
      'a whole day',
      [
        ['09:00', '12:00'],
        ['13:00', '18:00'],
      ],
      'Bugungi smena yakunlandi',
      'Jami: 8 soat',
    ],
    ['less than an hour', [['09:00', '09:45']], 'Bugungi smena yakunlandi', 'Jami: 45 daq'],
  ])('says where the day stands: %s', (_, times, title, line) => {
    const sessions = times.map(([from, to]) => ({ user_id: 'u', keldim_vaqt: at(from), ketdim_vaqt: to ? at(to) : null }))
    expect(describeWorkday(sessions, Date.parse(at('13:20')))).toMatchObject({ title, line })
  })

  it('draws the same season everywhere', () => expect(seededRandoms(1, 7)).toEqual([114404 / 233280]))
})

describe('own money', () => {
  const loan = (miqdor: number, qoldiq: number, status: 'active' | 'paid' = 'active') => ({ miqdor, qoldiq, status })

  it('knows what is owed and what is left of the salary', () => {
    expect(loanFigures([loan(600_000, 250_000), loan(400_000, 0, 'paid')])).toEqual({
      ...{ borrowed: 1_000_000, remaining: 250_000, repaid: 750_000, percent: 75 },
    })
    expect(loanFigures([]).percent).toBeUndefined()
    expect(takeHomeFigures(3_000_000, 4_000_000)).toEqual({ takeHome: 0, percent: 0 })
    expect(takeHomeFigures(0, 0).percent).toBeUndefined()
    expect(takeHomeFigures(4_000_000, 900_000, 3_000_000).takeHome).toBe(2_100_000)
    expect([loan(5, 5), loan(5, 2), loan(5, 0, 'paid')].map((one) => loanState(one).label)).toEqual(['Berilgan', 'Qisman', "To'langan"])
  })

  it('counts the bonuses of the month apart', () => {
    const bonuses = [
      { amount: 100, created_at: '2026-03-02T08:00:00Z' },
      { amount: 40, created_at: '2025-03-02T08:00:00Z' },
    ]
    expect(bonusFigures(bonuses, '2026-03')).toEqual({ month: 100, total: 140 })
  })

  it('leaves out closed debts of clients, not the clients', () => {
    const debt = (client_name: string, status: OwnClientDebt['status'], remaining_amount: number) => ({
      client_name,
      status,
      remaining_amount,
    })
    const debts = [debt('Ali', 'active', 10), debt('Ali', 'overdue', 5), debt('Vali', 'paid', 0), debt('Gani', 'closed', 0)]
    expect(clientDebtFigures(debts)).toEqual({ open: { count: 3, remaining: 15 }, overdue: { count: 1, remaining: 5 }, clients: 3 })
  })

  const cycle: OwnCycle = {
    ...{ id: 'c', cycle_no: 3, cycle_start: '2026-01-05', cycle_end: '2026-02-03', kind: 'cycle30' },
    ...{
      base_salary: 4_000_000,
      marked_paid: false,
      paid: [{ cycle_id: 'c', jami_maosh: 1_000_000, jarima: 0 }],
      accountSince: '2026-02-03',
    },
  }
  const payment = { cycle_id: 'c', oy: 5, yil: 2026, jami_maosh: 900_000 } as OwnPayment

  it('still gets what ended periods owe, but not what was paid before he had an account', () => {
    expect(unpaidWages([cycle], '2026-02-03')).toEqual({ running: 3_000_000, hasAdvance: true, earlier: 0 })
    expect(unpaidWages([cycle], '2026-02-04')).toEqual({ running: undefined, hasAdvance: false, earlier: 3_000_000 })
    expect(unpaidWages([{ ...cycle, accountSince: '2026-02-04' }], '2026-02-04').earlier).toBe(0)
  })

  it('names the period of a payment', () => {
    expect(paymentPeriod(payment, [cycle])).toBe('3-davr · 05.01–03.02.2026')
    expect(paymentPeriod(payment, [])).toBe('May 2026')
    const text = (cycles: OwnCycle[], payments: OwnPayment[], today: string) => salaryPeriodText({ cycles, payments, today }, String)
    expect(text([cycle], [payment], '2026-02-03')).toBe('Joriy davr: 05.01–03.02 · oxirgi: 900000')
    expect(text([cycle], [], '2026-01-05')).toBe('Joriy davr: 05.01–03.02')
    expect(text([cycle], [payment], '2026-02-04')).toBe('Oxirgi: 3-davr · 05.01–03.02.2026 — 900000')
    expect(text([], [], '2026-02-04')).toBeUndefined()
  })
})

test.each([
  [
    "3-davr · 05.01–03.02.2026 uchun 2 300 000 so'm to'landi. Qarzdan 400,000 so‘m ushlab qolindi.",
    "3-davr · 05.01–03.02.2026 uchun ••••• so'm to'landi. Qarzdan ••••• so‘m ushlab qolindi.",
  ],
  ["Majlis soat 18:00\n50 000 so'm olib keling", "Majlis soat 18:00\n••••• so'm olib keling"],
  ['5 kun qoldi', '5 kun qoldi'],
])('hides the sums of a notice, and nothing else: %s', (text, hidden) => {
  expect(showSumsIn(text, true).replaceAll('\u00a0', ' ')).toBe(hidden)
  expect(showSumsIn(text, false).replaceAll('\u00a0', ' ')).toBe(text)
})
