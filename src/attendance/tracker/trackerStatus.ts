import { deviceStore, readDeviceJson } from '#/core/deviceStore'
import { onLifecycle } from '#/core/lifecycle/lifecycle'
import { tashkentDate } from '#/core/tashkent'
import type { TrackerStatus } from '../phonePlugins'
import { updateNativeShift } from '../workShift'

const WORKED_KEY = 'shift_today_prev_ms'

let status: TrackerStatus = { inside: '?', gps: '?', net: navigator.onLine ? 'on' : 'off', todayPrevMs: 0 }

/** The notice of the running shift hears of every change. */
export function updateTrackerStatus(change: Partial<TrackerStatus>): void {
  const next = { ...status, ...change }
  const hasChanged = JSON.stringify(next) !== JSON.stringify(status)
  status = next
  if (hasChanged) void updateNativeShift(status)
}

onLifecycle((event) => {
  if (event === 'online' || event === 'offline') updateTrackerStatus({ net: event === 'online' ? 'on' : 'off' })
})

export function getTrackerStatus(): TrackerStatus {
  const worked = readDeviceJson<{ day: string; ms: number }>(WORKED_KEY)
  return { ...status, todayPrevMs: worked?.day === tashkentDate(Date.now()) ? worked.ms : 0 }
}

/** How long somebody has worked today in the sessions before the open one. */
export function setTodayPrevMs(ms: number): void {
  deviceStore.set(WORKED_KEY, JSON.stringify({ day: tashkentDate(Date.now()), ms }))
  updateTrackerStatus({ todayPrevMs: ms })
}
