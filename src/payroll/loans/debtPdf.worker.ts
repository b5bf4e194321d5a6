import { jsPDF } from 'jspdf'
import { messageOf } from '#/core/backend/requests'
import { formatDateTime } from '#/core/days'
import { STARTED } from '#/core/files/workerStart'
import { formatUz } from '#/core/numberFormat'
import { DEBT_EVENT_NAMES, formatDebtDate } from './debtHistory'
import { type EmployeeDebtExportRow, type JournalLine, journalOf, sumExport } from './debtJournal'

export type DebtPdfOrder = { rows: readonly EmployeeDebtExportRow[]; period: string; pharmacy: string }
export type DebtPdfAnswer = { ok: true; file: Blob } | { ok: false; error: string }

const page = self as unknown as Worker

page.onmessage = async ({ data: order }: MessageEvent<DebtPdfOrder>) => {
  try {
    page.postMessage({ ok: true, file: await writePdf(order) } satisfies DebtPdfAnswer)
  } catch (error) {
    page.postMessage({ ok: false, error: messageOf(error) } satisfies DebtPdfAnswer)
  }
}
page.postMessage(STARTED)

const FONT = 'DejaVuSansCondensed'
const DARK = [28, 28, 30] as const
const GREY = 80
const COLUMNS = [
  ['Sana', 40],
  ['Xodim', 135],
  ['Filial', 245],
  ['Operatsiya', 325],
  ['Debit (+)', 420],
  ['Kredit (-)', 495],
  ['Qoldiq', 570],
  ['Izoh', 650],
] as const
const NAMES = { ...DEBT_EVENT_NAMES, initial: "Boshlang'ich" }

async function writePdf({ rows, period, pharmacy }: DebtPdfOrder): Promise<Blob> {
  const pdf = new jsPDF({ orientation: 'landscape', unit: 'pt', format: 'a4', compress: true })
  // The fonts that every reader of PDF files has know neither Cyrillic letters nor "ʻ".
  pdf.addFileToVFS(`${FONT}.ttf`, await readFont())
  pdf.addFont(`${FONT}.ttf`, FONT, 'normal')
  pdf.setFont(FONT)
  const [width, height] = [pdf.internal.pageSize.getWidth(), pdf.internal.pageSize.getHeight()]
  let y = 40

  function drawHeader() {
    pdf.setFillColor(...DARK)
    pdf.rect(36, y - 12, width - 72, 16, 'F')
    pdf.setFontSize(9).setTextColor(255)
    for (const [label, x] of COLUMNS) pdf.text(label, x, y)
    y += 10
  }
  function keepOnPage(room: number) {
    if (y <= height - room) return
    pdf.addPage()
    y = 40
    drawHeader()
  }

  const sums = sumExport(rows)
  pdf.setFontSize(16).setTextColor(212, 175, 55)
  pdf.text(`${pharmacy.toUpperCase()} — XODIMLAR QARZI HISOBOTI`, width / 2, y, { align: 'center' })
  y += 18
  pdf.setFontSize(9).setTextColor(GREY)
  pdf.text(`Davr: ${period}  |  Eksport: ${formatDateTime(new Date())}`, width / 2, y, { align: 'center' })
  y += 20
  const parts = [
    `Umumiy qarz: ${formatUz(sums.totalDebt)}`,
    `To'langan: ${formatUz(sums.paid)}`,
    `Hozirgi qarzdorlik: ${formatUz(sums.remaining)}`,
  ]
  pdf.setFontSize(10).setTextColor(0)
  pdf.text(parts.join('    '), 40, y)
  y += 18
  drawHeader()

  for (const row of rows) {
    keepOnPage(60)
    pdf.setFontSize(10).setTextColor(...DARK)
    pdf.text(`${row.employee} — ${row.branch} (${row.role})`, 40, y + 4)
    y += 14
    for (const line of journalOf(row)) {
      keepOnPage(40)
      drawLine(pdf, row, line, y)
      y += 12
    }
    y += 4
  }
  return pdf.output('blob')
}

function drawLine(pdf: jsPDF, { employee, branch }: EmployeeDebtExportRow, line: JournalLine, y: number) {
  const amount = (value: number) => (value === 0 ? '-' : formatUz(value))
  const write = (column: number, text: string) => pdf.text(text, COLUMNS[column]?.[1] ?? 0, y)
  pdf.setFontSize(8).setTextColor(60)
  write(0, formatDebtDate(line.date))
  write(1, employee.slice(0, 22))
  write(2, branch.slice(0, 16))
  write(3, NAMES[line.type])
  pdf.setTextColor(185, 28, 28)
  write(4, amount(line.debit))
  pdf.setTextColor(27, 122, 62)
  write(5, amount(line.credit))
  pdf.setTextColor(0)
  write(6, formatUz(line.balance))
  pdf.setTextColor(GREY)
  write(7, (line.note ?? '').replace(/\s+/g, ' ').slice(0, 28))
}

/** DejaVu Sans Condensed, cut down to Latin and Cyrillic letters. Its licence stands in the file. */
async function readFont(): Promise<string> {
  const file = await fetch(new URL('./DejaVuSansCondensed.ttf', import.meta.url), { signal: AbortSignal.timeout(60_000) })
  if (!file.ok) throw new Error(`network: the font was answered with ${file.status}`)
  const bytes = new Uint8Array(await file.arrayBuffer())
  let text = ''
  for (const byte of bytes) text += String.fromCharCode(byte)
  return btoa(text)
}
