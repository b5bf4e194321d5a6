import { fmtSom } from '#/core/numberFormat'

/**
 * The note of a payment for a product. Its form is fixed: a receipt that is printed again, and what counts towards the product's target,
 * are read back from it.
 */
type DoctorPaymentNote = { product: string; quantity: number; rate: number }

export const withNote = (text: string, note?: string | null): string => (note ? `${text} — ${note}` : text)

export function writePaymentNote({ product, quantity, rate }: DoctorPaymentNote, note?: string | null): string {
  return withNote(`${product} × ${quantity} (${fmtSom(rate)}/dona)`, note)
}

const FORM = /^(.+?)×\s*(\d+(?:\.\d+)?)\s*\(([\d\s.,]+)\s*so'm\/dona\)/s

/** Any other note stands for one bonus of the whole amount. */
export function readPaymentNote(note: string | null, amount: number): DoctorPaymentNote {
  const [, product = '', quantity, rate = ''] = FORM.exec(note ?? '') ?? []
  if (!quantity) return { product: 'Bonus', quantity: 1, rate: amount }
  return { product: product.trim(), quantity: Number(quantity), rate: Number(rate.replace(/\s/g, '').replace(',', '.')) }
}

/** How many units a payment was for; undefined when its note does not say. */
export function unitsOf(note: string | null): number | undefined {
  const quantity = FORM.exec(note ?? '')?.[2]
  return quantity === undefined ? undefined : Number(quantity)
}

const nameIn = (text: string | null) => (text ?? '').trim().toLowerCase()

/** Of the doctor's products the one whose name begins the note, and the longest of several: a payment for Linex Forte is none for Linex. */
export function isForProduct(note: string | null, product: string, products: readonly string[]): boolean {
  const [text, name] = [nameIn(note), nameIn(product)]
  const isLongerOne = (other: string) => other.length > name.length && text.startsWith(other)
  return text.startsWith(name) && !products.map(nameIn).some(isLongerOne)
}
