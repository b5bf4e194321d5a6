import { logFailure } from '#/core/backend/requests'
import { clockTime, formatDateDmy, formatDateTime } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import { getPharmacyName } from '#/core/session/pharmacy'
import { btDivider, btRow, centerText } from './columns'
import { connectDevice, holdConnection, isConnected, isOpenTo, needPrinterAdapter } from './connection'
import { BT_NOT_CONNECTED_MSG, BTPrinterError, describeBTError } from './failures'
import type { PrinterAdapter } from './printerPlugin'
import { getCharsPerLine, getSavedDevice } from './savedPrinter'
import { savePrinterMeta, setPrinterState } from './status'

const NOT_PRINTED = "Chop etish amalga oshmadi — printer qog'ozi, quvvati va Bluetooth ulanishini tekshiring"

export type ReceiptRow = { label: string; value: string }

export type BluetoothReceipt = {
  title: string
  subtitle?: string
  operationType: string
  date: string
  amount: number
  comment?: string
  details: readonly ReceiptRow[]
  footer?: string
}

export type PrinterLine = { text: string; align?: 'left' | 'center'; bold?: boolean; tall?: boolean }

type Failure = { shown: string; describe: (error: unknown) => string }

const receiptFailure: Failure = {
  shown: NOT_PRINTED,
  describe: (error) => describeBTError(error, "Chop etishda xatolik — printerda qog'oz borligini tekshirib, qayta urinib ko'ring"),
}

type Fill = (job: PrinterAdapter) => void

/** Prints on the saved printer, which is connected first where needed. */
const print = (fill: Fill, failure: Failure, isCheck = false): Promise<void> => holdConnection(runJob(fill, failure, isCheck))

async function runJob(fill: Fill, failure: Failure, isCheck: boolean): Promise<void> {
  const job = needPrinterAdapter()
  const device = getSavedDevice()
  if (!device) throw new BTPrinterError('NO_DEVICE', BT_NOT_CONNECTED_MSG)
  if (!(await isConnected())) await connectDevice(device.address)
  // By the end the phone may be another user's, whose printer has done nothing.
  const isStillSaved = () => getSavedDevice()?.address === device.address
  try {
    fill(job.begin())
    // Another user's printer may have taken the connection meanwhile.
    if (!isOpenTo(device)) throw new Error('not connected any more')
    await job.feedCutPaper().write()
  } catch (error) {
    logFailure('bt-printer print', error)
    if (isStillSaved()) setPrinterState({ state: 'error', error: failure.shown })
    throw new BTPrinterError('PRINT_FAILED', failure.describe(error))
  }
  if (!isStillSaved()) return
  const now = new Date().toISOString()
  setPrinterState({ state: 'connected', error: undefined })
  savePrinterMeta(isCheck ? { lastPrintedAt: now, lastCheckedAt: now } : { lastPrintedAt: now })
}

export function printReceipt(receipt: BluetoothReceipt): Promise<void> {
  const width = getCharsPerLine()
  const now = formatDateTime(new Date())
  return print((job) => {
    const line = (text: string) => job.text(`${text}\n`)
    job.align('center').doubleHeight().bold()
    line(receipt.title)
    job.doubleHeight(false)
    if (receipt.subtitle) {
      job.bold(false)
      line(receipt.subtitle)
    }
    job.bold(false)
    line(btDivider('=', width))
    job.bold()
    line(centerText(receipt.operationType.toUpperCase(), width))
    job.bold(false)
    line(btDivider('-', width))

    job.align('left')
    line(btRow('Sana:', receipt.date, width))
    line(btRow('Vaqt:', now, width))
    if (receipt.comment) line(btRow('Izoh:', receipt.comment, width))
    for (const { label, value } of receipt.details) line(btRow(label, value, width))
    line(btDivider('-', width))

    job.align('center').doubleHeight().doubleWidth().bold()
    line(fmtSom(receipt.amount))
    job.bold(false).doubleHeight(false).doubleWidth(false).align('left')
    line(btDivider('-', width))

    job.align('center')
    if (receipt.footer) line(receipt.footer)
    line(now)
    line('* * *\n\n')
  }, receiptFailure)
}

/** For receipts that are laid out by their own screen. */
export function printRawLines(lines: readonly PrinterLine[]): Promise<void> {
  return print((job) => {
    for (const { text, align = 'left', bold = false, tall = false } of lines)
      job.align(align).bold(bold).doubleHeight(tall).doubleWidth(false).text(`${text}\n`)
    job.align('left').bold(false).doubleHeight(false).doubleWidth(false).text('\n\n')
  }, receiptFailure)
}

export function printTest(): Promise<void> {
  const now = new Date()
  const device = getSavedDevice()
  const [day, time] = [formatDateDmy(now), clockTime(now)]
  const fill = (job: PrinterAdapter) =>
    job
      .align('center')
      .doubleHeight()
      .bold()
      .text(`${getPharmacyName().toUpperCase()}\n`)
      .doubleHeight(false)
      .text('PRINTER TEST\n')
      .bold(false)
      .text(`${btDivider('=')}\n`)
      .align('left')
      .text(`Printer:\n${device?.name || device?.address}\n\n`)
      .text('Ulanish:\nBluetooth OK\n\n')
      .text(`Sana:\n${day}\n\nVaqt:\n${time}\n`)
      .align('center')
      .text(`${btDivider()}\n* * *\n\n\n`)
  return print(fill, { shown: 'Chop etish amalga oshmadi', describe: () => NOT_PRINTED }, true)
}
