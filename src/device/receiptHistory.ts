import { deviceStore, readDeviceJson } from '#/core/deviceStore'
import type { ReceiptPayload } from './thermalPrinter'

const KEY = 'offline_receipts'
const LIMIT = 50

/** The last receipts of this device, the newest first. Their pictures would fill its store, where drafts are kept too. */
export function addOfflineReceipt({ signatureBase64: _, stampUrl: __, ...receipt }: ReceiptPayload): void {
  const earlier = readDeviceJson<unknown>(KEY)
  const receipts = [{ ...receipt, savedAt: new Date().toISOString() }, ...(Array.isArray(earlier) ? earlier : [])]
  deviceStore.set(KEY, JSON.stringify(receipts.slice(0, LIMIT)))
}

/** They name people and amounts that the next user must not find. */
export const forgetOfflineReceipts = async (): Promise<void> => deviceStore.remove(KEY)
