import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { classifyGeofence } from '../branchArea'
import { classifyTrackingSignal } from '../trackingSignal'
import { clearFixHistory, findFaultOfFix } from './gpsFix'

const start = Date.parse('2026-09-10T09:00:00+05:00')
beforeEach(() => vi.useFakeTimers({ toFake: ['Date'], now: start }))
afterEach(() => vi.useRealTimers())

test.each([
  [200, 100, 'inside'],
  [201, 100, 'outside'],
  [5000, 101, 'unknown'],
  [10, null, 'unknown'],
])('%s m away, accurate to %s m: %s', (distance, accuracy, side) => {
  expect(classifyGeofence(distance, accuracy)).toBe(side)
})

test.each([
  [{ accuracy: 0.5 }, 'suspicious_accuracy'],
  [{ accuracy: 50 }, null],
  [{ accuracy: 50.1 }, 'low_accuracy'],
  [{ accuracy: undefined }, 'low_accuracy'],
  [{ accuracy: 10, isMock: true }, 'mock_location'],
])('a fix with %j is %s', (fix, fault) => {
  clearFixHistory('a')
  expect(findFaultOfFix({ userId: 'a', latitude: 41, longitude: 69, ...fix })).toBe(fault)
})

test('a jump is refused, and the place before it stays the one that counts', () => {
  const at = (seconds: number, latitude: number) => {
    vi.setSystemTime(start + seconds * 1000)
    return findFaultOfFix({ userId: 'b', latitude, longitude: 69, accuracy: 10 })
  }
  expect([at(0, 41), at(10, 41.009), at(20, 41.0001)]).toEqual([null, 'gps_jump', null])
  expect(at(-1800, 41.009)).toBeNull() // he has walked a kilometre, and somebody has set the clock back
})

test.each([
  [{ last_fix_at: '2026-09-10T08:52:00+05:00' }, 'ok'],
  [{ last_fix_at: '2026-09-10T08:51:59+05:00' }, 'lost'],
  [{ keldim_vaqt: '2026-09-10T08:58:00+05:00', signal_state: 'weak' }, 'weak'],
  [{ last_fix_at: '2026-09-10T08:59:00+05:00', signal_state: 'lost' }, 'lost'],
])('the signal of %j is %s', (session, signal) => {
  expect(classifyTrackingSignal(session, start)).toBe(signal)
})
