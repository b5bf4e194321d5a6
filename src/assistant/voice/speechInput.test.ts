/*
 * Checks when the phone counts as able to recognise Uzbek, and that it is asked once in a run. The
 * plugin and the platform are replaced by one `phone` object that each case adjusts; the module is
 * imported anew each time, because it remembers its answer.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

/**
 * Hoisted, since the mock factories that use it are moved above the imports.
 */
const phone = vi.hoisted(() => ({ available: vi.fn(), isAndroid: true, hasPlugin: true }))
vi.mock('@capacitor/core', () => ({ Capacitor: { isPluginAvailable: () => phone.hasPlugin }, registerPlugin: () => phone }))
vi.mock('#/device/platform', () => ({ isAndroidApp: () => phone.isAndroid }))

beforeEach(() => {
  vi.resetModules() // a new run of the application
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
  vi.clearAllMocks()
  Object.assign(phone, { isAndroid: true, hasPlugin: true })
})

const fails = () => Promise.reject(new Error('no service'))
/**
 * Never settles, so only the time limit of the probe can end it.
 */
const isSilent = () => new Promise(() => {})

test.each<[string, boolean, answer: object | (() => unknown), shell?: Partial<typeof phone>]>([
  ['names no languages', true, { available: true }],
  ['has no list of languages', true, { available: true, languages: null }],
  ['knows Uzbek', true, { available: true, languages: ['ru-RU', 'UZ-uz'] }],
  ['knows only Russian', false, { available: true, languages: ['ru-RU'] }],
  ['has switched it off', false, { available: false, languages: ['uz-UZ'] }],
  ['fails', false, fails],
  ['does not answer', false, isSilent],
  ['has an older shell', false, {}, { hasPlugin: false }],
  ['is no Android phone', false, {}, { isAndroid: false }],
])('a phone that %s recognises Uzbek: %s', async (_, isAvailable, answer, shell) => {
  Object.assign(phone, shell)
  phone.available.mockImplementation(typeof answer === 'function' ? (answer as () => unknown) : async () => answer)
  // Imported inside the test, after the reset, to get a module that has not asked yet.
  const { isNativeSpeechAvailable, markNativeSpeechUnavailable } = await import('./speechInput')
  const found = isNativeSpeechAvailable()
  // Exactly the time limit of the probe, which the silent phone needs to be counted as unable.
  await vi.advanceTimersByTimeAsync(3000)
  expect(await found).toBe(isAvailable)
  await isNativeSpeechAvailable()
  // The second question is answered from memory. With an older shell or another platform the
  // plugin is not asked at all.
  expect(phone.available).toHaveBeenCalledTimes(shell ? 0 : 1)
  markNativeSpeechUnavailable()
  expect(await isNativeSpeechAvailable()).toBe(false)
})
