import { expect, it } from 'vitest'
import { takePeriod } from './periods.ts'
import { wordsOf } from './words.ts'

it.each([
  ['kechagi savdo', '2027-01-01', '2026-12-31', '2026-12-31'],
  ['shu oyda savdo', '2027-01-01', '2027-01-01', '2027-01-31'],
  ["o'tgan oy savdosi", '2027-03-31', '2027-02-01', '2027-02-28'],
  ['утган ойдаги savdo', '2027-01-01', '2026-12-01', '2026-12-31'],
  ["o'tgan hafta savdo", '2027-01-01', '2026-12-19', '2026-12-25'],
  ['oxirgi 30 kunlik savdo', '2027-01-01', '2026-12-03', '2027-01-01'],
  ['noyabr oyida savdo', '2027-01-01', '2026-11-01', '2026-11-30'],
  ['dekabrdagi savdo', '2026-12-31', '2026-12-01', '2026-12-31'],
  ['savdo 2025 yil dekabr', '2027-01-01', '2025-12-01', '2025-12-31'],
  ['savdo октябрда', '2026-12-31', '2026-10-01', '2026-10-31'],
  ['30-dekabr kuni savdo', '2027-01-01', '2026-12-30', '2026-12-30'],
  ['1-yanvarda savdo', '2027-01-01', '2027-01-01', '2027-01-01'],
  ['savdo 05.03', '2027-03-04', '2026-03-05', '2026-03-05'],
  ['juma kuni savdo', '2027-01-01', '2026-12-25', '2026-12-25'],
  ["o'tgan hafta dushanba savdo", '2027-01-01', '2026-12-21', '2026-12-21'],
  ["o'tgan yil dekabrda savdo", '2027-01-01', '2026-12-01', '2026-12-31'],
  ["o'tgan yil savdo", '2027-01-01', '2026-01-01', '2026-12-31'],
  ['5-12 yanvar savdo', '2027-01-20', '2027-01-05', '2027-01-12'],
  ['28 dekabrdan 3 yanvargacha savdo', '2027-01-20', '2026-12-28', '2027-01-03'],
  ['28 dekabr - 3 yanvar savdo', '2027-01-20', '2026-12-28', '2027-01-03'],
  ['oxirgi ikki hafta savdo', '2027-01-20', '2027-01-07', '2027-01-20'],
])('"%s" on %s', (question, today, from, to) => {
  const { period, rest } = takePeriod(wordsOf(question), today)
  expect([period?.days, rest.map((word) => word.slice(0, 5))]).toEqual([{ from, to }, ['savdo']])
  // The name that the answer gives the days asks for the same ones.
  expect(takePeriod(wordsOf(period?.name ?? ''), today)).toEqual({ period, rest: [] })
})

it.each(['31-noyabr savdo', '2028 yil savdo', 'kechagacha savdo', '12.50 mln'])('"%s" names no days that are known', (question) => {
  expect(takePeriod(wordsOf(question), '2027-01-01').period).toBeUndefined()
})
