import { useRef } from 'react'

/** For the content of a dialog: what had the focus before gets it back, also where no trigger but the page's state opened it. */
export function useReturnFocus() {
  const opener = useRef<Element | null>(null)
  return {
    remember: () => {
      opener.current = menuButton(document.activeElement) ?? document.activeElement
    },
    giveBack: (event: Event) => {
      event.preventDefault()
      // A field that was refused or opened meanwhile keeps it.
      if (document.activeElement?.matches('[aria-invalid="true"], textarea')) return
      if (opener.current instanceof HTMLElement) opener.current.focus()
    },
  }
}

/** The entry of a menu is gone when the dialog closes; the button that opened the menu is still there. */
function menuButton(entry: Element | null): Element | null {
  const trigger = entry?.closest('[role="menu"]')?.getAttribute('aria-labelledby')
  return trigger ? document.getElementById(trigger) : null
}
