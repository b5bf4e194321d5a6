import { isTaken, toFriendlyError } from '#/core/backend/errors'
import { messageOf } from '#/core/backend/requests'
import { supplierPaymentErrorMessage } from '#/sales/paymentPermissions'

export type Refusal = { title: string; text: string }

export const describeRefusal = (error: unknown, fallback?: string): Refusal => ({
  title: 'Xatolik',
  text: toFriendlyError(error, fallback),
})

export function describeArrivalRefusal(error: unknown, invoice: string | null): Refusal {
  const message = messageOf(error)
  if (isTaken(error) || /idx_supplier_invoice_unique/i.test(message)) {
    const text = `"${invoice ?? ''}" — bu faktura raqami shu distribyutor uchun allaqachon kiritilgan`
    return { title: 'Faktura takrorlanmoqda', text }
  }
  if (/USTAMA_RANGE/i.test(message)) return { title: 'Ustama noto‘g‘ri', text: 'Ustama 0 dan 300 foizgacha bo‘lishi kerak' }
  if (/INVOICE_REQUIRED/i.test(message)) {
    return { title: 'Faktura raqami majburiy', text: '1-Variant distribyutor uchun faktura raqami kiritilishi shart' }
  }
  return describeRefusal(error)
}

export function describePaymentRefusal(error: unknown): Refusal {
  const text = supplierPaymentErrorMessage(error ?? {})
  return text ? { title: "To'lov rad etildi", text } : describeRefusal(error)
}

const RETURN_REFUSALS: [words: RegExp, text: string][] = [
  [/RETURN_EXCEEDS_DEBT|oshmasligi/i, 'Qaytarish summasi distribyutorning mavjud qarzidan oshib ketdi'],
  [/INVOICE_REQUIRED/i, '1-Variant distribyutor uchun faktura raqami majburiy'],
  [/tur_check|check constraint/i, 'Baza qaytarish turini qabul qilmadi — administratorga xabar bering'],
  [/row-level security|permission/i, "Sizda bu filialga qaytarish kiritish huquqi yo'q"],
]

export function describeReturnRefusal(error: unknown): Refusal {
  const known = RETURN_REFUSALS.find(([words]) => words.test(messageOf(error)))
  return { title: 'Xatolik', text: known?.[1] ?? toFriendlyError(error, 'Qaytarishni saqlashda xatolik') }
}
