import { ANALYTICS_EVENTS_STORE, runInStore } from '#/core/localDatabase'
import { getDeviceInfo } from './deviceInfo'

/** What happened on this device. The events stay on it: nobody receives them. */
export type AnalyticsEvent = { id: string; name: string; ts: number; params: Record<string, unknown> }

/** Enough to follow some weeks back, and no burden for a phone. */
const MOST_EVENTS = 1000

/** Never fails, and nobody has to wait for it. */
export async function trackEvent(name: string, params: Record<string, unknown> = {}): Promise<void> {
  const ts = Date.now()
  const { platform, appVersion, isTablet } = await getDeviceInfo()
  await putAnalyticsEvent({
    id: `${ts}-${Math.random().toString(36).slice(2, 10)}`,
    name,
    ts,
    params: { ...params, platform, app_version: appVersion, is_tablet: isTablet },
  })
}

export async function putAnalyticsEvent(event: AnalyticsEvent): Promise<void> {
  try {
    await runInStore(ANALYTICS_EVENTS_STORE, 'readwrite', async (store) => {
      await store.put(event)
      const surplus = (await store.count()) - MOST_EVENTS
      if (surplus <= 0) return
      // The ids begin with the time, so the first ones are the oldest.
      const oldest = await store.getAllKeys(null, surplus)
      await Promise.all(oldest.map((id) => store.delete(id)))
    })
  } catch {
    // An event more or less does not matter.
  }
}

export async function listAnalyticsEvents(): Promise<AnalyticsEvent[]> {
  try {
    return await runInStore(ANALYTICS_EVENTS_STORE, 'readonly', (store) => store.getAll())
  } catch {
    return []
  }
}

/** Sends nothing: there is no receiver. Tells how many events the device keeps. */
export async function flushAnalyticsEvents(): Promise<{ sent: 0; remaining: number }> {
  const remaining = await runInStore(ANALYTICS_EVENTS_STORE, 'readonly', (store) => store.count()).catch(() => 0)
  return { sent: 0, remaining }
}
