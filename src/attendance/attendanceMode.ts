import { readSetting, saveSetting } from '#/core/backend/settings'
import { deviceStore } from '#/core/deviceStore'
import { hasPassed } from '#/core/hasPassed'

/** "strict": who leaves the area for more than three minutes is checked out. "simple": everybody ends his shift himself. */
export type AttendanceMode = 'strict' | 'simple'

const KEY = 'attendance_mode'
const FRESH_MS = 60_000

let cached: { mode: AttendanceMode; readAt: number } | undefined

const toMode = (value: unknown): AttendanceMode => (value === 'simple' ? 'simple' : 'strict')

function keep(mode: AttendanceMode): AttendanceMode {
  cached = { mode, readAt: Date.now() }
  deviceStore.set(KEY, mode)
  return mode
}

/** The mode that the director has set. Throws when it cannot be read. */
export async function readAttendanceMode(): Promise<AttendanceMode> {
  const setting = await readSetting<{ mode?: unknown }>(KEY)
  return keep(toMode(setting?.mode))
}

/** The mode that the director has set. Without an answer it stays as it was last known. */
export async function fetchAttendanceMode(force = false): Promise<AttendanceMode> {
  if (!force && cached && !hasPassed(FRESH_MS, cached.readAt)) return cached.mode
  try {
    return await readAttendanceMode()
  } catch {
    return toMode(deviceStore.get(KEY))
  }
}

/** The mode as far as the device knows it, without waiting. */
export const getAttendanceMode = (): AttendanceMode => cached?.mode ?? toMode(deviceStore.get(KEY))

/** Throws when the backend has not confirmed it. */
export async function saveAttendanceMode(mode: AttendanceMode): Promise<void> {
  await saveSetting(KEY, { mode })
  keep(mode)
}
