/*
 * Checks the registration form on the device, sends it to the server function, and turns the reply
 * into the new pharmacy's ID and session tokens. Check and request are separate: registerPharmacy
 * relies on its caller to have run findRegistrationError first. It sets up no session itself, but
 * passes the tokens on.
 */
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

export type RegistrationError = { field: keyof RegistrationForm; text: string }

/** The first thing that the form still lacks. */
export function findRegistrationError(form: RegistrationForm): RegistrationError | undefined {
  if (form.name.trim().length < 2) return { field: 'name', text: 'Dorixona nomini kiriting' }
  if (digitsOf(form.inn).length !== 9) return { field: 'inn', text: "STIR 9 xonali raqam bo'lishi kerak" }
  if (form.director_name.trim().length < 2) return { field: 'director_name', text: 'Direktor ism-familiyasini kiriting' }
  // Counts digits only, so the plus and spaces of the phone format do not matter.
  if (digitsOf(form.phone).length !== 12) return { field: 'phone', text: "Telefon raqamini to'liq kiriting" }
  const loginError = validateLogin(form.login)
  if (loginError) return { field: 'login', text: loginError }
  if (form.password.length < PASSWORD_MIN_LENGTH) return { field: 'password', text: "Parol kamida 8 belgidan iborat bo'lsin" }
  if (form.password !== form.password2) return { field: 'password2', text: 'Parollar bir xil emas' }
  return form.consent ? undefined : { field: 'consent', text: 'Foydalanish shartlariga rozilikni belgilang' }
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
  // A failed call already has the shape of a failed registration, text included.
  if (!reply.ok) return reply
  const { code, name, access_token, refresh_token } = reply.data
  // Without an ID the next screen has nothing to show, so this is a failure even though the call
  // succeeded.
  if (!code) return { ok: false, error: FAILED }
  // Kept before any session exists, so that the sign-in form can start with this ID if the session
  // does not come about.
  saveCachedPharmacy({ id: '', name: name ?? body.name, code: String(code) })
  // Missing tokens are no failure here: applySessionTokens answers them with an error text, and
  // the user signs in by hand.
  return { ok: true, pharmacy: { code: String(code), session: { access_token, refresh_token } } }
}
