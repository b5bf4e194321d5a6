import { formatDateTime } from '#/core/days'
import { exportSimpleReport } from '#/core/files/workbook'
import { escapeHtml } from '#/core/html'
import { sumMoney } from '#/core/money'
import { formatUz } from '#/core/numberFormat'
import { getDirectorName, getPharmacyName } from '#/core/session/pharmacy'
import { showDocument } from '#/device/showDocument'

export type SupplierReturnExportRow = {
  /** "31.12.2026" */
  sana: string
  supplier_name: string
  branch_name: string
  employee_name: string
  comment: string
  amount: number
  created_at: string
}

const sumOf = (rows: readonly SupplierReturnExportRow[]) => sumMoney(rows.map(({ amount }) => amount))

/** Answers the name of the file; null when it was not saved, which the user has been told. */
export function exportSupplierReturnsExcel(
  rows: readonly SupplierReturnExportRow[],
  sheetName = 'Distribyutor-qaytarishlar',
): Promise<string | null> {
  const sum = sumOf(rows)
  const suppliers = new Set(rows.map(({ supplier_name }) => supplier_name))
  return exportSimpleReport(
    { title: 'DISTRIBYUTORGA QAYTARISHLAR HISOBOTI', sheetName },
    {
      kpis: [
        { label: 'Yozuvlar soni', value: rows.length, type: 'int', tone: 'info' },
        { label: 'Distribyutorlar', value: suppliers.size, type: 'int' },
        { label: 'Jami summa', value: sum, type: 'money', tone: 'good' },
        { label: "O'rtacha", value: rows.length && Math.round(sum / rows.length), type: 'money' },
      ],
      columns: [
        { header: 'Sana', width: 13 },
        { header: 'Distribyutor', width: 24 },
        { header: 'Filial', width: 18 },
        { header: 'Xodim', width: 20 },
        { header: "Summa (so'm)", type: 'money', width: 18 },
        { header: 'Kiritilgan vaqt', width: 18 },
        { header: 'Izoh', type: 'note' },
      ],
      rows: rows.map((row) => [
        row.sana,
        row.supplier_name,
        row.branch_name,
        row.employee_name,
        row.amount,
        formatDateTime(row.created_at),
        row.comment,
      ]),
      notes: ['Qaytarish savdo, xarajat yoki foydaga kirmaydi — faqat distribyutor balansini kamaytiradi.'],
    },
  )
}

// As wide on the screen as on the paper: the phone shows the whole sheet. Without a pixel beside the table the paper lacks its right line.
const STYLE = `
  body { box-sizing: border-box; width: 180mm; margin: 0 auto; padding: 5mm 0; background: #fff; color: #000; font: 10pt/1.4 sans-serif; overflow-wrap: break-word }
  h1 { margin: 0 0 2mm; font-size: 16pt; line-height: 1.25 }
  p { margin: 0 0 4mm }
  table { width: 100%; border-collapse: collapse }
  th, td { padding: 1.5mm 2mm; border: 1px solid #000; text-align: left; vertical-align: top }
  tr { break-inside: avoid }
  .amount { text-align: right }
  .amount, .day { white-space: nowrap }
  .total { break-before: avoid; font-weight: bold }
  .signature { width: 60mm; margin: 10mm 0 0 auto; text-align: center; break-inside: avoid }
  .signature span { display: block; height: 12mm; border-bottom: 1px solid #000 }
  @page { size: A4; margin: 15mm }
  @media print { body { width: auto; margin: 0; padding: 0 1px } }`

const cell = (text: string) => `<td>${escapeHtml(text)}</td>`

function toTableRow(row: SupplierReturnExportRow, position: number): string {
  const texts = [row.supplier_name, row.branch_name, row.employee_name, row.comment || '—']
  return `<tr><td>${position + 1}</td><td class="day">${escapeHtml(row.sana)}</td>${texts.map(cell).join('')}<td class="amount">${formatUz(row.amount)}</td></tr>`
}

export function buildSupplierReturnsHTML(rows: readonly SupplierReturnExportRow[]): string {
  const sum = `${formatUz(sumOf(rows))} so'm`
  return `<!doctype html>
<html lang="uz">
<head>
<meta charset="UTF-8">
<title>Distribyutorga qaytarishlar hisoboti</title>
<style>${STYLE}</style>
</head>
<body>
<h1>${escapeHtml(getPharmacyName().toUpperCase())} — Distribyutorga qaytarishlar hisoboti</h1>
<p>Yuklangan: ${formatDateTime(new Date())} · Yozuvlar: ${rows.length} · Jami: ${sum}</p>
<table>
<thead><tr><th>#</th><th>Sana</th><th>Distribyutor</th><th>Filial</th><th>Xodim</th><th>Izoh</th><th class="amount">Summa</th></tr></thead>
<tbody>
${rows.map(toTableRow).join('\n') || `<tr><td colspan="7">Ma'lumot yo'q</td></tr>`}
<tr class="total"><td colspan="6">JAMI</td><td class="amount">${sum}</td></tr>
</tbody>
</table>
<div class="signature">Direktor<span></span>${escapeHtml(getDirectorName())}<br>(imzo va muhr)</div>
</body>
</html>`
}

/** The phone's viewer makes a PDF of it, the print window of a browser does too. */
export function printSupplierReturns(rows: readonly SupplierReturnExportRow[]): void {
  showDocument(buildSupplierReturnsHTML(rows), { fileName: 'qaytarishlar', width: 1024, height: 768, printAfter: 400 })
}
