import { Capacitor } from '@capacitor/core'
import { useEffect, useRef } from 'react'
import { useLocation, useNavigate } from 'react-router'
import { closeTopOverlay } from '#/app/layout/closeTopOverlay'
import { notify } from '#/core/ui/toast'

const rootPaths = ['/', '/dashboard', '/admin', '/login']
const exitPause = 2000

/** The phone's back button: closes what lies on top, then goes back, and leaves the application only when pressed twice. */
export function BackButtonHandler() {
  const navigate = useNavigate()
  const { pathname } = useLocation()
  const lastPress = useRef(0)

  useEffect(() => {
    if (!Capacitor.isNativePlatform()) return
    const listener = import('@capacitor/app').then(({ App }) =>
      App.addListener('backButton', ({ canGoBack }) => {
        if (closeTopOverlay()) return
        if (!rootPaths.includes(pathname) && (canGoBack || window.history.length > 1)) {
          navigate(-1)
          return
        }
        if (Date.now() - lastPress.current < exitPause) {
          App.exitApp()
          return
        }
        lastPress.current = Date.now()
        notify.info('Chiqish uchun yana bir marta bosing', { duration: exitPause })
      }),
    )
    listener.catch(() => undefined) // then the shell's own behaviour stays
    return () => {
      listener.then((handle) => handle.remove()).catch(() => undefined)
    }
  }, [pathname, navigate])
  return null
}
