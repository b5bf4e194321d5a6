/*
 * Tests signing in against a started application, above all when answers arrive out of order. A
 * stubbed fetch holds back one answer while other attempts run, and the stored session and
 * remembered login tell who won. The tests share one application and one global fetch, so each
 * starts signed out and puts the real fetch back.
 */
import { afterAll, expect, test, vi } from 'vitest'
import { readStoredSessionUser } from '#/core/backend/storedSession'
import { testPassword } from '../../../local-backend/testPeople.ts'
import { startApplication } from '../../../tests/application.ts'

const application = await startApplication()
const { backendClient, pharmacy } = application
/**
 * Loaded only now, as a static import would be evaluated before the application has started.
 */
const { signInWithPharmacyCode } = await import('./signIn')
const realFetch = globalThis.fetch
afterAll(() => application.close())

/** Signs in, and answers what lets the held request through. */
async function signInHeldAt(path: string, login: string) {
  let letThrough = () => {}
  const held = new Promise<void>((resolve) => (letThrough = resolve))
  const reached = vi.fn()
  vi.stubGlobal('fetch', async (address: string, init?: RequestInit) => {
    // The backend has done its work by then; only its answer is held back.
    const answer = await realFetch(address, init)
    if (!address.endsWith(path)) return answer
    reached()
    await held
    return answer
  })
  const signingIn = signInWithPharmacyCode({ code: pharmacy.code, login, password: testPassword, remember: true })
  // From here the attempt hangs at its answer, so later ones can have the real fetch.
  await expect.poll(() => reached).toHaveBeenCalled()
  vi.stubGlobal('fetch', realFetch)
  return async () => {
    letThrough()
    await signingIn
  }
}

const signIn = (login: string, password = testPassword) => signInWithPharmacyCode({ code: pharmacy.code, login, password, remember: true })
const signedIn = () => readStoredSessionUser()?.id
const remembered = () => JSON.parse(localStorage.getItem('vl_remember_login') ?? 'null')?.login

test('a late answer signs in as long as nobody has tried again', async () => {
  await backendClient.auth.signOut({ scope: 'local' })
  const answerLate = await signInHeldAt('volmira-login', 'direktor')
  await answerLate()
  expect([signedIn(), remembered()]).toEqual([pharmacy.director.id, 'direktor'])
})

// The first path is caught before the session is set, the second only afterwards, when the session
// has to be ended again.
test.each(['volmira-login', '/auth/v1/user'])('what an earlier attempt brings at %s does not count', async (path) => {
  await backendClient.auth.signOut({ scope: 'local' })
  const answerLate = await signInHeldAt(path, 'direktor')
  // Fails, but is still the newer attempt, and that alone must make the late success void.
  await signIn('xodim', 'boshqa parol')
  await answerLate()
  expect(signedIn()).toBeUndefined()

  // Now the newer attempt succeeds, and its user and remembered login must both stay.
  const answerLater = await signInHeldAt('volmira-login', 'direktor')
  await signIn('xodim')
  await answerLater()
  expect([signedIn(), remembered()]).toEqual([pharmacy.employee.id, 'xodim'])
})

test.each([
  [401, {}, "Dorixona ID, login yoki parol noto'g'ri"],
  [503, { message: 'no healthy upstream' }, 'Server bilan ulanishda muammo'],
  [403, { error: 'Hisob bloklangan' }, 'Hisob bloklangan'],
])('an answer %i with %o says: %s', async (status, body, text) => {
  await backendClient.auth.signOut({ scope: 'local' })
  // A refusal's own text wins, a 401 without one blames the credentials, and a 503 the connection.
  vi.stubGlobal('fetch', async () => Response.json(body, { status }))
  expect(await signIn('xodim')).toBe(text)
  vi.stubGlobal('fetch', realFetch)
})
