import { backendClient } from '#/core/backend/client'
import { messageOf, withTimeout } from '#/core/backend/requests'
import { sumMoney, toAmount } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import { notify } from '#/core/ui/toast'
import { BT_SETTINGS_HINT, getSavedDevice, printRawLines } from '#/device/btPrinter'
import { isAndroidApp } from '#/device/platform'
import { PRINTER_LIMIT_MS } from '#/device/printHybridReceipt'
import { openReceiptPrintWindow } from '#/device/thermalPrinter'
import type { HistoryEntry } from './collectionQueries'
import { buildCollectionReceiptLines, type CollectionReceipt, renderCollectionReceiptHtml } from './collectionReceipt'
import { collectionTypeLabel } from './collectionRules'

/** On the saved Bluetooth printer, and where that is not possible as a page. */
export async function printCollectionReceipt(receipt: CollectionReceipt): Promise<void> {
  if (isAndroidApp() && getSavedDevice()) {
    try {
      await withTimeout(printRawLines(buildCollectionReceiptLines(receipt)), PRINTER_LIMIT_MS, 'printer')
      return
    } catch (error) {
      console.warn('[cash-collection-receipt] BT print failed, falling back to HTML:', messageOf(error))
      notify.info(`Bluetooth printer ulanmagan — HTML chek ochildi. ${BT_SETTINGS_HINT}`)
    }
  }
  openReceiptPrintWindow(renderCollectionReceiptHtml(receipt), `kvitansiya_${receipt.collectionNo || 'INK'}`)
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
