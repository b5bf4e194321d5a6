import { addBreadcrumb, installCrashHandlers } from '#/core/lifecycle/crashLog'
import { getDeviceInfo } from '#/core/lifecycle/deviceInfo'
import { onLifecycle, startLifecycleEvents } from '#/core/lifecycle/lifecycle'
import { applyOrientationLock } from '#/core/lifecycle/orientation'
import { flushAnalyticsEvents, trackEvent } from '#/core/lifecycle/telemetry'
import { startOnlineTracking, subscribeOnline } from '#/core/offline/online'
import { isAndroidApp } from '#/device/platform'

const releasePushToken = async () => (await import('#/device/pushNotifications')).releasePushToken()

let started = false

/** Connects the run with the phone around it. The first screen does not wait for any of this. */
export async function bootstrapNative(): Promise<void> {
  if (started) return
  started = true
  installCrashHandlers()
  startOnlineTracking()
  await startLifecycleEvents()
  onLifecycle((event) => {
    addBreadcrumb(`lifecycle:${event}`)
    if (event !== 'resume' && event !== 'online') return
    flushAnalyticsEvents()
  })
  if (isAndroidApp()) {
    void releasePushToken()
    subscribeOnline((online) => online && void releasePushToken())
  }
  const device = await getDeviceInfo()
  await applyOrientationLock(device.isTablet)
  await trackEvent('screen_view', {
    screen: 'app_start',
    device: `${device.manufacturer} ${device.model}`,
    os: device.osVersion,
  })
}
