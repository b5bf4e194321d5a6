import { buildSettings } from '#/core/backend/buildSettings'
import { backendClient } from '#/core/backend/client'
import { withTimeout } from '#/core/backend/requests'
import type { DayKey } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import { getCompanyStampUrl } from '#/core/session/companyStamp'
import { printHybridReceipt } from '#/device/printHybridReceipt'
import { buildReceiptHtml, downloadReceiptHtml, type ReceiptPayload } from '#/device/thermalPrinter'
import type { PaymentSource } from '#/sales/paymentPermissions'
import type { SupplierBalance, SupplierTxKind } from '../supplierDebt'
import { loadLazySignature, type SupplierTransaction } from './ledgerQuery'

export type SupplierReceiptData = {
  supplierName: string
  /** Of a new payment: whose money it was. */
  branchName: string
  amount: number
  date: DayKey
  comment: string
  signatureBase64: string | null
  totalDebt: number
  totalPaid: number
  totalReturned: number
  remainingBalance: number
  type: SupplierTxKind
  stampUrl?: string | null
  /** Of the stored copy. */
  receiptId?: string
}

const TITLES: Record<SupplierTxKind, string> = { tolov: "TO'LOV KVITANSIYASI", qarz: 'TOVAR KELISHI', qaytarish: 'TOVAR QAYTARISH' }

export function buildSupplierReceipt(data: SupplierReceiptData): ReceiptPayload {
  const { supplierName, branchName, amount, date, comment, signatureBase64, stampUrl, receiptId } = data
  return {
    operationType: TITLES[data.type],
    amount,
    date,
    comment: comment || undefined,
    details: [
      { label: 'Distribyutor:', value: supplierName },
      ...(branchName ? [{ label: 'Filial:', value: branchName }] : []),
      { label: 'Jami kelgan:', value: fmtSom(data.totalDebt) },
      { label: "Jami to'langan:", value: fmtSom(data.totalPaid) },
      ...(data.totalReturned > 0 ? [{ label: 'Jami qaytarilgan:', value: fmtSom(data.totalReturned) }] : []),
      { label: 'Qoldiq qarz:', value: fmtSom(data.remainingBalance) },
    ],
    signatureBase64,
    stampUrl,
    receiptId,
  }
}

/** What a receipt tells of the whole ledger, with a payment that is not in the balance yet. */
export function receiptTotals({ initialDebt, incoming, payments, returns, debt, isType1 }: SupplierBalance, newPayment = 0) {
  return {
    totalDebt: initialDebt + incoming,
    totalPaid: payments + newPayment,
    totalReturned: returns,
    remainingBalance: isType1 ? 0 : debt - newPayment,
  }
}

export function moneySourceName(source: PaymentSource, branchName: string): string {
  if (source === 'director') return "Direktor mablag'i"
  return source === 'click' ? `Click — ${branchName}` : `${branchName} kassasi`
}

/** With the code that leads to the public page where anybody can check it. What draws it may have to be loaded first, and not come. */
async function checkableReceipt(data: SupplierReceiptData): Promise<ReceiptPayload> {
  const receipt = buildSupplierReceipt(data)
  if (!data.receiptId) return receipt
  const address = `${buildSettings.publicUrl}/receipt/${data.receiptId}`
  const drawing = import('qrcode').then(({ toDataURL }) => toDataURL(address, { width: 200, margin: 1 }))
  const checkCode = await withTimeout(drawing).catch(() => undefined)
  return { ...receipt, checkCode }
}

export async function printSupplierReceipt(data: SupplierReceiptData): Promise<void> {
  const receipt = await checkableReceipt(data)
  await printHybridReceipt(receipt, { subtitle: 'Distribyutorlar', operationType: receipt.operationType })
}

export const downloadSupplierReceipt = async (data: SupplierReceiptData) => downloadReceiptHtml(await checkableReceipt(data))

type ReceiptOwner = { supplier_id: string; transaction_id: string; branch_id: string | null; created_by: string | null }

/** Keeps a copy that can be checked by its id. The payment stands already, so a failure only costs the receipt its id. */
export async function saveSupplierReceipt(data: SupplierReceiptData, owner: ReceiptOwner): Promise<string | undefined> {
  try {
    const row = {
      ...owner,
      receipt_html: buildReceiptHtml(buildSupplierReceipt(data)),
      receipt_type: data.type,
      amount: data.amount,
      remaining_balance: data.remainingBalance,
      signature_data: data.signatureBase64,
      stamp_url: data.stampUrl ?? null,
    }
    return (await withTimeout(backendClient.from('receipts').insert(row).select('id').single().throwOnError())).data.id
  } catch (error) {
    console.error('saveReceipt error', error)
    return undefined
  }
}

/** What a new print of an old row needs besides the ledger. What cannot be read is left out. */
export async function loadReceiptParts({ id, tasdiqlash_imzo }: Pick<SupplierTransaction, 'id' | 'tasdiqlash_imzo'>) {
  const [signatureBase64, stampUrl, receiptId] = await Promise.all([
    withTimeout(loadLazySignature(id, tasdiqlash_imzo)).catch(() => null),
    getCompanyStampUrl(),
    withTimeout(readReceiptId(id)).catch(() => undefined),
  ])
  return { signatureBase64, stampUrl, receiptId }
}

async function readReceiptId(transactionId: string): Promise<string | undefined> {
  const receipts = backendClient.from('receipts').select('id').eq('transaction_id', transactionId)
  const { data } = await receipts.order('created_at', { ascending: false }).limit(1)
  return data?.[0]?.id
}
