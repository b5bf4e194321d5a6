import { clockTime } from '#/core/days'
import type { LocationLog } from './mapQueries'

export type PathSegment = { from: LocationLog; to: LocationLog; inside: boolean }

/** The way that somebody has gone, and how many of his samples lay where. Only samples with a position belong to the way. */
export function followPath(logs: readonly LocationLog[]) {
  const validLogs = logs.filter(({ latitude, longitude }) => latitude !== 0 && longitude !== 0)
  const pathSegments = validLogs.slice(1).map((to, position): PathSegment => {
    const from = validLogs[position] ?? to
    return { from, to, inside: from.is_inside_radius && to.is_inside_radius }
  })
  const isFailed = ({ event_type }: LocationLog) => event_type === 'gps_failed'
  return {
    validLogs,
    pathSegments,
    firstLog: validLogs[0],
    lastLog: validLogs.length > 1 ? validLogs.at(-1) : undefined,
    inside: validLogs.filter((log) => log.is_inside_radius).length,
    outside: logs.filter((log) => !log.is_inside_radius && !isFailed(log)).length,
    failed: logs.filter(isFailed).length,
  }
}

export type LocationPath = ReturnType<typeof followPath>

/** Why a sample was taken, where that says more than its place. The phone names these kinds. */
export const SAMPLE_LABELS: Readonly<Record<string, string>> = {
  check_out: 'Ketdim',
  geofence_enter: 'Hududga qaytdi',
  geofence_exit: 'Hududdan chiqdi',
  exit_pending: 'Hududdan chiqdi',
  auto_exit: 'Avtomatik chiqish',
  mock_location: 'Soxta joylashuv',
  suspicious_accuracy: 'GPS shubhali',
  gps_jump: 'GPS shubhali',
  low_accuracy: 'GPS aniqligi past',
}

/** "09:05:30" by the device's clock. */
export const clockSeconds = (moment: string): string => `${clockTime(moment)}:${String(new Date(moment).getSeconds()).padStart(2, '0')}`
