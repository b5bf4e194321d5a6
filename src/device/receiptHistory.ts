import type { ReceiptPayload } from './thermalPrinter'

const KEY = 'offline_receipts'
const LIMIT = 50

/** The last receipts of this device, the newest first. Their pictures would fill its store, where drafts are kept too. */
export function addOfflineReceipt({ signatureBase64: _, stampUrl: __, ...receipt }: ReceiptPayload): void {
  try {
    localStorage.setItem(KEY, JSON.stringify([{ ...receipt, savedAt: new Date().toISOString() }, ...readReceipts()].slice(0, LIMIT)))
  } catch {
    // A receipt is printed all the same.
  }
}

function readReceipts(): unknown[] {
  try {
    const receipts = JSON.parse(localStorage.getItem(KEY) ?? '[]')
    return Array.isArray(receipts) ? receipts : []
  } catch {
    return []
  }
}

/** They name people and amounts that the next user must not find. */
export const forgetOfflineReceipts = async (): Promise<void> => localStorage.removeItem(KEY)
