import type { jsPDF } from 'jspdf'
import { withTimeout } from '#/core/backend/requests'
import { toBase64 } from '#/core/files/shareFolder'
import { joinWarmUp } from '#/core/lateCode'

const loadDrawing = () => import('html-to-image')
const loadPdf = () => import('jspdf')
joinWarmUp(loadDrawing)
joinWarmUp(loadPdf)

/** What the network neither brings nor refuses would keep the document's author waiting for ever. */
const LIMIT_MS = 60_000
const inTime = <T>(work: Promise<T>) => withTimeout(work, LIMIT_MS, 'document')

/** A picture of what the page shows, or of one block of HTML that it does not show, on white and twice as fine. */
export async function drawElement(source: HTMLElement | string): Promise<HTMLCanvasElement> {
  if (typeof source === 'string') return drawHidden(source)
  const { toCanvas } = await inTime(loadDrawing())
  await Promise.all(Array.from(source.querySelectorAll('img'), holdPicture))
  return toCanvas(source, { pixelRatio: 2, backgroundColor: 'white', skipFonts: true, filter: isHeld })
}

/** By its address the drawing would load it once more, and leave it out of every later document if that fails once. */
async function holdPicture(picture: HTMLImageElement): Promise<void> {
  // Safari draws without the larger ones, a logo or a stamp, if it may decode them in its own time.
  picture.decoding = 'sync'
  if (isHeld(picture)) return
  const data = await inTime(toDataUrl(picture.src).catch(() => undefined))
  if (!data) return
  picture.src = data
  await picture.decode().catch(() => undefined)
}

/** A picture that cannot be read keeps its address: this document is made without it, the next one asks for it again. */
const isHeld = (node: HTMLElement) => !node.matches?.('img:not([src^="data:"])') // a text has no `matches`

/** The picture itself, for what outlives its address. */
export async function toDataUrl(address: string): Promise<string> {
  const answer = await fetch(address)
  if (!answer.ok) throw new Error(`The picture was answered with ${answer.status}`)
  const picture = await answer.blob()
  return `data:${picture.type};base64,${await toBase64(picture)}`
}

/** In a page of its own, so that it looks as when it is printed. */
async function drawHidden(html: string): Promise<HTMLCanvasElement> {
  const frame = document.createElement('iframe')
  frame.style.cssText = 'position: fixed; top: 0; left: -10000px; width: 1000px; height: 1500px; border: 0'
  frame.srcdoc = `<!doctype html><body>${html}`
  // It comes after all pictures, also those that fail.
  const loaded = new Promise((resolve) => frame.addEventListener('load', resolve, { once: true }))
  document.body.append(frame)
  try {
    await inTime(loaded)
    return await drawElement(frame.contentDocument?.body.firstElementChild as HTMLElement)
  } finally {
    frame.remove()
  }
}

export type PdfPage =
  /** A sheet. What is longer is made smaller, or cut off. */
  | { format: 'a4' | 'a5'; margin?: number; tooLong?: 'shrink' | 'cut' }
  /** A roll of this many millimetres, as long as the picture. */
  | { width: number }

const SHORTEST_ROLL_MM = 40

/** A document of one page with the picture at its top, as wide as the page, for `savePdf`. */
export async function pictureToPdf(picture: HTMLCanvasElement, page: PdfPage): Promise<jsPDF> {
  const { jsPDF } = await inTime(loadPdf())
  const proportion = picture.height / picture.width
  const place = (pdf: jsPDF, x: number, y: number, width: number) =>
    pdf.addImage(picture.toDataURL('image/jpeg', 0.9), 'JPEG', x, y, width, width * proportion)

  if ('width' in page) {
    const height = Math.max(SHORTEST_ROLL_MM, page.width * proportion)
    // Or the writer would exchange the sides.
    const orientation = height < page.width ? 'landscape' : 'portrait'
    return place(new jsPDF({ unit: 'mm', format: [page.width, height], orientation }), 0, 0, page.width)
  }
  const { format, margin = 0, tooLong = 'shrink' } = page
  const pdf = new jsPDF({ unit: 'mm', format })
  const [pageWidth, pageHeight] = [pdf.internal.pageSize.getWidth(), pdf.internal.pageSize.getHeight()]
  const fullWidth = pageWidth - 2 * margin
  const width = tooLong === 'cut' ? fullWidth : Math.min(fullWidth, (pageHeight - 2 * margin) / proportion)
  return place(pdf, (pageWidth - width) / 2, margin, width)
}
