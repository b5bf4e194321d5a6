import { backendClient } from '#/core/backend/client'
import { withTimeout } from '#/core/backend/requests'
import { sumMoney, toAmount } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import { printRawLines } from '#/device/btPrinter'
import { printOrOpen } from '#/device/printHybridReceipt'
import { openReceiptPrintWindow } from '#/device/thermalPrinter'
import type { HistoryEntry } from './collectionQueries'
import { buildCollectionReceiptLines, type CollectionReceipt, renderCollectionReceiptHtml } from './collectionReceipt'
import { collectionTypeLabel } from './collectionRules'

/** On the saved Bluetooth printer, and where that is not possible as a page. */
export function printCollectionReceipt(receipt: CollectionReceipt): Promise<void> {
  const print = () => printRawLines(buildCollectionReceiptLines(receipt))
  const open = () => openReceiptPrintWindow(renderCollectionReceiptHtml(receipt), `kvitansiya_${receipt.collectionNo || 'INK'}`)
  return printOrOpen(print, open, 'cash-collection-receipt')
}

/** A marked copy of a hand-over from the history. */
export async function reprintCollectionReceipt(entry: HistoryEntry, branchName: string): Promise<void> {
  const [{ data: days }, { data: signed }] = await withTimeout(
    Promise.all([
      backendClient.from('cash_collection_days').select('sana, amount, signed').eq('collection_id', entry.id).order('sana').throwOnError(),
      backendClient.from('cash_collections').select('signature').eq('id', entry.id).single().throwOnError(),
    ]),
  )
  const signedFor = sumMoney(days.map((day) => day.signed))
  const correction = signedFor !== entry.amount && `Yozuv tuzatilgan, imzolangan summa ${fmtSom(signedFor)}`
  await printCollectionReceipt({
    collectionNo: entry.collection_no,
    branchName,
    paymentTypeLabel: collectionTypeLabel(entry.payment_type),
    periodStart: entry.period_start,
    periodEnd: entry.period_end,
    amount: toAmount(entry.amount),
    submitterName: entry.submitter_name || '—',
    submitterPosition: entry.submitter_position || '—',
    createdAt: entry.created_at,
    note: [entry.note, correction].filter(Boolean).join('. '),
    signature: entry.is_legacy_close ? null : signed.signature,
    copy: true,
    legacyClose: entry.is_legacy_close,
    days: days.map(({ sana, amount }) => ({ sana, summa: toAmount(amount) })),
  })
}
