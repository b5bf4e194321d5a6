import { backendClient } from '#/core/backend/client'
import { MINUTE_MS } from '#/core/days'
import { deviceStore } from '#/core/deviceStore'
import { hasPassed } from '#/core/hasPassed'
import { toast } from '#/core/ui/toast'
import { uuid } from '#/core/uuid'
import { backendNow, clockAheadMs } from '../capture/phoneClock'
import { isLocalSession } from '../capture/queueStore'
import { LAST_FIX_KEY } from '../capture/recordAttendance'
import { notifyNativeThrottled } from './localNotices'
import { sampleBase, type WatchedSession, withoutPosition } from './positionWatch'

const LONGEST_SILENCE_MIN = 5

let checkedAt = 0

/**
 * The phone may have ended the application for a while. Tells the employee and the backend, and answers whether it was so. The phone's
 * own service reports without leaving samples, and samples may still wait on the device, so these signs of life count too.
 */
export async function findTrackingGap(session: WatchedSession, startedAt: number): Promise<boolean> {
  if (!navigator.onLine || isLocalSession(session.sessionId) || !hasPassed(MINUTE_MS, checkedAt)) return false
  checkedAt = Date.now()
  try {
    const logs = backendClient.from('attendance_location_logs').select('created_at').eq('attendance_id', session.sessionId)
    const [newest, row] = await Promise.all([
      logs.order('created_at', { ascending: false }).limit(1).maybeSingle().throwOnError(),
      backendClient.from('attendance').select('native_hb_at').eq('id', session.sessionId).maybeSingle().throwOnError(),
    ])
    const signs = [newest.data?.created_at, row.data?.native_hb_at].flatMap((time) => (time ? Date.parse(time) : []))
    const byPhone = Math.max(startedAt, Number(deviceStore.get(LAST_FIX_KEY) ?? 0)) - clockAheadMs()
    const minutes = Math.floor((backendNow() - Math.max(byPhone, ...signs)) / MINUTE_MS)
    if (minutes <= LONGEST_SILENCE_MIN) return false

    const { branch_id: _, ...ids } = sampleBase(session)
    const gap = { ...ids, ...withoutPosition, event_type: 'tracking_interrupted', network_type: `gap:${minutes}m`, client_event_id: uuid() }
    await backendClient.from('attendance_location_logs').insert(gap).throwOnError()
    const title = 'Kuzatuv uzilishi'
    const body = `Kuzatuv ${minutes} daqiqa to'xtagan edi, ilova qayta ishga tushirildi. Ilovani yopib qo'ymang.`
    toast({ title, description: body, destructive: true })
    void notifyNativeThrottled('tracker_restored', { title, body })
    return true
  } catch {
    return false
  }
}
