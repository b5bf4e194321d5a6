import { deviceStore, readDeviceJson } from '#/core/deviceStore'
import { getCachedPharmacy } from '#/core/session/pharmacy'

const REMEMBERED_LOGIN_KEY = 'vl_remember_login'

type SignInStart = { code: string; login: string; remember: boolean }

/** What the form starts with: the remembered login, else the pharmacy that used this phone last. */
export function readSignInStart(): SignInStart {
  const stored = readDeviceJson<Partial<SignInStart>>(REMEMBERED_LOGIN_KEY)
  if (stored?.login) return { code: String(stored.code ?? ''), login: String(stored.login), remember: true }
  return { code: getCachedPharmacy()?.code ?? '', login: '', remember: false }
}

export function rememberLogin(remember: boolean, code: string, login: string): void {
  if (remember) deviceStore.set(REMEMBERED_LOGIN_KEY, JSON.stringify({ code, login }))
  else deviceStore.remove(REMEMBERED_LOGIN_KEY)
}

/** The signed-in user has another login from now on. */
export function changeRememberedLogin(from: string, to: string): void {
  const { code, login, remember } = readSignInStart()
  if (remember && login === from && code === getCachedPharmacy()?.code) rememberLogin(true, code, to)
}
