import { deviceStore, readDeviceJson } from '#/core/deviceStore'
import { keepId } from '#/core/lifecycle/clientDevice'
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
  const shared = deviceStore.get(SHARED_DEVICE_KEY)
  if (!userId || !shared || deviceStore.get(ownKey('device'))) return
  deviceStore.set(ownKey('device'), shared)
  deviceStore.remove(SHARED_DEVICE_KEY)
}

export const getSavedDevice = (): PrinterDevice | null => readDeviceJson<PrinterDevice>(ownKey('device'))

export function storeDevice(device: PrinterDevice | null): void {
  if (device) deviceStore.set(ownKey('device'), JSON.stringify(device))
  else deviceStore.remove(ownKey('device'))
}

export const getPrinterMeta = (): PrinterMeta => readDeviceJson<PrinterMeta>(ownKey('meta')) ?? {}
export const storeMeta = (meta: PrinterMeta) => deviceStore.set(ownKey('meta'), JSON.stringify({ ...getPrinterMeta(), ...meta }))

/** Of the paper, in millimetres. */
export const getPrinterWidth = (): 58 | 80 => (Number(deviceStore.get(WIDTH_KEY)) === 80 ? 80 : 58)
export const storeWidth = (width: 58 | 80) => deviceStore.set(WIDTH_KEY, String(width))
export const getCharsPerLine = (): number => (getPrinterWidth() === 80 ? 42 : 32)

export const getAutoConnect = (): boolean => deviceStore.get(AUTO_CONNECT_KEY) !== '0'
export const setAutoConnect = (on: boolean) => deviceStore.set(AUTO_CONNECT_KEY, on ? '1' : '0')

/** Tells the installations of one user apart. */
export const getDeviceId = (): string => keepId(DEVICE_ID_KEY)
