import { backendClient } from '#/core/backend/client'
import { withTimeout } from '#/core/backend/requests'
import { deviceStore } from '#/core/deviceStore'
import { drainToTheEnd } from '../attendanceQueue'
import { getFreshPosition } from '../capture/freshPosition'
import { backendNow } from '../capture/phoneClock'

const REOPENED_WITHIN_MS = 3600_000
const SEARCH_MS = 15_000
const LEFT_KEY = 'attendance_left_at'

/** Who has said himself that he leaves is not brought back, even if the backend had closed his session before. */
export const noteDeparture = (userId: string) => deviceStore.set(LEFT_KEY, `${backendNow()}:${userId}`)

function hasLeftSince(userId: string, arrival: string): boolean {
  const [at, who] = (deviceStore.get(LEFT_KEY) ?? '').split(':')
  return who === userId && Number(at) >= Date.parse(arrival)
}

/** The backend closes a session that gives no sign of life. Whoever is back within the hour, and still in the area, goes on with it. */
export async function tryReopenSignalSession(userId: string): Promise<boolean> {
  try {
    // The backend learns from what waited here how long he was there without a network, and counts the hour from then.
    await drainToTheEnd()
    const since = new Date(backendNow() - REOPENED_WITHIN_MS).toISOString()
    const closed = backendClient.from('attendance').select('keldim_vaqt').eq('user_id', userId).eq('status', 'auto_closed_no_signal')
    const newest = closed.gte('auto_closed_at', since).order('keldim_vaqt', { ascending: false }).limit(1).maybeSingle()
    const { data } = await withTimeout(newest.throwOnError())
    if (!data || hasLeftSince(userId, data.keldim_vaqt)) return false
    const { latitude, longitude, accuracy } = await getFreshPosition(SEARCH_MS)
    const place = { _lat: latitude, _lng: longitude, _accuracy: accuracy }
    const answer = await withTimeout(backendClient.rpc('try_reopen_signal_session', place).throwOnError())
    return answer.data === true
  } catch {
    return false
  }
}
