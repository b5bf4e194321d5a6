import { logFailure } from '#/core/backend/requests'
import { uuid } from '#/core/uuid'
import type { PrinterDevice } from '#/device/volmiraPlugin'

// What the device remembers of its printers.

export type PrinterMeta = { lastCheckedAt?: string; lastPrintedAt?: string }

const WIDTH_KEY = 'bt_printer:width'
const AUTO_CONNECT_KEY = 'bt_printer:auto'
const DEVICE_ID_KEY = 'bt_printer:device_id'
/** Earlier versions kept one printer for everybody. */
const SHARED_DEVICE_KEY = 'bt_printer:device'

/** Each user has a printer of his own in each branch. */
let owner = { userId: 'anon', branchId: 'none' }
const ownKey = (name: 'device' | 'meta') => `bt_printer:${owner.userId}:${owner.branchId}:${name}`

export const getOwner = () => owner

export function setOwner(userId?: string | null, branchId?: string | null): void {
  owner = { userId: userId || 'anon', branchId: branchId || 'none' }
  const shared = localStorage.getItem(SHARED_DEVICE_KEY)
  if (!userId || !shared || localStorage.getItem(ownKey('device'))) return
  store(ownKey('device'), shared)
  localStorage.removeItem(SHARED_DEVICE_KEY)
}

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

export const getSavedDevice = (): PrinterDevice | null => read<PrinterDevice>(ownKey('device'))

export function storeDevice(device: PrinterDevice | null): void {
  if (device) store(ownKey('device'), JSON.stringify(device))
  else localStorage.removeItem(ownKey('device'))
}

export const getPrinterMeta = (): PrinterMeta => read<PrinterMeta>(ownKey('meta')) ?? {}
export const storeMeta = (meta: PrinterMeta): void => store(ownKey('meta'), JSON.stringify({ ...getPrinterMeta(), ...meta }))

/** Of the paper, in millimetres. */
export const getPrinterWidth = (): 58 | 80 => (Number(localStorage.getItem(WIDTH_KEY)) === 80 ? 80 : 58)
export const storeWidth = (width: 58 | 80): void => store(WIDTH_KEY, String(width))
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
