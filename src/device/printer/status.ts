import { backendClient } from '#/core/backend/client'
import { messageOf } from '#/core/backend/requests'
import { createListeners } from '#/core/listeners'
import { isOnline } from '#/core/offline/online'
import type { PrinterDevice } from '#/device/volmiraPlugin'
import {
  getDeviceId,
  getOwner,
  getPrinterMeta,
  getPrinterWidth,
  getSavedDevice,
  type PrinterMeta,
  setOwner,
  storeDevice,
  storeMeta,
  storeWidth,
} from './savedPrinter'

// What screens show of the printer, and what the director sees of it.

export type PrinterStatus = PrinterMeta & {
  state: 'disconnected' | 'connecting' | 'connected' | 'error'
  device: PrinterDevice | null
  error?: string
}

let status: PrinterStatus = { state: 'disconnected', device: null }
const listeners = createListeners<PrinterStatus>('bt-printer')

export const getPrinterStatus = (): PrinterStatus => status
export const subscribePrinterStatus = listeners.subscribe

function change(part: Partial<PrinterStatus>): void {
  const next = { ...status, ...part }
  const isSame = Object.keys(part).every((key) => next[key as keyof PrinterStatus] === status[key as keyof PrinterStatus])
  if (isSame) return // screens ask every few seconds
  status = next
  listeners.notify(status)
}

/** The director hears of it too, but not of each attempt. */
export function setPrinterState(part: Pick<PrinterStatus, 'state' | 'error'>): void {
  const isNews = part.state !== status.state && part.state !== 'connecting'
  change(part)
  if (isNews && status.device) reportPrinter()
}

export function setPrinterScope(userId?: string | null, branchId?: string | null): void {
  setOwner(userId, branchId)
  const device = getSavedDevice()
  const { lastCheckedAt, lastPrintedAt } = getPrinterMeta()
  // The last user's printer may still be connected.
  const state = device?.address === status.device?.address ? status.state : 'disconnected'
  change({ device, state, lastCheckedAt, lastPrintedAt })
}

export function setSavedDevice(device: PrinterDevice | null): void {
  storeDevice(device)
  change(device ? { device } : { device, state: 'disconnected' })
  reportPrinter()
}

export function savePrinterMeta(meta: PrinterMeta): void {
  storeMeta(meta)
  change(meta)
  reportPrinter()
}

export function setPrinterWidth(width: 58 | 80): void {
  storeWidth(width)
  listeners.notify(status) // screens show the width beside it
}

let reporting = Promise.resolve()

/** Lets the director see the printers of all branches. Each report waits for the one before: the last one has to hold. */
function reportPrinter(): void {
  reporting = reporting.then(sendReport)
}

async function sendReport(): Promise<void> {
  const { userId, branchId } = getOwner()
  if (userId === 'anon' || !isOnline()) return
  const device = getSavedDevice()
  const { lastCheckedAt = null, lastPrintedAt = null } = getPrinterMeta()
  const row = {
    user_id: userId,
    device_id: getDeviceId(),
    branch_id: branchId === 'none' ? null : branchId,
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
