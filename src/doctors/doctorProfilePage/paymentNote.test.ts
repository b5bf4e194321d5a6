import { expect, it } from 'vitest'
import { readPaymentNote, writePaymentNote } from './paymentNote'

it('reads back what a payment for a product was for', () => {
  const paid = { product: 'Paratsetamol', quantity: 3, rate: 12_000.5 }
  expect(writePaymentNote({ ...paid, rate: 12_000 })).toBe("Paratsetamol × 3 (12\u00a0000 so'm/dona)")
  expect(readPaymentNote(writePaymentNote({ ...paid, rate: 12_000 }, 'Aksiya × 2'))).toEqual({ ...paid, rate: 12_000 })
  expect(readPaymentNote("Paratsetamol×3(12 000,5 so'm/dona)")).toEqual(paid)
  for (const note of [null, "Qo'shimcha bonus", "× 3 (5 so'm/dona)"]) expect(readPaymentNote(note)).toBeUndefined()
})
