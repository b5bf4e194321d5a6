export type ValidationState = { status: 'idle'; message?: undefined } | { status: 'valid' | 'invalid'; message: string }

const IDLE: ValidationState = { status: 'idle' }
const VALID: ValidationState = { status: 'valid', message: 'OK' }
const invalid = (message: string): ValidationState => ({ status: 'invalid', message })

export function validateRequired(text: string): ValidationState {
  return text.trim() ? VALID : invalid('Majburiy maydon')
}

export function validatePositiveAmount(text: string): ValidationState {
  if (!text.trim()) return IDLE
  const amount = Number(text)
  if (Number.isNaN(amount)) return invalid('Raqam kiriting')
  return amount > 0 ? VALID : invalid("0 dan katta bo'lishi kerak")
}

/** The country code alone, which a phone field shows by itself, is no number yet. */
export function validateUzPhone(phone: string): ValidationState {
  if (['', '+998'].includes(phone.trim())) return IDLE
  const digits = phone.replace(/\D/g, '').length
  if (digits === 12) return VALID
  return invalid(digits < 12 ? "To'liq raqam kiriting" : "Noto'g'ri format")
}
