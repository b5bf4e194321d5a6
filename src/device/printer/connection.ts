import { logFailure, withTimeout } from '#/core/backend/requests'
import { isAndroidApp } from '#/device/platform'
import { hasVolmiraPlugin, type PrinterDevice } from '#/device/volmiraPlugin'
import { BTPrinterError, describeBTError } from './failures'
import { PrinterAdapter } from './printerPlugin'
import { getAutoConnect, getSavedDevice } from './savedPrinter'
import { getPrinterStatus, setPrinterState } from './status'

const PRINTER_LOST = 'Printer ulanmagan — printerni qayta ulang'

export function getPrinterAdapter(): PrinterAdapter | null {
  if (!isAndroidApp()) return null
  if (hasVolmiraPlugin()) return new PrinterAdapter()
  console.warn('[bt-printer] the installed application has no printer plugin')
  return null
}

export function needPrinterAdapter(): PrinterAdapter {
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

/**
 * Where the phone's one connection leads. The phone itself does not say: one that stands from an earlier run may be a colleague's, and
 * counts as none.
 */
let openAddress: string | undefined

export const isOpenTo = ({ address }: PrinterDevice): boolean => openAddress === address

type Opening = { address: string; device: Promise<PrinterDevice> }
let opening: Opening | undefined

/** Closes whatever connection there was. Who asks for the same printer meanwhile gets the same answer; another one has to wait. */
export async function connectDevice(address: string): Promise<PrinterDevice> {
  const printer = needPrinterAdapter()
  while (opening && opening.address !== address) await opening.device.catch(() => {})
  opening ??= { address, device: open(printer, address).finally(() => (opening = undefined)) }
  return opening.device
}

async function open(printer: PrinterAdapter, address: string): Promise<PrinterDevice> {
  openAddress = undefined
  setPrinterState({ state: 'connecting', error: undefined })
  try {
    await printer.disconnect().catch(() => {})
    const device = await printer.connect(address)
    if (!device) throw new Error('Qurilma topilmadi')
    openAddress = address
    setPrinterState({ state: 'connected' })
    return device
  } catch (error) {
    logFailure('bt-printer connect', error)
    setPrinterState({ state: 'disconnected', error: PRINTER_LOST })
    const fallback = "Printerga ulanib bo'lmadi — printer yoqilganini va boshqa qurilmaga ulanmaganini tekshiring"
    throw new BTPrinterError('CONNECT_FAILED', describeBTError(error, fallback))
  }
}

/** Whether the user's own printer can be written to: a connection to another one is none. */
export async function isConnected(): Promise<boolean> {
  const printer = getPrinterAdapter()
  if (!printer) return false
  try {
    const isOpen = await printer.isConnected()
    const device = getSavedDevice()
    const connected = isOpen && device !== null && isOpenTo(device)
    if (getPrinterStatus().state !== 'connecting') setPrinterState({ state: connected ? 'connected' : 'disconnected' })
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

/** Shorter than a sign-out waits: by then the connection may be the next user's. */
const LAST_JOBS_MS = 3000
const jobs = new Set<Promise<void>>()

/** Until the job is done the connection stays, or half a receipt would come out. */
export function holdConnection(job: Promise<void>): Promise<void> {
  const held = job.finally(() => jobs.delete(held))
  jobs.add(held)
  return held
}

export async function disconnectDevice(): Promise<void> {
  const printer = getPrinterAdapter()
  if (!printer) return
  await withTimeout(Promise.allSettled(jobs), LAST_JOBS_MS).catch(() => jobs.clear())
  openAddress = undefined
  await printer.disconnect().catch(() => {})
  setPrinterState({ state: 'disconnected' })
}
