import { askUser, wasAsked } from '#/device/askUser'
import { isAndroidApp } from '#/device/platform'
import { loadBridge } from './pushPlugin'

export type PushPermission = 'granted' | 'denied' | 'prompt' | 'unsupported'

export async function getPushPermissionState(): Promise<PushPermission> {
  if (!isAndroidApp()) return 'unsupported'
  try {
    const { PushNotifications } = await loadBridge()
    const { receive } = await PushNotifications.checkPermissions()
    return receive === 'granted' || receive === 'denied' ? receive : 'prompt'
  } catch {
    return 'unsupported'
  }
}

export async function askForPermission(isTapped: boolean): Promise<string> {
  const { PushNotifications } = await loadBridge()
  const check = async () => (await PushNotifications.checkPermissions()).receive
  const known = await check()
  if (!known.startsWith('prompt') || (!isTapped && wasAsked('notifications'))) return known
  // Attendance asks for the same through services of its own, and the answer may be theirs.
  const { display } = await askUser('notifications', async () => ({ display: (await PushNotifications.requestPermissions()).receive }))
  return display === 'granted' ? display : check()
}
