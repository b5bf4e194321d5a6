import { expect, it } from 'vitest'
import { isForProduct, readPaymentNote, writePaymentNote } from './paymentNote'

it('reads back what a payment for a product was for', () => {
  const paid = { product: 'Paratsetamol', quantity: 3, rate: 12_000.5 }
  expect(writePaymentNote({ ...paid, rate: 12_000 })).toBe("Paratsetamol × 3 (12\u00a0000 so'm/dona)")
  expect(readPaymentNote(writePaymentNote({ ...paid, rate: 12_000 }, 'Aksiya × 2'), 36_000)).toEqual({ ...paid, rate: 12_000 })
  expect(readPaymentNote("Paratsetamol×3(12 000,5 so'm/dona)", 36_002)).toEqual(paid)
  for (const note of [null, "Qo'shimcha bonus", "× 3 (5 so'm/dona)"])
    expect(readPaymentNote(note, 500)).toEqual({ product: 'Bonus', quantity: 1, rate: 500 })
})

it('counts a payment for one product of the doctor, also when the name of another begins it', () => {
  const note = " Linex Forte × 3 (12 000 so'm/dona)"
  const counted = (products: string[]) => products.filter((product) => isForProduct(note, product, products))
  expect(counted(['Linex', 'LINEX forte ', 'Linex Forte Max'])).toEqual(['LINEX forte '])
  expect(counted(['Linex'])).toEqual(['Linex']) // its name was corrected since
})
