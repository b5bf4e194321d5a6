import { Capacitor } from '@capacitor/core'

type OrientationMode = 'portrait' | 'any'

/** Keeps a phone upright and leaves a tablet free. Where nothing can be locked, the screen asks to turn the phone. */
export async function applyOrientationLock(isTablet: boolean): Promise<OrientationMode> {
  const mode = isTablet ? 'any' : 'portrait'
  await Promise.allSettled([lockPage(mode), lockShell(mode)])
  return mode
}

async function lockPage(mode: OrientationMode): Promise<void> {
  // Not every browser has the lock, and the compiler's list of the platform leaves it out.
  const orientation = screen.orientation as ScreenOrientation & { lock?(mode: 'portrait'): Promise<void> }
  if (mode === 'portrait') await orientation.lock?.('portrait')
  else orientation.unlock()
}

async function lockShell(mode: OrientationMode): Promise<void> {
  if (!Capacitor.isNativePlatform()) return
  const { ScreenOrientation } = await import('@capacitor/screen-orientation')
  if (mode === 'portrait') await ScreenOrientation.lock({ orientation: 'portrait' })
  else await ScreenOrientation.unlock()
}
