import { type DayKey, formatDateTime } from '#/core/days'
import { savePdf } from '#/core/files/saveFile'
import { escapeHtml } from '#/core/html'
import { toAmount } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import type { NamesById, ProfileLite } from '#/core/query/referenceData'
import { getPharmacyName } from '#/core/session/pharmacy'
import { isRole, ROLE_LABELS } from '#/core/session/roles'
import { drawElement, pictureToPdf } from '#/device/elementPdf'
import { showDocument } from '#/device/showDocument'
import type { SupplierTransaction } from '../ledger/ledgerQuery'

/** One delivery as it stands in the ledger. */
export type GoodsReceiptData = {
  id: string
  sana: DayKey
  invoiceNumber?: string
  supplierName: string
  branchName: string
  amount: number
  comment: string
  createdByName: string
  /** "Menejer"; empty when it is not known. */
  createdByRole: string
  createdAt: string
}

type Delivery = Pick<SupplierTransaction, 'id' | 'sana' | 'invoice_number' | 'miqdor' | 'sabab' | 'branch_id' | 'created_by' | 'created_at'>
type Known = {
  supplier?: { nom: string; branch_id: string | null }
  branchNames: NamesById
  staff: readonly Pick<ProfileLite, 'user_id' | 'ism' | 'role'>[]
}

export function toGoodsReceipt(row: Delivery, { supplier, branchNames, staff }: Known): GoodsReceiptData {
  const branchId = row.branch_id ?? supplier?.branch_id
  const author = staff.find(({ user_id }) => user_id && user_id === row.created_by)
  return {
    id: row.id,
    sana: row.sana,
    invoiceNumber: row.invoice_number || undefined,
    supplierName: supplier?.nom ?? '—',
    branchName: branchNames.get(branchId ?? '') ?? '—',
    amount: toAmount(row.miqdor),
    comment: row.sabab ?? '',
    createdByName: author?.ism ?? '—',
    createdByRole: isRole(author?.role) ? ROLE_LABELS[author.role] : '',
    createdAt: row.created_at,
  }
}

/** "INV-20260305-3F2A" */
export function goodsReceiptNumber(id: string, sana: DayKey): string {
  const day = sana.replaceAll('-', '').slice(0, 8) || '00000000'
  return `INV-${day}-${id.replaceAll('-', '').slice(0, 4).toUpperCase() || '0000'}`
}

const ACCENT = 'color: #8a6508;'
const MONO = "font-family: ui-monospace, 'Courier New', monospace; font-weight: 700;"
const SMALL = 'font-size: 11px; color: #5f6368;'

type Fact = { label: string; value: string; style?: string; fill?: string }

/** The document as one block, to be placed into any page. */
export function buildGoodsReceiptHtml(data: GoodsReceiptData): string {
  const number = escapeHtml(goodsReceiptNumber(data.id, data.sana))
  const role = data.createdByRole && ` <span style="${SMALL}">(${escapeHtml(data.createdByRole)})</span>`
  const facts: (Fact | '' | undefined)[] = [
    { label: 'Sana (transaction date)', value: escapeHtml(data.sana) },
    data.invoiceNumber && { label: 'Faktura raqami', value: escapeHtml(data.invoiceNumber), style: MONO + ACCENT, fill: '#fdf7d9' },
    { label: 'Distribyutor', value: escapeHtml(data.supplierName) },
    { label: 'Filial', value: escapeHtml(data.branchName) },
    { label: 'Summa', value: fmtSom(data.amount), style: `font-size: 18px; font-weight: 700; ${ACCENT}` },
    { label: 'Izoh', value: escapeHtml(data.comment || '—'), style: 'white-space: pre-line;' },
    { label: 'Kim kiritgan', value: escapeHtml(data.createdByName) + role },
    { label: 'Tizim vaqti', value: formatDateTime(data.createdAt), style: SMALL },
  ]
  const rows = facts.filter((fact) => typeof fact === 'object').map(toTableRow)
  return `<div style="box-sizing: border-box; width: 540px; padding: 24px; background: #fff; color: #1c1c1e; font: 14px/1.4 system-ui, sans-serif; overflow-wrap: anywhere">
  <div style="display: flex; justify-content: space-between; align-items: flex-end; gap: 16px; padding-bottom: 12px; border-bottom: 2px solid #8a6508">
    <div>
      <div style="font-size: 20px; font-weight: 700; ${ACCENT}">${escapeHtml(getPharmacyName().toUpperCase())}</div>
      <div style="${SMALL}">Tovar kelishi hujjati</div>
    </div>
    <div style="flex-shrink: 0; text-align: right">
      <div style="${SMALL}">Hujjat raqami</div>
      <div style="${MONO}">${number}</div>
    </div>
  </div>
  <div style="margin: 20px 0 16px; text-align: center">
    <div style="font-size: 16px; font-weight: 700; letter-spacing: 2px; text-transform: uppercase">Tovar Kelishi Hujjati</div>
    <div style="${SMALL}">(Goods Receipt Document)</div>
  </div>
  <table style="width: 100%; table-layout: fixed; border-collapse: collapse">${rows.join('')}</table>
  <div style="display: flex; justify-content: space-between; gap: 16px; margin-top: 20px; padding-top: 10px; border-top: 1px dashed #9aa0a6; ${SMALL}">
    <span>Hujjat tizim tomonidan avtomatik yaratildi</span>
    <span style="flex-shrink: 0">${number}</span>
  </div>
</div>`
}

function toTableRow({ label, value, style = '', fill }: Fact, position: number): string {
  const background = fill ?? (position % 2 ? '#fff' : '#f6f7f8')
  return `<tr style="background: ${background}">
    <td style="width: 40%; padding: 8px 10px; vertical-align: top; color: #5f6368">${label}</td>
    <td style="padding: 8px 10px; vertical-align: top; ${style}">${value}</td>
  </tr>`
}

const A5_MARGIN_MM = 6

/** False when the user cancelled or the file could not be saved, which he has been told. */
export async function downloadGoodsReceiptPdf(data: GoodsReceiptData): Promise<boolean> {
  const picture = await drawElement(buildGoodsReceiptHtml(data))
  const pdf = await pictureToPdf(picture, { format: 'a5', margin: A5_MARGIN_MM })
  return savePdf(pdf, `${goodsReceiptNumber(data.id, data.sana)}.pdf`)
}

/** False when the browser blocks the window. */
export function printGoodsReceipt(data: GoodsReceiptData): boolean {
  const number = goodsReceiptNumber(data.id, data.sana)
  const page = `<!doctype html>
<html lang="uz">
<head>
<meta charset="UTF-8">
<title>${escapeHtml(number)}</title>
<style>body { width: fit-content; margin: 0 auto; background: #fff; print-color-adjust: exact }</style>
</head>
<body>${buildGoodsReceiptHtml(data)}</body>
</html>`
  return showDocument(page, { fileName: number, width: 720, height: 900, printAfter: 0, closeAfter: 300 })
}
