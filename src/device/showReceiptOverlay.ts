import { saveFile } from '#/core/files/saveFile'
import { buttonClasses } from '#/core/ui/Button'
import { coverFinger } from '#/core/ui/FingerCover'
import { notify } from '#/core/ui/toast'
import { drawElement, pictureToPdf } from './elementPdf'

/** The phone's back button knows the viewer by this id. */
const VIEWER_ID = 'qx-receipt-overlay'
const ROLL_WIDTH_MM = 80

const isOwnStep = (): boolean => window.history.state?.receiptOverlay === true
let close: (() => void) | undefined

/** Shows a whole HTML document over the application. From there it can be shared as a PDF. */
export function showReceiptOverlay(html: string, fileName = 'chek'): void {
  close?.()
  const viewer = document.createElement('div')
  viewer.id = VIEWER_ID
  viewer.role = 'dialog'
  viewer.ariaLabel = 'Chek'
  viewer.className =
    'pointer-events-auto fixed inset-0 z-[9500] flex flex-col gap-2.5 bg-ink/70 p-2.5 pt-[calc(10px+env(safe-area-inset-top))] pb-[calc(10px+env(safe-area-inset-bottom))]'
  const frame = document.createElement('iframe')
  frame.title = 'Chek'
  frame.className = 'size-full origin-top-left'
  frame.srcdoc = html
  frame.addEventListener('load', () => fitToScreen(frame))
  const sheet = document.createElement('div')
  sheet.className = 'min-h-0 flex-1 overflow-hidden rounded-card bg-white p-1.5'
  sheet.append(frame)

  const back = createButton('← Dasturga qaytish', 'outline')
  back.addEventListener('click', () => {
    if (isOwnStep()) window.history.back()
    else close?.()
  })
  const share = createButton('PDF sifatida ulashish', 'primary')
  share.addEventListener('click', () => void sharePdf(frame, share, fileName))
  const buttons = document.createElement('div')
  buttons.className = 'flex gap-2.5 *:h-auto *:min-h-12 *:min-w-0 *:flex-1 *:whitespace-normal *:px-2 *:py-1.5'
  buttons.append(back, share)
  viewer.append(sheet, buttons) // above, a message would cover the buttons
  // A dialog below would close at a touch outside of it, and take the focus back.
  for (const event of ['pointerdown', 'focusin']) viewer.addEventListener(event, (touch) => touch.stopPropagation())

  const page = document.documentElement
  const overflow = page.style.overflow
  page.style.overflow = 'hidden'
  document.body.append(viewer)
  back.focus()
  if (!isOwnStep()) window.history.pushState({ ...window.history.state, receiptOverlay: true }, '')
  const closeOnStep = () => {
    if (!isOwnStep()) close?.()
  }
  window.addEventListener('popstate', closeOnStep)

  close = () => {
    close = undefined
    window.removeEventListener('popstate', closeOnStep)
    viewer.remove()
    coverFinger()
    page.style.overflow = overflow
  }
}

function createButton(text: string, variant: 'outline' | 'primary'): HTMLButtonElement {
  const button = document.createElement('button')
  button.type = 'button'
  button.textContent = text
  button.className = buttonClasses({ variant })
  return button
}

/** A receipt is narrower than the screen, a list wider: both fill it. */
function fitToScreen(frame: HTMLIFrameElement): void {
  const { body, documentElement } = frame.contentDocument as Document
  const [width, height] = [frame.clientWidth, frame.clientHeight]
  const isWide = documentElement.scrollWidth > width
  const ownWidth = isWide ? documentElement.scrollWidth : body.offsetWidth
  const scale = width / ownWidth
  frame.style.width = `${ownWidth}px`
  frame.style.height = `${height / scale}px`
  frame.style.transform = `scale(${scale})`
}

async function sharePdf(frame: HTMLIFrameElement, button: HTMLButtonElement, fileName: string): Promise<void> {
  const label = button.textContent
  button.disabled = true
  button.textContent = 'Tayyorlanmoqda…'
  try {
    const picture = await drawElement((frame.contentDocument as Document).body)
    const pdf = await pictureToPdf(picture, { width: ROLL_WIDTH_MM })
    await saveFile({ filename: `${fileName}.pdf`, data: pdf.output('blob'), mimeType: 'application/pdf' })
  } catch (error) {
    console.error('[receipt-pdf]', error)
    notify.error("PDF yaratib bo'lmadi")
  } finally {
    button.disabled = false
    button.textContent = label
  }
}
