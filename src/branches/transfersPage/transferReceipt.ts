import { buildSettings } from '#/core/backend/buildSettings'
import { formatDateDmy, formatDateTime } from '#/core/days'
import { savePdf } from '#/core/files/saveFile'
import { escapeHtml } from '#/core/html'
import { fmtSom } from '#/core/numberFormat'
import { getPharmacyName } from '#/core/session/pharmacy'
import { drawElement, pictureToPdf } from '#/device/elementPdf'
import { isAndroidApp } from '#/device/platform'
import { printHybridReceipt } from '#/device/printHybridReceipt'
import { shareContent } from '#/device/share'
import { showDocument } from '#/device/showDocument'
import type { TransferNames } from './TransferCard'
import { statusOf, TRANSFER_STATUSES, type TransferPair, transferReceiptId } from './transferModel'

export const receiptIdOf = ({ transfer_group_id, key }: TransferPair) => transferReceiptId(transfer_group_id, key)

/** Opens this receipt, for whoever may see the transfer. */
export const transferLink = ({ transfer_group_id, key }: TransferPair) =>
  `${buildSettings.publicUrl}/transfers?g=${encodeURIComponent(transfer_group_id ?? key)}`

type ReceiptRow = { label: string; value: string }

/** What every form of the receipt says. */
export function transferReceiptRows(pair: TransferPair, { branches, staff }: TransferNames): ReceiptRow[] {
  const [day = '—', time = '—'] = formatDateTime(pair.created_at).split(' ')
  return [
    { label: 'Transfer ID', value: `#${receiptIdOf(pair)}` },
    { label: 'Sana', value: day },
    { label: 'Vaqt', value: time },
    { label: 'Qayerdan', value: branches.get(pair.from_branch_id) ?? '—' },
    { label: 'Qayerga', value: branches.get(pair.to_branch_id) ?? '—' },
    { label: 'Summa', value: fmtSom(pair.amount) },
    { label: 'Izoh', value: pair.note || '—' },
    { label: 'Yaratdi', value: staff.get(pair.created_by ?? '') ?? '—' },
    { label: 'Tasdiqladi', value: staff.get(pair.approved_by ?? '') ?? '—' },
    { label: 'Tasdiqlangan vaqt', value: formatDateTime(pair.approved_at) || '—' },
    { label: 'Holat', value: TRANSFER_STATUSES[statusOf(pair)].label },
  ]
}

/** False when the user cancelled or it could not be saved, which he has been told. */
export async function saveReceiptPdf(block: HTMLElement, pair: TransferPair): Promise<boolean> {
  const picture = await drawElement(block)
  return savePdf(await pictureToPdf(picture, { format: 'a5' }), `transfer-${receiptIdOf(pair)}.pdf`)
}

export async function printTransferReceipt(pair: TransferPair, rows: readonly ReceiptRow[]): Promise<void> {
  const id = receiptIdOf(pair)
  if (isAndroidApp()) {
    const details = rows.map(({ label, value }) => ({ label: `${label}:`, value }))
    await printHybridReceipt(
      { operationType: `Transfer #${id}`, amount: pair.amount, date: formatDateDmy(new Date()), details },
      { subtitle: 'Transfer kvitansiyasi', operationType: `TRANSFER #${id}` },
    )
    return
  }
  showDocument(renderTransferReceipt(pair, rows), { fileName: `transfer-${id}`, width: 420, height: 640, printAfter: 0 })
}

function renderTransferReceipt(pair: TransferPair, rows: readonly ReceiptRow[]): string {
  const id = escapeHtml(receiptIdOf(pair))
  return `<!doctype html>
<html lang="uz">
<head>
<meta charset="UTF-8">
<title>Transfer kvitansiya #${id}</title>
<style>
  body { margin: 0 auto; padding: 16px; max-width: 400px; background: #fff; color: #000; font: 13px/1.45 system-ui, sans-serif; overflow-wrap: anywhere }
  h1 { margin: 0; font-size: 16px; text-align: center }
  p { margin: 4px 0; text-align: center }
  table { width: 100%; margin-top: 12px; border-collapse: collapse }
  td { padding: 5px 0; border-bottom: 1px solid #ddd; vertical-align: top }
  td:first-child { width: 45%; color: #666 }
</style>
</head>
<body>
<h1>${escapeHtml(getPharmacyName().toUpperCase())}</h1>
<p>Transfer kvitansiyasi #${id}</p>
<p style="font-size: 22px; font-weight: bold">${escapeHtml(fmtSom(pair.amount))}</p>
<table>
${rows.map(({ label, value }) => `<tr><td>${escapeHtml(label)}</td><td>${escapeHtml(value)}</td></tr>`).join('\n')}
</table>
<p style="margin-top: 12px; color: #666; font-size: 10px">Tekshirish: ${escapeHtml(transferLink(pair))}</p>
</body>
</html>`
}

export function shareTransferReceipt(pair: TransferPair, rows: readonly ReceiptRow[]): Promise<boolean> {
  const lines = rows.map(({ label, value }) => `${label}: ${value}`)
  const text = [`${getPharmacyName().toUpperCase()} — Transfer kvitansiyasi`, ...lines, `Tekshirish: ${transferLink(pair)}`].join('\n')
  return shareContent({ title: `Transfer #${receiptIdOf(pair)}`, text })
}
