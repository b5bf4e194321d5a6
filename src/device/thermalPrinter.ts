import { withTimeout } from '#/core/backend/requests'
import { formatDateTime } from '#/core/days'
import { deviceStore, readDeviceJson } from '#/core/deviceStore'
import { saveFile } from '#/core/files/saveFile'
import { escapeHtml } from '#/core/html'
import { formatUz } from '#/core/numberFormat'
import { getPharmacyName } from '#/core/session/pharmacy'
import { notify } from '#/core/ui/toast'
import type { ReceiptRow } from './btPrinter'
import { toDataUrl } from './elementPdf'
import { isNativeShell } from './platform'
import { addOfflineReceipt } from './receiptHistory'
import { showDocument } from './showDocument'

// Settings ---------------------------------------------------------------------------------------------------------------

/** Of this device, whoever uses it. */
export type ReceiptSettings = {
  companyName: string
  subtitle: string
  footerText: string
  qrDefaultText: string
  /** Of HTML receipts; the Bluetooth printer has a width of its own. */
  printerWidth: '58mm' | '80mm'
  autoPrint: boolean
  autoCut: boolean
  /** A data URL. */
  logoBase64: string | null
}

const SETTINGS_KEY = 'receipt_settings'

/** Made anew at each use: another pharmacy may have signed in. */
const defaultSettings = (): ReceiptSettings => ({
  companyName: getPharmacyName(),
  subtitle: 'Dorixonalar tizimi',
  footerText: '',
  qrDefaultText: `${getPharmacyName()} — Dorixonalar tizimi eng muvaffaqiyatli va kuchlisi`,
  printerWidth: '58mm',
  autoPrint: true,
  autoCut: false,
  logoBase64: null,
})

export const getReceiptSettings = (): ReceiptSettings => ({
  ...defaultSettings(),
  ...readDeviceJson<Partial<ReceiptSettings>>(SETTINGS_KEY),
})

/** False when the device has no room for them; then the former ones stay. */
export function saveReceiptSettings(changes: Partial<ReceiptSettings>): boolean {
  const defaults = defaultSettings()
  const settings = Object.entries({ ...getReceiptSettings(), ...changes })
  // What was left as it is goes on following the signed-in pharmacy.
  const chosen = settings.filter(([name, value]) => value !== defaults[name as keyof ReceiptSettings])
  return deviceStore.set(SETTINGS_KEY, JSON.stringify(Object.fromEntries(chosen)))
}

// The receipt as a page --------------------------------------------------------------------------------------------------

/** What a money screen gives to be printed. The Bluetooth receipt takes its head and foot from here, the HTML receipt from the settings. */
export type ReceiptPayload = {
  title?: string
  subtitle?: string
  operationType: string
  date: string
  amount: number
  comment?: string
  details?: readonly ReceiptRow[]
  footer?: string
  /** A data URL. */
  signatureBase64?: string | null
  stampUrl?: string | null
  receiptId?: string
  /** Picture of a code that leads to the page where the receipt can be checked. */
  checkCode?: string
}

const STYLE = `
  body { box-sizing: border-box; margin: 0 auto; padding: 3mm 2mm; background: #fff; color: #000; font: 11px/1.4 "Courier New", monospace; overflow-wrap: anywhere }
  div { text-align: center }
  img { display: block; margin: 0 auto }
  hr { margin: 4px 0; border: 0; border-top: 1px dashed #000 }
  p { display: flex; justify-content: space-between; gap: 6px; margin: 1px 0 }
  p span { color: #333 }
  p b { max-width: 55%; font-weight: 600; text-align: right }`

/** A receipt fills a roll of any width. On the sheet of an office printer it stays as narrow, and below the edge, which is not printed. */
export const PRINT_STYLE = '@media print { body { width: 100%; max-width: 80mm; padding: 5mm 2mm 2mm } }'

const picture = (source: string | null | undefined, style: string, name = ''): string =>
  source ? `<img src="${escapeHtml(source)}" alt="${name}" crossorigin="anonymous" style="${style}">` : ''

const row = (label: string, value?: string): string => `<p><span>${escapeHtml(label)}</span><b>${escapeHtml(value)}</b></p>`

/** A page of its own, as wide as the paper. */
export function buildReceiptHtml(receipt: ReceiptPayload, override?: Partial<ReceiptSettings>): string {
  const settings = { ...getReceiptSettings(), ...override }
  const width = settings.printerWidth === '80mm' ? '80mm' : '58mm'
  const now = formatDateTime(new Date())
  const rows = [
    row('Sana:', receipt.date),
    row('Vaqt:', now),
    receipt.comment ? row('Izoh:', receipt.comment) : '',
    ...(receipt.details ?? []).map(({ label, value }) => row(label, value)),
  ]
  // Some print services cut the paper when the document has this title.
  const title = settings.autoCut ? 'CUT' : 'Kvitansiya'
  return `<!doctype html>
<html lang="uz">
<head>
<meta charset="UTF-8">
<title>${title}</title>
<style>${STYLE}
  body { width: ${width} }
  @page { size: ${width} auto; margin: 0 }
  ${PRINT_STYLE}
</style>
</head>
<body>
${picture(settings.logoBase64, 'max-width: 160px; max-height: 60px; margin-bottom: 4px')}
<div style="font-size: 14px; font-weight: bold">${escapeHtml(settings.companyName)}</div>
<div style="font-size: 9px; color: #555">${escapeHtml(settings.subtitle)}</div>
<hr style="border-top: 2px solid #000">
<div style="font-size: 12px; font-weight: bold">${escapeHtml(receipt.operationType.toUpperCase())}</div>
<hr>
${rows.join('\n')}
<hr>
<div style="padding: 6px; border: 1px solid #000; border-radius: 4px; font-size: 18px; font-weight: 900">${formatUz(receipt.amount)} so'm</div>
<hr>
${receipt.signatureBase64 ? '<div style="font-size: 9px">Imzo:</div>' : ''}
${picture(receipt.signatureBase64, 'max-width: 140px; max-height: 70px; border-bottom: 1px solid #000', 'Imzo')}
${picture(receipt.stampUrl, 'max-width: 90px; max-height: 90px; margin-top: 4px; opacity: 0.85', 'Muhr')}
${picture(receipt.checkCode, 'width: 28mm; margin-top: 4px', 'QR')}
<div style="margin-top: 4px; font-size: 9px; color: #555">
${settings.footerText ? `<div>${escapeHtml(settings.footerText)}</div>` : ''}
<div style="font-size: 8px; color: #777">${now}</div>
* * *
</div>
</body>
</html>`
}

// Printing ---------------------------------------------------------------------------------------------------------------

export function printHtmlReceipt(receipt: ReceiptPayload, override?: Partial<ReceiptSettings>): void {
  const html = buildReceiptHtml(receipt, override)
  addOfflineReceipt(receipt)
  openReceiptPrintWindow(html, `chek_${receipt.date}`, override)
}

/** For receipts that their own screen has laid out; `printHtmlReceipt` prints the usual one. */
export function openReceiptPrintWindow(html: string, fileName: string, override?: Partial<ReceiptSettings>): void {
  if (isNativeShell()) notify.info('Printer ulanmagan — chekni PDF sifatida ulashishingiz mumkin')
  const { autoPrint } = { ...getReceiptSettings(), ...override }
  const printing = autoPrint ? { printAfter: 500, closeAfter: 1000 } : {}
  if (!showDocument(html, { fileName, width: 320, height: 600, ...printing })) printInFrame(html)
}

/** An iPhone draws the paper while its print dialog is open. */
const DIALOG_LIMIT_MS = 10 * 60_000

/** Where the browser blocks windows. */
function printInFrame(html: string): void {
  const frame = document.createElement('iframe')
  frame.style.cssText = 'position: fixed; top: 0; left: -10000px; width: 320px; height: 600px; border: 0'
  frame.srcdoc = html
  document.body.append(frame)
  setTimeout(() => {
    frame.contentWindow?.print()
    setTimeout(() => frame.remove(), DIALOG_LIMIT_MS)
  }, 500)
}

export async function downloadReceiptHtml(receipt: ReceiptPayload): Promise<boolean> {
  const filename = `kvitansiya_${receipt.date}_${receipt.operationType}.html`
  // The address of the stamp runs out within days, the file is kept for years.
  const stampUrl = receipt.stampUrl && (await withTimeout(toDataUrl(receipt.stampUrl)).catch(() => null))
  return saveFile({ filename, data: buildReceiptHtml({ ...receipt, stampUrl }), mimeType: 'text/html' })
}
