import { type Dispatch, type SetStateAction, useEffect } from 'react'
import { isSearchOpen } from '#/app/search/searchPages'

/** Ctrl+K or ⌘K opens and closes the search; "/" opens it, unless it is being typed. */
export function useSearchShortcuts(setSearchOpen: Dispatch<SetStateAction<boolean | undefined>>): void {
  useEffect(() => {
    if (!isSearchOpen) return
    const onKeyDown = (event: KeyboardEvent) => {
      if ((event.ctrlKey || event.metaKey) && event.key.toLowerCase() === 'k') {
        event.preventDefault()
        setSearchOpen((open) => !open)
      } else if (event.key === '/' && !isTyping()) {
        event.preventDefault()
        setSearchOpen(true)
      }
    }
    window.addEventListener('keydown', onKeyDown)
    return () => window.removeEventListener('keydown', onKeyDown)
  }, [setSearchOpen])
}

function isTyping(): boolean {
  const focused = document.activeElement
  return focused instanceof HTMLElement && (focused.isContentEditable || focused.matches('input, textarea'))
}
