import { useSyncExternalStore } from 'react'

/** Less than this is a bar of the browser that comes and goes. */
const SMALLEST_KEYBOARD = 120
const TEXT_FIELDS = 'input:not([type=checkbox], [type=radio], [type=date]), textarea, [contenteditable=true]'

const full = { width: 0, height: 0 }
let isOpen = false

/** Whether the on-screen keyboard has made the window lower, as it does in the phone's shell. */
export function useKeyboardOpen(): boolean {
  return useSyncExternalStore(watchWindow, measure)
}

function measure(): boolean {
  const { innerWidth: width, innerHeight: height } = window
  if (width !== full.width || height > full.height) Object.assign(full, { width, height })
  const isLower = full.height - height > SMALLEST_KEYBOARD
  // A tapped button takes the focus from the field before the keyboard closes, and must not move away below the finger.
  isOpen = isLower && (isOpen || document.activeElement?.matches(TEXT_FIELDS) === true)
  return isOpen
}

function watchWindow(onChange: () => void) {
  window.addEventListener('resize', onChange)
  window.addEventListener('focusin', onChange)
  return () => {
    window.removeEventListener('resize', onChange)
    window.removeEventListener('focusin', onChange)
  }
}
