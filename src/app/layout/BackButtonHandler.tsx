import { Capacitor } from '@capacitor/core'
import { useEffect } from 'react'
import { hasPageBehind } from '#/core/hasPageBehind'
import { notify } from '#/core/ui/toast'
import { closeTopOverlay } from './closeTopOverlay'
import { useBrowserBack } from './useBrowserBack'

const ROOT_PATHS = ['/', '/dashboard', '/admin', '/login']
const EXIT_PAUSE_MS = 2000

/** The phone's back button: closes what lies on top, then goes back, and leaves the application only when pressed twice. */
export function BackButtonHandler() {
  useBrowserBack()
  useEffect(() => {
    if (!Capacitor.isNativePlatform()) return
    const listener = listenToBackButton()
    listener.catch(() => undefined) // then the shell's own behaviour stays
    return () => {
      listener.then((handle) => handle.remove()).catch(() => undefined)
    }
  }, [])
  return null
}

async function listenToBackButton() {
  const { App } = await import('@capacitor/app')
  let lastPress = 0
  return App.addListener('backButton', ({ canGoBack }) => {
    if (closeTopOverlay()) return
    if (!ROOT_PATHS.includes(window.location.pathname) && (canGoBack || hasPageBehind())) {
      window.history.back()
      return
    }
    if (Date.now() - lastPress < EXIT_PAUSE_MS) {
      void App.exitApp()
      return
    }
    lastPress = Date.now()
    notify.info('Chiqish uchun yana bir marta bosing', { duration: EXIT_PAUSE_MS })
  })
}
