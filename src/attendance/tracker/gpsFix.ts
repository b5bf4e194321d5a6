import { haversineMeters } from '../branchArea'

const MOST_ACCURATE_M = 1
const LEAST_ACCURATE_M = 50
const FASTEST_KMH = 150

type Fix = { userId: string; latitude: number; longitude: number; accuracy?: number | null; isMock?: boolean }

/** What a refused fix is logged as. */
type RefusedFix = 'mock_location' | 'suspicious_accuracy' | 'low_accuracy' | 'gps_jump'

/** The last good fix of each person. */
const lastFixes = new Map<string, { latitude: number; longitude: number; at: number }>()

/** Null for a fix that can be believed. */
export function findFaultOfFix({ userId, latitude, longitude, accuracy, isMock }: Fix): RefusedFix | null {
  if (isMock) return 'mock_location'
  const metres = accuracy ?? 999
  if (metres < MOST_ACCURATE_M) return 'suspicious_accuracy'
  if (!(metres <= LEAST_ACCURATE_M)) return 'low_accuracy'
  const at = Date.now()
  const last = lastFixes.get(userId)
  if (last) {
    const seconds = Math.max(1, Math.abs(at - last.at) / 1000) // the clock may have been set back
    if ((haversineMeters(last.latitude, last.longitude, latitude, longitude) / seconds) * 3.6 > FASTEST_KMH) return 'gps_jump'
  }
  lastFixes.set(userId, { latitude, longitude, at })
  return null
}

export const clearFixHistory = (userId: string): void => void lastFixes.delete(userId)
