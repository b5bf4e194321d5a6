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

/** An iPhone does not wait for its print dialog, and lays the paper out anew in it: what has closed by then comes out blank. */
export function mustOutlivePrint({ userAgent, maxTouchPoints } = navigator): boolean {
  return /iPhone|iPad/.test(userAgent) || (userAgent.includes('Macintosh') && maxTouchPoints > 1)
}

function print(page: Window, closeAfter?: number): void {
  page.print()
  if (closeAfter !== undefined && !mustOutlivePrint()) page.setTimeout(() => page.close(), closeAfter)
}
