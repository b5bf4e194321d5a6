import { callFunction } from '#/core/backend/callFunction'
import { normalizeLogin, validateLogin } from '#/core/session/logins'
import { PASSWORD_MIN_LENGTH } from '#/core/session/passwords'
import { saveCachedPharmacy } from '#/core/session/pharmacy'
import { beginSignIn, type SessionTokens } from './signIn'

export type RegistrationForm = {
  name: string
  inn: string
  phone: string
  director_name: string
  login: string
  password: string
  password2: string
  consent: boolean
}

export type NewPharmacy = { code: string; session: SessionTokens }
type RegistrationReply = SessionTokens & { code?: string; name?: string }
type RegistrationResult = { ok: true; pharmacy: NewPharmacy } | { ok: false; error: string }

const FAILED = "Ro'yxatdan o'tishda xatolik"
const digitsOf = (text: string) => text.replace(/\D/g, '')

/** The first thing that the form still lacks, or an empty text. */
export function findRegistrationError(form: RegistrationForm): string {
  if (form.name.trim().length < 2) return 'Dorixona nomini kiriting'
  if (digitsOf(form.inn).length !== 9) return "STIR 9 xonali raqam bo'lishi kerak"
  if (form.director_name.trim().length < 2) return 'Direktor ism-familiyasini kiriting'
  if (digitsOf(form.phone).length !== 12) return "Telefon raqamini to'liq kiriting"
  const loginError = validateLogin(form.login)
  if (loginError) return loginError
  if (form.password.length < PASSWORD_MIN_LENGTH) return "Parol kamida 8 belgidan iborat bo'lsin"
  if (form.password !== form.password2) return 'Parollar bir xil emas'
  return form.consent ? '' : 'Foydalanish shartlariga rozilikni belgilang'
}

export async function registerPharmacy(form: RegistrationForm): Promise<RegistrationResult> {
  beginSignIn() // one of before would take the screen away that shows the pharmacy's ID
  const body = {
    name: form.name.trim(),
    inn: digitsOf(form.inn),
    director_name: form.director_name.trim(),
    phone: form.phone,
    login: normalizeLogin(form.login),
    password: form.password,
  }
  const reply = await callFunction<RegistrationReply>('volmira-register', body, FAILED)
  if (!reply.ok) return reply
  const { code, name, access_token, refresh_token } = reply.data
  if (!code) return { ok: false, error: FAILED }
  saveCachedPharmacy({ id: '', name: name ?? body.name, code: String(code) })
  return { ok: true, pharmacy: { code: String(code), session: { access_token, refresh_token } } }
}
