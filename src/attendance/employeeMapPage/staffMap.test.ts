import { expect, test } from 'vitest'
import { placeStaff, raiseLabels } from './liveMarkers'
import { followPath } from './locationPath'
import type { LiveMapData, LocationLog } from './mapQueries'

const noon = Date.parse('2026-09-10T12:00:00')
const MINUTE = 60_000

const seen = (user_id: string, seenAt: number) => ({
  user_id,
  latitude: 41.3,
  longitude: 69.2,
  is_inside_radius: true,
  created_at: new Date(seenAt).toISOString(),
})

function place(positions: ReturnType<typeof seen>[], now = noon, scope?: string) {
  const people = [
    { user_id: 'a', ism: 'Ali', branch_id: 'one' },
    { user_id: 'b', ism: 'Bobur', branch_id: 'two' },
  ]
  const branches = [
    { id: 'one', nom: 'Chilonzor', lat: 0, lng: 0 },
    { id: 'two', nom: 'Sergeli', lat: 41.2, lng: 69.1 },
  ]
  return placeStaff({ people, branches, positions } as LiveMapData, scope, now)
}

const midnight = Date.parse('2026-09-10T00:00:00')
test.each([
  [3, noon, 'found'],
  [10, noon, 'last_seen'],
  [40, noon, 'not_found'],
  [4, midnight + 3 * MINUTE, 'not_found'],
])('a sample %i minutes old at %i finds: %s', (minutes, now, status) => {
  expect(place([seen('a', now - minutes * MINUTE)], now).markers[0]?.status).toBe(status)
})

test('who has no position is missing, and the map stands where somebody is', () => {
  expect(place([seen('a', noon)])).toMatchObject({ found: 1, missing: 1, center: [41.3, 69.2] })
})

test('a manager sees his branch alone, and without a branch nobody', () => {
  const positions = [seen('a', noon), seen('b', noon - 40 * MINUTE)]
  expect(place(positions, noon, 'two')).toMatchObject({ found: 0, missing: 1, branches: [{ nom: 'Sergeli' }], center: [41.2, 69.1] })
  expect(place(positions, noon, '')).toMatchObject({ markers: [], missing: 0, branches: [], center: [41.2995, 69.2401] })
})

test('names of people who stand side by side lie above each other, and the others stay at their dots', () => {
  const at = (x: number, y: number) => ({ x, y, width: 100 })
  expect(raiseLabels([at(50, 300), at(60, 304), at(55, 300), at(50, 250), at(250, 300)])).toEqual([0, 1, 2, 0, 0])
})

test('the way leads through the samples with a position, the others only count', () => {
  const log = (id: string, latitude: number, is_inside_radius: boolean, event_type = 'periodic') =>
    ({ id, latitude, longitude: 69, is_inside_radius, event_type }) as LocationLog
  const path = followPath([log('1', 41, true), log('2', 0, false, 'gps_failed'), log('3', 0, false), log('4', 42, false)])
  expect(path.pathSegments.map(({ from, to, inside }) => [from.id, to.id, inside])).toEqual([['1', '4', false]])
  expect(path).toMatchObject({ firstLog: { id: '1' }, lastLog: { id: '4' }, inside: 1, outside: 2, failed: 1 })
  expect(followPath([log('1', 41, true)]).lastLog).toBeUndefined()
})
