import { getCachedPharmacy } from '#/core/session/pharmacy'

const REMEMBERED_LOGIN_KEY = 'vl_remember_login'

type SignInStart = { code: string; login: string; remember: boolean }

/** What the form starts with: the remembered login, else the pharmacy that used this phone last. */
export function readSignInStart(): SignInStart {
  try {
    const stored = JSON.parse(localStorage.getItem(REMEMBERED_LOGIN_KEY) ?? 'null')
    if (stored?.login) return { code: String(stored.code ?? ''), login: String(stored.login), remember: true }
  } catch {
    // An unreadable entry is none.
  }
  return { code: getCachedPharmacy()?.code ?? '', login: '', remember: false }
}

export function rememberLogin(remember: boolean, code: string, login: string): void {
  try {
    if (remember) localStorage.setItem(REMEMBERED_LOGIN_KEY, JSON.stringify({ code, login }))
    else localStorage.removeItem(REMEMBERED_LOGIN_KEY)
  } catch {
    // The user is signed in all the same.
  }
}

/** The signed-in user has another login from now on. */
export function changeRememberedLogin(from: string, to: string): void {
  const { code, login, remember } = readSignInStart()
  if (remember && login === from && code === getCachedPharmacy()?.code) rememberLogin(true, code, to)
}
