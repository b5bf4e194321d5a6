import { messageOf, withTimeout } from '#/core/backend/requests'
import { formatDateDmy } from '#/core/days'
import { getPharmacyName } from '#/core/session/pharmacy'
import { BTPrinterError, ensureConnected, getSavedDevice, printReceipt } from '#/device/btPrinter'
import { isAndroidApp } from '#/device/platform'
import { PRINTER_LIMIT_MS } from '#/device/printHybridReceipt'
import { printHtmlReceipt } from '#/device/thermalPrinter'
import type { DailyReport } from './dailyReport'
import { dailyReportReceiptLines } from './receiptLines'

/** A printer that does not answer in time counts as not connected. */
export const isPrinterReady = (): Promise<boolean> => withTimeout(ensureConnected(), PRINTER_LIMIT_MS, 'printer').catch(() => false)

/** On the saved Bluetooth printer, and where that is not possible or not wanted as a page. `reason` says why it became a page. */
export async function printDailyReportReceipt(report: DailyReport, htmlOnly: boolean): Promise<{ viaBluetooth: boolean; reason?: string }> {
  const receipt = { date: formatDateDmy(report.date), amount: report.remaining, details: dailyReportReceiptLines(report) }
  const printPage = (reason: string) => {
    printHtmlReceipt({ ...receipt, operationType: 'Kunlik hisobot' }, { printerWidth: '58mm' })
    return { viaBluetooth: false, reason }
  }
  if (htmlOnly) return printPage('HTML')
  if (!isAndroidApp()) return printPage('BT_UNAVAILABLE')
  if (!getSavedDevice()) return printPage('NO_DEVICE')

  const title = getPharmacyName()
  const printing = printReceipt({
    ...receipt,
    title,
    subtitle: 'Kunlik hisobot',
    operationType: 'KUNLIK HISOBOT',
    footer: `${title.toUpperCase()} · Kunlik hisobot`,
  })
  try {
    await withTimeout(printing, PRINTER_LIMIT_MS, 'printer')
    return { viaBluetooth: true }
  } catch (error) {
    const reason = error instanceof BTPrinterError ? `${error.code}: ${error.message}` : messageOf(error)
    console.warn('[daily-report-receipt] BT print failed, HTML fallback:', reason)
    return printPage(reason)
  }
}
