import { fmtSom } from '#/core/numberFormat'

/**
 * The note of a payment for a product. Its form is fixed: a receipt that is printed again, and what counts towards the product's target,
 * are read back from it. The backend reads it too, in `paid_product`.
 */
type DoctorPaymentNote = { product: string; quantity: number; rate: number }

export const withNote = (text: string, note?: string | null): string => (note ? `${text} — ${note}` : text)

export function writePaymentNote({ product, quantity, rate }: DoctorPaymentNote, note?: string | null): string {
  return withNote(`${product} × ${quantity} (${fmtSom(rate)}/dona)`, note)
}

const FORM = /^(.+?)×\s*(\d+(?:\.\d+)?)\s*\(([\d\s.,]+)\s*so'm\/dona\)/s

/** None of a bonus that belongs to no product. */
export function readPaymentNote(note: string | null): DoctorPaymentNote | undefined {
  const [, product = '', quantity, rate = ''] = FORM.exec(note ?? '') ?? []
  if (!quantity) return undefined
  return { product: product.trim(), quantity: Number(quantity), rate: Number(rate.replace(/\s/g, '').replace(',', '.')) }
}
