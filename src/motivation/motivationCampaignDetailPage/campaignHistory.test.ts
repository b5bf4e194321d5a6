import { expect, test } from 'vitest'
import { dailyPoints, timelineEvents } from './campaignHistory'

type History = Parameters<typeof dailyPoints>[0]

const history = {
  sales: [
    { id: 'b', sana: '2026-09-10', created_at: '2026-09-10T09:00', employee_id: 'Ali', quantity: 2, bonus_amount: 10_000 },
    { id: 'a', sana: '2026-09-08', created_at: '2026-09-08T09:00', employee_id: 'Ali', quantity: 1, bonus_amount: 5000 },
  ],
  returns: [
    { id: 'r', sana: '2026-09-09', created_at: '2026-09-09T09:00', employee_id: 'Vali', returned_quantity: 1, returned_bonus: 5000 },
  ],
} as unknown as History

test('a day with returns alone has its place, one without anything has none', () => {
  expect(dailyPoints(history)).toEqual([
    { sana: '2026-09-08', sotildi: 1, qaytarildi: 0 },
    { sana: '2026-09-09', sotildi: 0, qaytarildi: 1 },
    { sana: '2026-09-10', sotildi: 2, qaytarildi: 0 },
  ])
})

test('the timeline tells the latest first', () => {
  expect(timelineEvents(history, '2026-09-11T09:00', String).map(({ text }) => text)).toEqual([
    '📦 Motiv arxivlandi',
    'Ali 2 dona sotdi (+10,000)',
    'Vali 1 dona qaytardi (-5,000)',
    'Ali 1 dona sotdi (+5,000)',
  ])
})
