import { expect, test } from 'vitest'
import type { ClientDebt, ClientDebtPayment } from '../clientDebts'
import { buildTimeline, type DebtHistory } from './timeline'

test('the history runs from the newest entry back, a debt before what came at the same moment', () => {
  const [first, second] = ['2026-05-01T10:00', '2026-05-02T10:00']
  const debts = [{ id: '1', created_at: first, amount: 5, source_type: 'imported', employee_id: 'a' }] as ClientDebt[]
  const history = {
    payments: [{ id: '1', created_at: first, amount: 3, payment_method: null, paid_by: 'b' }] as ClientDebtPayment[],
    messages: [{ id: '1', created_at: first, sent_at: second, template_key: 'other' }],
    events: [
      { id: '1', created_at: first, event_type: 'due_changed', payload: null },
      { id: '2', created_at: first, event_type: 'due_changed', payload: { to: '2026-06-09' } },
      { id: '3', created_at: first, event_type: 'payment_deleted', payload: {} },
    ],
  } as unknown as DebtHistory
  const entries = buildTimeline(debts, history, (id) => `xodim ${id}`)
  expect(entries.map(({ label, method, who }) => [label, method, who].filter(Boolean).join(' · '))).toEqual([
    'SMS',
    'Eski qarz kiritildi · xodim a',
    "To'lov qabul qilindi · Naqd · xodim b",
    "Muddat o'zgardi: —",
    "Muddat o'zgardi: 09.06.2026",
    "To'lov o'chirildi: 0 so'm",
  ])
})
