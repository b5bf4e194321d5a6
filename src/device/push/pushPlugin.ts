import { registerPlugin } from '@capacitor/core'
import { within } from './pushState'

type PushDiagnosticsPlugin = {
  run(): Promise<Record<string, unknown>>
  getToken(): Promise<{ token?: string }>
  /** Of the notification that has started the application. */
  getLaunchLink(): Promise<{ link?: string; notification_id?: string }>
}

/** The push service of the phone; its code is only needed there. */
export const loadBridge = () => import('@capacitor/push-notifications')

export const PushDiagnostics = registerPlugin<PushDiagnosticsPlugin>('PushDiagnostics')

/** The token by the way around the bridge, whose event some phones never send. */
export async function getFallbackPushToken(): Promise<string> {
  const { token } = await within(PushDiagnostics.getToken(), 12_000, 'getToken 12 soniyada javob bermadi')
  if (!token) throw new Error('Bo‘sh token')
  return token
}
