import { readSetting } from '#/core/backend/settings'
import { MINUTE_MS } from '#/core/days'
import { deviceStore } from '#/core/deviceStore'
import { hasPassed } from '#/core/hasPassed'
import { notify } from '#/core/ui/toast'
import { LAST_FIX_KEY } from '../capture/recordAttendance'
import { showLocalNotice } from './localNotices'

const DEFAULTS = { local_warn_min: 3, local_throttle_min: 15 }
/** The time between two samples. */
const GRACE_MIN = 5
const LAST_WARNING_KEY = 'signal_last_local_warn_at'
const NOTICE_ID = 7301
const TEXT = "GPS signali yo'q: ochiq joyga chiqing yoki GPS va internetni tekshiring"

let thresholds: typeof DEFAULTS | undefined

async function readThresholds() {
  try {
    thresholds ??= { ...DEFAULTS, ...(await readSetting<Partial<typeof DEFAULTS>>('signal_thresholds')) }
  } catch {
    // Asked again next time.
  }
  return thresholds ?? DEFAULTS
}

/** Warns somebody at work whose phone has not known its place for too long. `fixAt`: a moment at which it is known to have done so. */
export async function notifyGpsSignalLost(fixAt?: number): Promise<void> {
  const { local_warn_min, local_throttle_min } = await readThresholds()
  const lastFix = Math.max(Number(deviceStore.get(LAST_FIX_KEY) ?? 0), fixAt ?? 0)
  const now = Date.now()
  if (!lastFix || now - lastFix < (GRACE_MIN + local_warn_min) * MINUTE_MS) return
  if (!hasPassed(local_throttle_min * MINUTE_MS, Number(deviceStore.get(LAST_WARNING_KEY)))) return
  deviceStore.set(LAST_WARNING_KEY, String(now))
  await showLocalNotice({ id: NOTICE_ID, title: 'Volmira', body: TEXT }).catch(() => notify.warning(TEXT))
}
