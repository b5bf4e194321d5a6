import { isNativeShell } from './platform'
import { showReceiptOverlay } from './showReceiptOverlay'

type DocumentOptions = {
  /** Of the PDF that the phone shares, without its ending. */
  fileName: string
  /** Of the print window, in pixels. */
  width: number
  height: number
  /** Milliseconds from the loaded document to the print dialog. Without it the user prints himself. */
  printAfter?: number
  /** Milliseconds from there until the window closes by itself. */
  closeAfter?: number
}

/**
 * Shows a whole HTML document to be printed: over the application on the phone, which has no print dialog, else in a window of its
 * own. False when the browser blocks the window.
 */
export function showDocument(html: string, { fileName, width, height, printAfter, closeAfter }: DocumentOptions): boolean {
  if (isNativeShell()) {
    showReceiptOverlay(html, fileName)
    return true
  }
  const page = window.open('', '_blank', `width=${width},height=${height}`)
  if (!page) return false
  page.document.write(html)
  page.document.close()
  page.focus()
  if (printAfter !== undefined) whenLoaded(page, () => page.setTimeout(() => print(page, closeAfter), printAfter))
  return true
}

/** The pictures belong to the document. */
function whenLoaded(page: Window, act: () => void): void {
  if (page.document.readyState === 'complete') act()
  else page.addEventListener('load', act, { once: true })
}

function print(page: Window, closeAfter?: number): void {
  page.print()
  // An iPhone does not wait for its print dialog, and draws the paper while that is open: of a closed page it would come out blank.
  const isIPhone = navigator.vendor.startsWith('Apple') && navigator.maxTouchPoints > 1
  if (closeAfter !== undefined && !isIPhone) page.setTimeout(() => page.close(), closeAfter)
}
