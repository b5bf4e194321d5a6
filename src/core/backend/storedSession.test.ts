import { beforeEach, expect, test, vi } from 'vitest'
import { completeSignOut, markSignedOut, readStoredSessionUser, sessionStore } from './storedSession'

const KEY = 'sb-local-auth-token'
const sessionOf = (id: string) => JSON.stringify({ user: { id } })

beforeEach(() => localStorage.clear())

test('a full device keeps a renewed session in memory until there is room, unless another page has changed it', () => {
  localStorage.setItem(KEY, sessionOf('outdated'))
  const full = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  sessionStore.setItem(KEY, sessionOf('ali'))
  expect(readStoredSessionUser()).toEqual({ id: 'ali' })
  expect(localStorage.getItem(KEY)).toBe(sessionOf('outdated'))

  full.mockRestore()
  expect(readStoredSessionUser()).toEqual({ id: 'ali' })
  expect(localStorage.getItem(KEY)).toBe(sessionOf('ali'))

  vi.spyOn(localStorage, 'setItem').mockImplementationOnce(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  sessionStore.setItem(KEY, sessionOf('ali again'))
  localStorage.removeItem(KEY) // he has signed out on another page
  expect(readStoredSessionUser()).toBeNull()
})

test('a start after an interrupted sign-out drops the session of that account alone', () => {
  markSignedOut('ali')
  localStorage.setItem(KEY, sessionOf('vali'))
  completeSignOut()
  expect(readStoredSessionUser()).toEqual({ id: 'vali' })
  localStorage.setItem(KEY, sessionOf('ali'))
  completeSignOut()
  expect(readStoredSessionUser()).toBeNull()
})
