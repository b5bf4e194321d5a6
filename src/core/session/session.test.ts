import { beforeEach, expect, test, vi } from 'vitest'
import { markSignedOut } from '#/core/backend/storedSession'
import { newProfile, readCachedProfile, type SessionProfile, writeCachedProfile } from './profile'
import { createSession } from './session'

const profileOf = (userId: string): SessionProfile => ({ ...newProfile, user_id: userId, ism: userId })

/** Profile reads that answer when the test says so. */
function start() {
  const reads: { userId: string; answer: (profile: SessionProfile | null) => Promise<void> }[] = []
  const onAccount = vi.fn()
  const session = createSession({
    onAccount,
    fetchProfile: (userId) =>
      new Promise((resolve) => {
        const answer = (profile: SessionProfile | null) => {
          resolve(profile)
          return new Promise<void>((done) => setImmediate(done))
        }
        reads.push({ userId, answer })
      }),
  })
  return { session, reads, onAccount }
}

const signedOut = { user: null, profile: null, loading: false, profileLoading: false, hasExpired: false }

const storeSession = (userId: string) => localStorage.setItem('sb-local-auth-token', JSON.stringify({ user: { id: userId } }))

beforeEach(() => {
  localStorage.clear()
  vi.useFakeTimers({ toFake: ['Date'] })
  return () => vi.useRealTimers()
})

test('a start with a cached profile shows it at once, and an expired session without a network changes nothing', () => {
  storeSession('ali')
  writeCachedProfile(profileOf('ali'))
  const { session } = start()
  const restored = { loading: false, profileLoading: false, hasExpired: false, user: { id: 'ali' }, profile: profileOf('ali') }
  expect(session.getState()).toEqual(restored)

  session.notice('INITIAL_SESSION', null) // what the client says when it could not renew the session
  session.noAnswer()
  session.stopWaiting()
  expect(session.getState()).toEqual(restored)
})

test('a full device shows the profile that was read at its start', () => {
  storeSession('ali')
  vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  writeCachedProfile(profileOf('ali'))
  expect(start().session.getState()).toMatchObject({ loading: false, profile: profileOf('ali') })
  vi.restoreAllMocks()
  writeCachedProfile(null)
})

test('the cached profile of somebody else is not shown', () => {
  storeSession('ali')
  writeCachedProfile(profileOf('vali'))
  expect(start().session.getState()).toMatchObject({ loading: true, profile: null })
})

test('without a cached profile and without an answer the way leads to the sign-in', () => {
  storeSession('ali')
  const { session } = start()
  session.stopWaiting()
  expect(session.getState()).toMatchObject({ loading: false, profileLoading: true }) // still a loader, not "no profile"
  session.noAnswer()
  expect(session.getState()).toEqual(signedOut)
})

test('signing in loads the profile, at most once a minute', async () => {
  const { session, reads } = start()
  session.notice('SIGNED_IN', { id: 'ali' })
  expect(session.getState()).toMatchObject({ user: { id: 'ali' }, profile: null, loading: false, profileLoading: true })
  await reads[0]?.answer(profileOf('ali'))
  expect(session.getState()).toMatchObject({ profile: profileOf('ali'), profileLoading: false })
  expect(readCachedProfile()).toEqual(profileOf('ali'))

  vi.setSystemTime(Date.now() + 30_000)
  session.notice('TOKEN_REFRESHED', { id: 'ali' })
  expect(reads).toHaveLength(1)
  vi.setSystemTime(Date.now() + 31_000)
  session.notice('TOKEN_REFRESHED', { id: 'ali' })
  await reads[1]?.answer(null)
  expect(session.getState().profile).toEqual(profileOf('ali')) // a failed read takes nothing away
})

test('another user on the same phone never sees the profile of the first', async () => {
  const { session, reads, onAccount } = start()
  session.notice('SIGNED_IN', { id: 'ali' })
  await reads[0]?.answer(profileOf('ali'))
  session.notice('TOKEN_REFRESHED', { id: 'ali' })
  vi.setSystemTime(Date.now() + 61_000)
  session.notice('TOKEN_REFRESHED', { id: 'ali' }) // this read answers late
  onAccount.mockClear()
  onAccount.mockImplementationOnce(() => expect(reads).toHaveLength(2)) // the caches change hands before anything is read
  session.notice('SIGNED_IN', { id: 'vali' })
  expect(onAccount).toHaveBeenCalledOnce()
  expect(session.getState()).toMatchObject({ user: { id: 'vali' }, profile: null, profileLoading: true })
  await reads[1]?.answer(profileOf('ali'))
  expect(session.getState().profile).toBeNull()
  await reads[2]?.answer(profileOf('vali'))
  expect(session.getState().profile).toEqual(profileOf('vali'))
})

test('a session that ends by itself leaves the draft to its user, and says so; one that he ended does not', async () => {
  storeSession('ali')
  const { session, reads } = start()
  session.notice('SIGNED_IN', { id: 'ali' })
  localStorage.setItem('form_draft_ali_expense', '{}')
  session.notice('SIGNED_OUT', null)
  await reads[0]?.answer(profileOf('ali'))
  expect(session.getState()).toEqual({ ...signedOut, hasExpired: true })
  expect(readCachedProfile()).toBeNull()
  expect(localStorage.getItem('form_draft_ali_expense')).toBe('{}')
  localStorage.removeItem('sb-local-auth-token')
  expect(start().session.getState().hasExpired).toBe(true)

  session.notice('SIGNED_IN', { id: 'vali' })
  expect(session.getState().hasExpired).toBe(false)
  markSignedOut('vali')
  session.notice('SIGNED_OUT', null) // as another page hears of it
  expect(session.getState()).toEqual(signedOut)
  expect(start().session.getState().hasExpired).toBe(false)
})

test('while the user signs out, no late notice opens the screens again', () => {
  storeSession('ali')
  writeCachedProfile(profileOf('ali'))
  const { session } = start()
  session.close()
  session.notice('TOKEN_REFRESHED', { id: 'ali' })
  session.noAnswer()
  session.stopWaiting()
  expect(session.getState().loading).toBe(true)
  session.forget()
  expect(session.getState().loading).toBe(false)
})

test('who signs in at an ill server is let in once it is well again', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout'] })
  const { session, reads } = start()
  session.notice('SIGNED_IN', { id: 'ali' })
  await reads[0]?.answer(null)
  await vi.advanceTimersByTimeAsync(1000)
  await reads[1]?.answer(null)
  expect(session.getState()).toMatchObject({ profile: null, profileLoading: false })
  await vi.advanceTimersByTimeAsync(5000)
  await reads[2]?.answer(profileOf('ali'))
  expect(session.getState().profile).toEqual(profileOf('ali'))
})

test('a lost first answer is no missing profile, and who comes back hears what has changed', async () => {
  storeSession('ali')
  const { session, reads } = start()
  session.notice('SIGNED_IN', { id: 'ali' })
  await reads[0]?.answer(null)
  expect(session.getState()).toMatchObject({ profile: null, profileLoading: true })
  await expect.poll(() => reads).toHaveLength(2)
  await reads[1]?.answer(profileOf('ali'))
  session.resume()
  expect(reads).toHaveLength(2)
  vi.setSystemTime(Date.now() + 61_000)
  session.resume()
  await reads[2]?.answer({ ...profileOf('ali'), employee_status: 'frozen' })
  expect(session.getState().profile?.employee_status).toBe('frozen')
  session.profileChanged()
  await reads[3]?.answer(null) // the network is not there yet
  session.resume()
  await reads[4]?.answer({ ...profileOf('ali'), branch_id: 'b2' })
  expect(session.getState().profile?.branch_id).toBe('b2')
  localStorage.clear() // the user has cleared the device's data
  session.resume()
  expect(session.getState()).toEqual({ ...signedOut, hasExpired: true })
})
