import { beforeAll, expect, test, vi } from 'vitest'
import { placeOf } from '../branchArea'
import type { PositionFix } from '../capture/freshPosition'
import { distanceTo, refuseArrival } from './arrivalGates'
import { detectBrowserKind } from './browserKind'

const desktop = { userAgent: 'Mozilla/5.0 (X11; Linux x86_64)', maxTouchPoints: 0 }
beforeAll(() => void vi.stubGlobal('navigator', desktop))

const fix = { latitude: 41.3111, longitude: 69.2797, accuracy: 10, source: 'web', mode: 'gps', cached: false, timestamp: 0 } as PositionFix

test.each([
  [0, 0, 'GPS shubhali'],
  [1, 100, undefined],
  [100, 100, undefined],
  [100.5, 0, 'GPS aniqligi past'],
  [999, 0, 'GPS aniqligi past'],
  [1000, 0, 'Aniq joylashuv o‘chiq'],
  [10, 100.4, 'Siz filial hududida emassiz'],
  [10, null, undefined],
])('a fix of ±%s m at %s m from the branch: %s', (accuracy, distance, title) => {
  expect(refuseArrival({ ...fix, accuracy }, distance)?.title).toBe(title)
})

test('the distance is that of the map, and a branch without a place lies nowhere', () => {
  expect(distanceTo(placeOf({ lat: 41.3138, lng: 69.2797 }), fix)).toBeCloseTo(300, -1)
  const unplaced = [{ lat: 0, lng: 0 }, { lat: null, lng: null }, null]
  expect(unplaced.map((branch) => distanceTo(placeOf(branch), fix))).toEqual([null, null, null])
})

test.each([
  ['Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15) Safari/605', 5, 'iphone-safari'],
  ['Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15) Safari/605', 0, 'desktop'],
  ['Mozilla/5.0 (iPhone) CriOS/120 Safari/604', 5, 'iphone-chrome'],
  ['Mozilla/5.0 (Linux; Android 12) Chrome/120 Mobile', 5, 'android-chrome'],
  ['Mozilla/5.0 (Linux; Android 12) SamsungBrowser/20 Chrome/106', 5, 'android-other'],
])('%s with %s touch points is %s', (userAgent, maxTouchPoints, kind) => {
  expect(detectBrowserKind({ userAgent, maxTouchPoints })).toBe(kind)
})
