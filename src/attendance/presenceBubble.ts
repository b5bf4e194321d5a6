import { readSetting } from '#/core/backend/settings'
import { isAndroidApp } from '#/device/platform'
import { canDrawOverlays, restoreNativeShift, setBubbleEnabled } from './workShift'

/** Whether the pharmacy wants the sign of an open shift over other applications. */
export async function presenceBubbleFlag(): Promise<boolean> {
  const value = await readSetting<unknown>('presence_bubble_enabled').catch(() => null)
  return value !== false && (value as { enabled?: unknown } | null)?.enabled !== false
}

let hasRun = false

/** Once a run of the application. */
export async function initPresenceBubble(): Promise<void> {
  if (hasRun || !isAndroidApp()) return
  hasRun = true
  void restoreNativeShift()
  const isWanted = await presenceBubbleFlag()
  await setBubbleEnabled(isWanted)
  if (isWanted && (await canDrawOverlays()) === false) console.info('[presence] bubble_enabled=false (overlay permission missing)')
}
