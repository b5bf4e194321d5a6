import { expect, test } from 'vitest'
import { addSerialRange, QUICK_PICKS } from './serialChoice'
import { checkTransfer, type TransferEntry } from './submitCampaignTransfer'

const upTo = (count: number) => Array.from({ length: count }, (_, position) => position + 1)

test.each([
  [0, [[], [], [], [], []]],
  [1, [[1], [1], [1], [1], []]],
  [7, [[1], [1, 2, 3], [5, 6, 7], upTo(7), []]],
  [10, [[1, 2], [1, 2, 3, 4, 5], [6, 7, 8, 9, 10], upTo(10), []]],
])('quick picks of %i numbers', (count, expected) => {
  expect(QUICK_PICKS.map(({ pick }) => pick(upTo(count)))).toEqual(expected)
})

test.each([
  ['10', '14', [11, 13], "+2 raqam qo'shildi · 3 bo'sh emas"],
  [' 11.9', '11x', [11], "+1 raqam qo'shildi"],
  ['1', '1000000000', [11, 13, 40], "+3 raqam qo'shildi · 999999997 bo'sh emas"],
  ['5', '3', undefined, "Diapazon noto'g'ri"],
  ['', '3', undefined, "Diapazon noto'g'ri"],
])('the range %s to %s', (from, to, added, message) => {
  const result = addSerialRange(from, to, [11, 13, 40], new Set([11]))
  expect(result.ok ? [[...result.chosen].sort(), result.done] : [undefined, result.error]).toEqual([added, message])
})

test('tells the first thing that a transfer lacks', () => {
  const campaign = { id: 'c', branch_id: 'a', title: 'Aspirin', remaining: 100 }
  const about = { kind: 'srog', campaignId: 'c', campaign, toBranchId: 'b' } as const
  const entry: TransferEntry = { ...about, amount: 100, picked: [], serials: [], reason: ' besh! ', userId: 'u' }
  const cases: [Partial<TransferEntry>, string][] = [
    [{}, ''],
    [{ campaign: undefined, toBranchId: '' }, 'Kampaniya tanlang'],
    [{ toBranchId: '', reason: '' }, 'Qabul qiluvchi filialni tanlang'],
    [{ toBranchId: 'a' }, "Bir xil filialga o'tkazib bo'lmaydi"],
    [{ reason: ' tort ', amount: 0 }, "Sabab kamida 5 belgi bo'lishi kerak"],
    [{ amount: 0 }, 'Summa kiriting'],
    [{ amount: 100.5 }, 'Qoldiqdan oshib ketdi'],
    [{ kind: 'motiv' }, 'Kamida bitta motiv raqamini tanlang'],
  ]
  for (const [part, message] of cases) expect(checkTransfer({ ...entry, ...part })).toBe(message)
})
