import { queryOptions } from '@tanstack/react-query'
import { readSetting } from '#/core/backend/settings'
import { queryKeys } from '#/core/query/queryKeys'
import { getInstalledVersion } from '#/device/installedVersion'
import { isNativeShell } from '#/device/platform'
import { compareVersionStrings } from '#/device/releases'
import { withNativeTimeout } from '../nativeTimeout'

export type MinVersion = { outdated: boolean; current: string; min: string }

const NO_LIMIT: MinVersion = { outdated: false, current: '', min: '' }
const isVersion = (text: string) => /^\d+\.\d+\.\d+$/.test(text)
const trimVersion = (text: unknown) =>
  String(text ?? '')
    .trim()
    .replace(/^v/i, '')

/** Whether this application is older than the pharmacy allows for attendance. What cannot be told never keeps anybody from work. */
export async function checkAttendanceMinVersion(): Promise<MinVersion> {
  if (!isNativeShell()) return NO_LIMIT
  try {
    const setting = await withNativeTimeout(readSetting<{ version?: unknown }>('attendance_min_version')).catch(() => null)
    const min = trimVersion(setting?.version)
    if (!isVersion(min)) return NO_LIMIT
    const current = trimVersion((await getInstalledVersion()).version_name)
    return { outdated: isVersion(current) && compareVersionStrings(current, min) < 0, current, min }
  } catch {
    return NO_LIMIT
  }
}

export const minVersionQuery = queryOptions({
  queryKey: [...queryKeys.attendance({ minVersion: true })],
  queryFn: checkAttendanceMinVersion,
})
