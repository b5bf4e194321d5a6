import { useSyncExternalStore } from 'react'

/** Up to this height it is the bar of a hardware keyboard or of the browser, not a keyboard. */
export const SMALLEST_KEYBOARD = 80

/** How much of the window, in px from its bottom edge, the on-screen keyboard covers. */
function measureKeyboardInset(): number {
  const view = window.visualViewport
  if (!view) return 0
  const covered = Math.round(window.innerHeight - view.height - view.offsetTop)
  return covered > SMALLEST_KEYBOARD ? covered : 0
}

export function useKeyboardInset(): number {
  return useSyncExternalStore(watchViewport, measureKeyboardInset)
}

function watchViewport(onChange: () => void) {
  const view = window.visualViewport
  view?.addEventListener('resize', onChange)
  view?.addEventListener('scroll', onChange)
  window.addEventListener('orientationchange', onChange)
  return () => {
    view?.removeEventListener('resize', onChange)
    view?.removeEventListener('scroll', onChange)
    window.removeEventListener('orientationchange', onChange)
  }
}
