import { expect, test } from 'vitest'
import { supplierBalance } from '../supplierDebt'
import { buildSupplierReceipt, receiptTotals } from './supplierReceipt'

test.each([
  ['expense_based', '1 200 000', '450 000'],
  ['debt_only', '1 000 000', '0'],
] as const)('a payment to a distributor of type %s', (supplier_type, total, rest) => {
  const rows = [
    { supplier_id: 'a', tur: 'qarz', miqdor: 1_000_000 },
    { supplier_id: 'a', tur: 'tolov', miqdor: 400_000 },
    { supplier_id: 'a', tur: 'qaytarish', miqdor: 50_000 },
  ] as const
  const balance = supplierBalance({ id: 'a', supplier_type, initial_debt: 200_000 }, rows)
  const receipt = buildSupplierReceipt({
    supplierName: 'Toshkent Farm',
    branchName: "Direktor mablag'i",
    amount: 300_000,
    date: '2026-12-31',
    comment: '',
    signatureBase64: null,
    type: 'tolov',
    ...receiptTotals(balance, 300_000),
  })
  expect(receipt.details?.map(({ label, value }) => `${label} ${value}`.replaceAll('\u00a0', ' '))).toEqual([
    'Distribyutor: Toshkent Farm',
    "Filial: Direktor mablag'i",
    `Jami kelgan: ${total} so'm`,
    "Jami to'langan: 700 000 so'm",
    "Jami qaytarilgan: 50 000 so'm",
    `Qoldiq qarz: ${rest} so'm`,
  ])
})
