// Anything of the kit that lies over the page and closes on Escape.
const OVERLAYS = [
  '[role="dialog"][data-state="open"]',
  '[role="alertdialog"][data-state="open"]',
  '[role="menu"][data-state="open"]',
  '[role="listbox"]',
  '[data-radix-popper-content-wrapper]:not(:has([role="tooltip"]))',
].join()

export const isOverlayOpen = (): boolean => document.querySelector(OVERLAYS) !== null

/** Closes the topmost overlay; false when there is none. */
export function closeTopOverlay(): boolean {
  // A receipt closes on its own step of the history.
  if (document.getElementById('qx-receipt-overlay')) {
    window.history.back()
    return true
  }
  if (!isOverlayOpen()) return false
  const target = document.activeElement ?? document.body
  target.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', code: 'Escape', keyCode: 27, bubbles: true }))
  return true
}
