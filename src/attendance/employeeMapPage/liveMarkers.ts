import { type Place, placeOf } from '../branchArea'
import type { LiveMapData, MapBranch } from './mapQueries'
import { DEFAULT_MAP_CENTER } from './places'

const LIVE_FOUND_MS = 5 * 60_000
const LIVE_LAST_SEEN_MS = 30 * 60_000

/** Where one employee was last seen. */
export type LiveMarker = {
  user_id: string
  ism: string
  latitude: number
  longitude: number
  is_inside_radius: boolean
  distance: number | null
  last_seen: string
  status: 'found' | 'last_seen' | 'not_found'
}

/**
 * Places the staff of one branch, or of all without `scope`, where they were last seen. A position of yesterday finds nobody, however fresh it
 * is. `missing` counts also those of whom there is none.
 */
export function placeStaff({ people, branches, positions }: LiveMapData, scope: string | undefined, now: number) {
  const positionOf = new Map(positions.map((position) => [position.user_id, position]))
  const dayStart = new Date(now).setHours(0, 0, 0, 0)
  const staff = people.filter(({ branch_id }) => scope === undefined || branch_id === scope)

  const markers = staff.flatMap(({ user_id, ism }): LiveMarker[] => {
    const fix = positionOf.get(user_id ?? '')
    if (!fix) return []
    const seenAt = Date.parse(fix.created_at)
    const age = seenAt >= dayStart ? now - seenAt : Number.POSITIVE_INFINITY
    return [
      {
        user_id: fix.user_id,
        ism,
        latitude: fix.latitude,
        longitude: fix.longitude,
        is_inside_radius: fix.is_inside_radius,
        distance: fix.distance_from_branch,
        last_seen: fix.created_at,
        status: age < LIVE_FOUND_MS ? 'found' : age < LIVE_LAST_SEEN_MS ? 'last_seen' : 'not_found',
      },
    ]
  })
  const count = (status: LiveMarker['status']) => markers.filter((marker) => marker.status === status).length
  const shownBranches = branches.filter(({ id }) => scope === undefined || id === scope)
  return {
    markers,
    found: count('found'),
    lastSeen: count('last_seen'),
    missing: count('not_found') + staff.length - markers.length,
    branches: shownBranches,
    center: centerOf(markers, shownBranches),
  }
}

function centerOf(markers: LiveMarker[], [branch]: MapBranch[]): Place {
  const found = markers.filter(({ status }) => status === 'found')
  if (found.length === 0) return placeOf(branch) ?? DEFAULT_MAP_CENTER
  const average = (field: 'latitude' | 'longitude') => found.reduce((sum, marker) => sum + marker[field], 0) / found.length
  return [average('latitude'), average('longitude')]
}

/** From one name on the map to the one above it, in pixels. */
export const LABEL_HEIGHT = 18
const LETTERS_HEIGHT = 14
const MOST_LINES = 8

type Label = { x: number; y: number; width: number }

/** By how many lines each name is raised, so that the names of people who stand side by side do not cover each other. */
export function raiseLabels(labels: readonly Label[]): number[] {
  const placed: Label[] = []
  return labels.map(({ x, y, width }) => {
    const isTaken = (line: number) =>
      placed.some(
        (other) => Math.abs(other.x - x) < (other.width + width) / 2 && Math.abs(other.y - (y - line * LABEL_HEIGHT)) < LETTERS_HEIGHT,
      )
    let line = 0
    while (line < MOST_LINES && isTaken(line)) line++
    placed.push({ x, y: y - line * LABEL_HEIGHT, width })
    return line
  })
}
