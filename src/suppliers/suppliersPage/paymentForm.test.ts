import { expect, test } from 'vitest'
import { emptyPaymentForm, lostChoices, type PaymentForm, readPayment, takeUpDraft, toDraft } from './paymentForm'

const [one, two] = [{ id: 'one' }, { id: 'two' }]
const offered = { suppliers: [{ id: 's' }], sources: ['click', 'branch'] as const, branches: [one, two] }
const form: PaymentForm = { ...emptyPaymentForm, supplierId: 's', miqdor: '51000' }

test.each<[string, Partial<PaymentForm>, Partial<Parameters<typeof readPayment>[1]>, string, string | null]>([
  ['the first allowed money until another is chosen', { branchId: 'two' }, {}, 'click', 'two'],
  ['no money that is allowed no more', { source: 'director', branchId: 'two' }, {}, 'click', 'two'],
  [
    "the director's own money, of no branch",
    { source: 'director', branchId: 'two' },
    { sources: ['branch', 'director'] },
    'director',
    null,
  ],
  ['no branch that is offered no more', { source: 'branch', branchId: 'closed' }, {}, 'branch', null],
  ['the only branch', { branchId: 'closed' }, { branches: [two] }, 'click', 'two'],
  ["a manager's own branch until he chooses", {}, { ownBranch: two }, 'click', 'two'],
])('a payment takes %s', (_, chosen, more, payment_source, branch_id) => {
  expect(readPayment({ ...form, ...chosen }, { ...offered, ...more })).toMatchObject({ payment_source, branch_id, miqdor: 51_000 })
})

test('a draft names what it has lost when it is taken up', () => {
  const typed: PaymentForm = { ...form, source: 'branch', branchId: 'two', sabab: 'Mart uchun' }
  const draft = toDraft(typed, readPayment(typed, offered), '2026-09-10')
  const taken = takeUpDraft(JSON.parse(JSON.stringify(draft)))
  expect(taken).toEqual({ form: typed, date: '2026-09-10' })
  const lost = lostChoices(taken.form, readPayment(taken.form, { suppliers: [], sources: ['click'], branches: [one] }))
  expect(lost).toEqual(["To'lov manbai", 'Filial', 'Distribyutor'])
})
