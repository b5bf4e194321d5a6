import { Capacitor } from '@capacitor/core'
import { createListeners } from '#/core/listeners'

export type LifecycleEvent = 'online' | 'offline' | 'resume' | 'pause' | 'back_button' | 'cold_start'

const handlers = createListeners<LifecycleEvent>('lifecycle')
let started = false

/** Subscribes to what happens to the application as a whole; returns the way out. */
export const onLifecycle = handlers.subscribe
export const emitLifecycle = handlers.notify

/** Attaches the sources of the events, once per run. */
export async function startLifecycleEvents(): Promise<void> {
  if (started) return
  started = true
  window.addEventListener('online', () => emitLifecycle('online'))
  window.addEventListener('offline', () => emitLifecycle('offline'))
  if (Capacitor.isNativePlatform()) await attachShellEvents()
  else document.addEventListener('visibilitychange', () => emitLifecycle(document.hidden ? 'pause' : 'resume'))
  emitLifecycle('cold_start')
}

async function attachShellEvents(): Promise<void> {
  try {
    const { App } = await import('@capacitor/app')
    await Promise.all([
      App.addListener('appStateChange', ({ isActive }) => emitLifecycle(isActive ? 'resume' : 'pause')),
      App.addListener('resume', () => emitLifecycle('resume')),
      App.addListener('pause', () => emitLifecycle('pause')),
      App.addListener('backButton', () => emitLifecycle('back_button')),
    ])
  } catch {
    // Without the shell's notices the application still runs; the timed sync goes on.
  }
}
