/*
 * Listens for keys on the whole window while the calling component is mounted. The caller owns the
 * open state.
 */
import { useEffect, useEffectEvent } from 'react'

/** Ctrl+K or ⌘K opens and closes the search; "/" opens it, unless it is being typed. */
export function useSearchShortcuts(isOpen: boolean, setOpen: (open: boolean) => void): void {
  // Sees the `isOpen` of the latest render, so one listener, added on mount, is enough.
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    if ((event.ctrlKey || event.metaKey) && event.key.toLowerCase() === 'k') {
      event.preventDefault()
      setOpen(!isOpen)
    } else if (event.key === '/' && !isTyping()) {
      // Keeps the slash itself out of a field that takes the focus.
      event.preventDefault()
      setOpen(true)
    }
  })
  useEffect(() => {
    window.addEventListener('keydown', onKeyDown)
    return () => window.removeEventListener('keydown', onKeyDown)
  }, [])
}

function isTyping(): boolean {
  const focused = document.activeElement
  return focused instanceof HTMLElement && (focused.isContentEditable || focused.matches('input, textarea'))
}
