import { describe, expect, it } from 'vitest'
import {
  allowedPaymentBranches,
  allowedPaymentSources,
  supplierPaymentErrorMessage,
  toSupplierPaymentPermission,
} from './paymentPermissions'

const permission = (config: object, enabled: unknown = true) => toSupplierPaymentPermission({ enabled, config })

describe('what a permission admits', () => {
  const cases: [string, Parameters<typeof allowedPaymentSources>[0], string[], string[] | null][] = [
    ['none', null, [], []],
    ['the second cash opens the till too', permission({ sources: { uyga: true } }), ['branch', 'uyga'], ['own']],
    ['all branches', permission({ sources: { director: true, click: true }, branch_scope: 'all' }), ['click', 'director'], null],
    ['chosen branches', permission({ branch_scope: 'selected', branch_ids: ['a', 'b'] }), [], ['a', 'b']],
    ['chosen branches of which none is stored', permission({ branch_scope: 'selected', branch_ids: null }), [], []],
    ['switched off', permission({ sources: { branch: true }, branch_scope: 'all' }, null), [], []],
  ]
  it.each(cases)('%s', (_, given, sources, branches) => {
    expect(allowedPaymentSources(given, false)).toEqual(sources)
    expect(allowedPaymentBranches(given, false, 'own')).toEqual(branches)
  })
  it('never limits the director, and gives nobody a branch that he has not', () => {
    expect(allowedPaymentSources(null, true)).toEqual(['branch', 'click', 'uyga', 'director'])
    expect(allowedPaymentBranches(null, true, null)).toBeNull()
    expect(allowedPaymentBranches(permission({}), false, null)).toEqual([])
  })
})

it.each([
  [{ message: 'new row violates row-level security policy' }, /^Sizga bu manba\/filial uchun/],
  [{ message: 'INSUFFICIENT_FUNDS', details: 'mavjud: 150000.4' }, "Tanlangan manbada mablag' yetarli emas (mavjud: 150\u00a0000 so'm)."],
  [{ message: 'insufficient_funds' }, "Tanlangan manbada mablag' yetarli emas."],
  [{ message: 'BRANCH_REQUIRED' }, 'Filial tanlanishi shart.'],
  [{ message: 'INVALID_SOURCE' }, "To'lov manbasi noto'g'ri tanlangan."],
])('says why a payment was refused: %j', (error, text) => {
  expect(supplierPaymentErrorMessage(error)).toMatch(text)
})

it('leaves an unknown refusal to its own words', () => {
  expect(supplierPaymentErrorMessage({ message: 'INVOICE_REQUIRED' })).toBeNull()
})
