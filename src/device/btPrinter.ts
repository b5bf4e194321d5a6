import { backendClient } from '#/core/backend/client'
import { logFailure, messageOf } from '#/core/backend/requests'
import { formatDateDmy, formatDateTime } from '#/core/days'
import { createListeners } from '#/core/listeners'
import { fmtSom } from '#/core/numberFormat'
import { isOnline } from '#/core/offline/online'
import { getPharmacyName } from '#/core/session/pharmacy'
import { uuid } from '#/core/uuid'
import { isAndroidApp } from './platform'
import { PrinterAdapter } from './printer/printerPlugin'
import { hasVolmiraPlugin, type PrinterDevice } from './volmiraPlugin'

export type { PrinterDevice } from './volmiraPlugin'

export const BT_SETTINGS_HINT = "Sozlamalar → Printer bo'limidan ulang"
export const BT_NOT_CONNECTED_MSG = `Bluetooth printer ulanmagan. ${BT_SETTINGS_HINT}`
const PRINTER_LOST = 'Printer ulanmagan — printerni qayta ulang'
const NOT_PRINTED = "Chop etish amalga oshmadi — printer qog'ozi, quvvati va Bluetooth ulanishini tekshiring"

// Failures ---------------------------------------------------------------------------------------------------------------

export type BTPrinterErrorCode = 'BT_UNAVAILABLE' | 'NO_DEVICE' | 'SCAN_FAILED' | 'CONNECT_FAILED' | 'PRINT_FAILED'

/** Its message is a finished text for the user. */
export class BTPrinterError extends Error {
  override name = 'BTPrinterError'
  readonly code: BTPrinterErrorCode

  constructor(code: BTPrinterErrorCode, message: string) {
    super(message)
    this.code = code
  }
}

const KNOWN_FAILURES: readonly [RegExp, string][] = [
  [/permission|denied|ruxsat/, 'Bluetooth ruxsati berilmagan — telefon sozlamalaridan Volmira ilovasiga Bluetooth ruxsatini bering'],
  [/not enabled|is off|turned off|adapter|enable bluetooth/, "Bluetooth o'chirilgan — telefoningizda Bluetoothni yoqing"],
  [/timeout|timed out/, 'Ulanish vaqti tugadi — printer yoqilganini va telefon yaqinida ekanini tekshiring'],
  [/busy|connected|band/, "Printer boshqa qurilmaga ulangan bo'lishi mumkin — uni uzib, qayta urinib ko'ring"],
]

/** What the phone's Bluetooth says, in words for the user. */
export function describeBTError(error: unknown, fallback: string): string {
  const message = messageOf(error ?? '').toLowerCase()
  return KNOWN_FAILURES.find(([signs]) => signs.test(message))?.[1] ?? fallback
}

// What the device remembers ----------------------------------------------------------------------------------------------

type PrinterMeta = { lastCheckedAt?: string; lastPrintedAt?: string }

const WIDTH_KEY = 'bt_printer:width'
const AUTO_CONNECT_KEY = 'bt_printer:auto'
const DEVICE_ID_KEY = 'bt_printer:device_id'
/** Earlier versions kept one printer for everybody. */
const SHARED_DEVICE_KEY = 'bt_printer:device'

/** Each user has a printer of his own in each branch. */
let scope = { userId: 'anon', branchId: 'none' }
const scopedKey = (name: 'device' | 'meta') => `bt_printer:${scope.userId}:${scope.branchId}:${name}`

function read<T>(key: string): T | null {
  try {
    return JSON.parse(localStorage.getItem(key) ?? 'null')
  } catch {
    return null
  }
}

/** A full store must not turn a printed receipt into a failed one, which would be printed again. */
function store(key: string, value: string): void {
  try {
    localStorage.setItem(key, value)
  } catch (error) {
    logFailure('bt-printer', error)
  }
}

export function setPrinterScope(userId?: string | null, branchId?: string | null): void {
  scope = { userId: userId || 'anon', branchId: branchId || 'none' }
  const shared = localStorage.getItem(SHARED_DEVICE_KEY)
  if (userId && shared && !localStorage.getItem(scopedKey('device'))) {
    store(scopedKey('device'), shared)
    localStorage.removeItem(SHARED_DEVICE_KEY)
  }
  const { lastCheckedAt, lastPrintedAt } = getPrinterMeta()
  setPrinterStatus({ device: getSavedDevice(), lastCheckedAt, lastPrintedAt })
}

export const getSavedDevice = (): PrinterDevice | null => read<PrinterDevice>(scopedKey('device'))

export function setSavedDevice(device: PrinterDevice | null): void {
  if (device) store(scopedKey('device'), JSON.stringify(device))
  else localStorage.removeItem(scopedKey('device'))
  setPrinterStatus(device ? { device } : { device, state: 'disconnected' })
  void reportPrinter()
}

const getPrinterMeta = (): PrinterMeta => read<PrinterMeta>(scopedKey('meta')) ?? {}

function savePrinterMeta(meta: PrinterMeta): void {
  store(scopedKey('meta'), JSON.stringify({ ...getPrinterMeta(), ...meta }))
  setPrinterStatus(meta)
  void reportPrinter()
}

/** Of the paper, in millimetres. */
export const getPrinterWidth = (): 58 | 80 => (Number(localStorage.getItem(WIDTH_KEY)) === 80 ? 80 : 58)
export function setPrinterWidth(width: 58 | 80): void {
  store(WIDTH_KEY, String(width))
  listeners.notify(status) // screens show the width beside it
}
export const getCharsPerLine = (): number => (getPrinterWidth() === 80 ? 42 : 32)

export const getAutoConnect = (): boolean => localStorage.getItem(AUTO_CONNECT_KEY) !== '0'
export const setAutoConnect = (on: boolean): void => store(AUTO_CONNECT_KEY, on ? '1' : '0')

/** Tells the installations of one user apart. */
export function getDeviceId(): string {
  const known = localStorage.getItem(DEVICE_ID_KEY)
  if (known) return known
  const id = uuid()
  store(DEVICE_ID_KEY, id)
  return id
}

/** Lets the director see the printers of all branches. Nobody waits for it. */
async function reportPrinter(): Promise<void> {
  if (scope.userId === 'anon' || !isOnline()) return
  const device = getSavedDevice()
  const { lastCheckedAt = null, lastPrintedAt = null } = getPrinterMeta()
  const row = {
    user_id: scope.userId,
    device_id: getDeviceId(),
    branch_id: scope.branchId === 'none' ? null : scope.branchId,
    printer_name: device?.name ?? null,
    printer_address: device?.address ?? null,
    paper_width: getPrinterWidth(),
    status: status.state,
    last_checked_at: lastCheckedAt,
    last_printed_at: lastPrintedAt,
  }
  try {
    await backendClient.from('printer_devices').upsert(row, { onConflict: 'user_id,device_id,branch_id' }).throwOnError()
  } catch (error) {
    console.warn('[bt-printer] metadata sync failed', messageOf(error))
  }
}

// Status -----------------------------------------------------------------------------------------------------------------

export type PrinterStatus = PrinterMeta & {
  state: 'disconnected' | 'connecting' | 'connected' | 'error'
  device: PrinterDevice | null
  error?: string
}

let status: PrinterStatus = { state: 'disconnected', device: null }
const listeners = createListeners<PrinterStatus>('bt-printer')

export const getPrinterStatus = (): PrinterStatus => status
export const subscribePrinterStatus = listeners.subscribe

function setPrinterStatus(change: Partial<PrinterStatus>): void {
  const next = { ...status, ...change }
  const isSame = Object.keys(change).every((key) => next[key as keyof PrinterStatus] === status[key as keyof PrinterStatus])
  if (isSame) return // screens ask every few seconds
  status = next
  listeners.notify(status)
}

// Connection -------------------------------------------------------------------------------------------------------------

function getPrinterAdapter(): PrinterAdapter | null {
  if (!isAndroidApp()) return null
  if (hasVolmiraPlugin()) return new PrinterAdapter()
  console.warn('[bt-printer] the installed application has no printer plugin')
  return null
}

function needPrinterAdapter(): PrinterAdapter {
  const printer = getPrinterAdapter()
  if (!printer) throw new BTPrinterError('BT_UNAVAILABLE', 'Bluetooth faqat Android app da ishlaydi')
  return printer
}

type Search = {
  /** Gets all that were found so far, the first one first. */
  onDevices: (devices: PrinterDevice[]) => void
  /** The phone has ended the search by itself. */
  onFinish?: () => void
}

/** Looks for printers until the answered function is called. */
export async function startScan({ onDevices, onFinish }: Search): Promise<() => Promise<void>> {
  const printer = needPrinterAdapter()
  const found = new Map<string, PrinterDevice>()
  const handles = [
    await printer.addListener('discoverDevices', ({ devices }) => {
      for (const device of devices) if (device.address) found.set(device.address, device)
      onDevices([...found.values()])
    }),
    await printer.addListener('discoveryFinish', () => onFinish?.()),
  ]
  const detach = () => Promise.all(handles.map((handle) => handle.remove()))
  try {
    await printer.startScan()
  } catch (error) {
    await detach()
    throw new BTPrinterError('SCAN_FAILED', describeBTError(error, 'Qidiruv boshlanmadi — Bluetooth yoqilganini tekshiring'))
  }
  return async () => {
    await printer.stopScan().catch(() => {})
    await detach()
  }
}

export async function connectDevice(address: string): Promise<PrinterDevice> {
  const printer = needPrinterAdapter()
  setPrinterStatus({ state: 'connecting', error: undefined })
  try {
    const device = await printer.connect(address)
    if (!device) throw new Error('Qurilma topilmadi')
    setPrinterStatus({ state: 'connected' })
    return device
  } catch (error) {
    logFailure('bt-printer connect', error)
    setPrinterStatus({ state: 'disconnected', error: PRINTER_LOST })
    const fallback = "Printerga ulanib bo'lmadi — printer yoqilganini va boshqa qurilmaga ulanmaganini tekshiring"
    throw new BTPrinterError('CONNECT_FAILED', describeBTError(error, fallback))
  }
}

export async function isConnected(): Promise<boolean> {
  const printer = getPrinterAdapter()
  if (!printer) return false
  try {
    const connected = await printer.isConnected()
    if (status.state !== 'connecting') setPrinterStatus({ state: connected ? 'connected' : 'disconnected' })
    return connected
  } catch {
    return false
  }
}

/** Connects the saved printer where it is not connected yet. */
export async function ensureConnected(): Promise<boolean> {
  if (await isConnected()) return true
  const device = getSavedDevice()
  if (!device) return false
  return connectDevice(device.address).then(
    () => true,
    () => false,
  )
}

/** For the start. Never fails. */
export async function autoConnectSaved(): Promise<void> {
  if (getAutoConnect()) await ensureConnected()
}

export async function disconnectDevice(): Promise<void> {
  const printer = getPrinterAdapter()
  if (!printer) return
  await printer.disconnect().catch(() => {})
  setPrinterStatus({ state: 'disconnected' })
}

// Text in columns --------------------------------------------------------------------------------------------------------

/** Label at the left, value at the right; what does not fit beside its label stands below it. */
export function btRow(label: string, value: string, width = getCharsPerLine()): string {
  const gap = width - label.length - value.length
  return gap <= 1 ? `${label}\n${value.padStart(width)}` : label + ' '.repeat(gap) + value
}

export const btDivider = (sign = '-', width = getCharsPerLine()): string => sign.repeat(width)

/** The text in lines between words; only a word longer than the line is cut. */
export function btWrap(text: string, width = getCharsPerLine()): string[] {
  const lines: string[] = []
  for (const word of text.split(/\s+/).filter(Boolean)) {
    const line = lines.at(-1)
    if (line !== undefined && line.length + 1 + word.length <= width) lines[lines.length - 1] = `${line} ${word}`
    else lines.push(word)
  }
  return lines.flatMap((line) => line.match(new RegExp(`.{1,${width}}`, 'gu')) ?? [])
}

function centerText(text: string, width: number): string {
  const line = text.slice(0, width)
  return ' '.repeat(Math.floor((width - line.length) / 2)) + line
}

// Printing ---------------------------------------------------------------------------------------------------------------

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

/** Prints on the saved printer, which is connected first where needed. */
async function print(fill: (job: PrinterAdapter) => void, failure: Failure, isCheck = false): Promise<void> {
  const job = needPrinterAdapter()
  const device = getSavedDevice()
  if (!device) throw new BTPrinterError('NO_DEVICE', BT_NOT_CONNECTED_MSG)
  if (!(await isConnected())) await connectDevice(device.address)
  try {
    fill(job.begin())
    await job.feedCutPaper().write()
  } catch (error) {
    logFailure('bt-printer print', error)
    setPrinterStatus({ state: 'error', error: failure.shown })
    throw new BTPrinterError('PRINT_FAILED', failure.describe(error))
  }
  const now = new Date().toISOString()
  setPrinterStatus({ state: 'connected', error: undefined })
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
  const [day, time] = [formatDateDmy(now), formatDateTime(now).slice(-5)]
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

export type PrinterCheckResult = { ok: boolean; steps: { label: string; ok: boolean }[]; message: string }

const CHECK_STEPS: readonly { label: string; test: () => boolean | Promise<boolean>; message: string }[] = [
  {
    label: 'Bluetooth mavjud',
    test: () => getPrinterAdapter() !== null,
    message: 'Bluetooth faqat Android ilovada ishlaydi',
  },
  { label: 'Printer qurilmasi tanlangan', test: () => getSavedDevice() !== null, message: 'Printer topilmadi — printerni ulang' },
  {
    label: 'Printer bilan ulanish',
    test: ensureConnected,
    message: "Printer bilan aloqa yo'q — printer yoqilganini va Bluetooth masofasida ekanini tekshiring",
  },
  { label: "Ma'lumot qabul qiladi", test: acceptsData, message: "Printer bilan aloqa yo'q — printerni qayta ulang" },
]

async function acceptsData(): Promise<boolean> {
  try {
    await needPrinterAdapter().begin().write()
    return true
  } catch (error) {
    console.warn('[bt-printer] write probe failed', messageOf(error))
    return false
  }
}

/** Goes through all that printing needs, up to the first step that fails. */
export async function checkPrinter(): Promise<PrinterCheckResult> {
  const steps: PrinterCheckResult['steps'] = []
  let failure: string | undefined
  for (const { label, test, message } of CHECK_STEPS) {
    const ok = await test()
    steps.push({ label, ok })
    if (ok) continue
    failure = message
    break
  }
  setPrinterStatus(failure ? { state: 'error', error: failure } : { state: 'connected', error: undefined })
  savePrinterMeta({ lastCheckedAt: new Date().toISOString() })
  return { ok: !failure, steps, message: failure ?? 'Printer tayyor' }
}
