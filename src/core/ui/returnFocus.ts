/** What had the focus before each dialog. */
const openers = new WeakMap<EventTarget, Element>()

/** For the content of a dialog: what had the focus before gets it back, also where no trigger but the page's state opened it. */
export const returnFocus = {
  remember: ({ target }: Event) => {
    const opener = menuButton(document.activeElement) ?? document.activeElement
    if (target && opener) openers.set(target, opener)
  },
  giveBack: (event: Event) => {
    event.preventDefault()
    // A field that was refused or opened meanwhile keeps it.
    if (document.activeElement?.matches('[aria-invalid="true"], textarea')) return
    const opener = openerOf(event.target)
    if (opener instanceof HTMLElement) opener.focus()
  },
}

/** A dialog that took another's place was opened by a button that is gone; what opened the other one is still there. */
function openerOf(dialog: EventTarget | null | undefined): Element | undefined {
  const opener = dialog ? openers.get(dialog) : undefined
  return !opener || opener.isConnected ? opener : openerOf(opener.closest('[role$="dialog"]'))
}

/** The entry of a menu is gone when the dialog closes; the button that opened the menu is still there. */
function menuButton(entry: Element | null): Element | null {
  const trigger = entry?.closest('[role="menu"]')?.getAttribute('aria-labelledby')
  return trigger ? document.getElementById(trigger) : null
}
