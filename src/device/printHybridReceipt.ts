import { messageOf, TimeoutError, withTimeout } from '#/core/backend/requests'
import { getPharmacyName } from '#/core/session/pharmacy'
import { notify } from '#/core/ui/toast'
import { BT_SETTINGS_HINT, describeBTError, getSavedDevice, printReceipt } from './btPrinter'
import { isAndroidApp } from './platform'
import { printHtmlReceipt, type ReceiptPayload } from './thermalPrinter'

export type HybridReceiptOptions = {
  /** Of the Bluetooth receipt; the HTML receipt prints its own. */
  operationType: string
  title?: string
  subtitle?: string
  footer?: string
  /** Without a message when it was printed. */
  silent?: boolean
}

/** A printer that takes longer is not waited for: the receipt comes as a page. */
export const PRINTER_LIMIT_MS = 20_000

/** Prints the receipt of an operation on the saved Bluetooth printer, and where that is not possible as a page. Never fails. */
export async function printHybridReceipt(receipt: ReceiptPayload, options: HybridReceiptOptions): Promise<{ viaBluetooth: boolean }> {
  const viaBluetooth = isAndroidApp() && (await printByBluetooth(receipt, options))
  if (!viaBluetooth) printHtmlReceipt(receipt)
  return { viaBluetooth }
}

/** The same for a receipt that is drawn in two ways, each by its own area. */
export async function printOrOpen(print: () => Promise<unknown>, open: () => void, where: string): Promise<void> {
  if (isAndroidApp() && getSavedDevice()) {
    try {
      await withTimeout(print(), PRINTER_LIMIT_MS, 'printer')
      return
    } catch (error) {
      console.warn(`[${where}] BT print failed, falling back to HTML:`, messageOf(error))
      notify.info(`Bluetooth printer ulanmagan — HTML chek ochildi. ${BT_SETTINGS_HINT}`)
    }
  }
  open()
}

async function printByBluetooth(receipt: ReceiptPayload, options: HybridReceiptOptions): Promise<boolean> {
  if (!getSavedDevice()) {
    notify.info(`Bluetooth printer ulanmagan — ${BT_SETTINGS_HINT}`)
    return false
  }
  const { operationType, title, subtitle, footer, silent } = options
  const { date, amount, comment, details = [] } = receipt
  const printing = printReceipt({
    title: title || getPharmacyName(),
    subtitle: subtitle || 'Dorixonalar tizimi',
    operationType,
    date,
    amount,
    comment,
    details,
    footer: footer || `${getPharmacyName().toUpperCase()} · ${operationType}`,
  })
  try {
    // The job itself goes on: a printer that answers late still prints.
    await withTimeout(printing, PRINTER_LIMIT_MS, 'printer')
    if (!silent) notify.success('Chek printerdan chiqdi')
    return true
  } catch (error) {
    // The limit is ours: it says nothing about the connection.
    const reason = error instanceof TimeoutError ? 'Printer javob bermadi (20 s)' : messageOf(error)
    console.warn('[hybrid-receipt] BT print failed:', reason)
    notify.error(describeBTError(reason, 'Chop etish amalga oshmadi'))
    return false
  }
}
