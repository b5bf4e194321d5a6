import { formatDateTime } from '#/core/days'
import { BYTE_ORDER_MARK, csvText } from '#/core/files/csv'
import { inBatches } from '#/core/files/inBatches'
import { saveFile, savePdf } from '#/core/files/saveFile'
import { workerAnswer } from '#/core/files/workerAnswer'
import { getPharmacyName } from '#/core/session/pharmacy'
import { DEBT_EVENT_NAMES, formatDebtDate } from './debtHistory'
import { debtJournal, type EmployeeDebtExportRow, sumExport } from './debtJournal'
import type { DebtPdfAnswer, DebtPdfOrder } from './debtPdf.worker'

const fileName = (ending: string) => `xodim_qarzlari_${new Date().toISOString().slice(0, 10)}.${ending}`

export async function exportEmployeeDebtsCSV(rows: readonly EmployeeDebtExportRow[], period: string): Promise<void> {
  await saveFile({ filename: fileName('csv'), data: await writeDebtsCsv(rows, period), mimeType: 'text/csv;charset=utf-8' })
}

export async function writeDebtsCsv(rows: readonly EmployeeDebtExportRow[], period: string): Promise<string> {
  const lines = [
    `${getPharmacyName().toUpperCase()} - XODIMLAR QARZI HISOBOTI`,
    `Davr:,${csvText(period)}`,
    `Eksport:,${csvText(formatDateTime(new Date()))}`,
    '',
    'Sana,Xodim,Filial,Lavozim,Operatsiya,Debit (+),Kredit (-),Qoldiq,Izoh',
  ]
  for await (const batch of inBatches(debtJournal(rows))) {
    for (const { row, line } of batch) {
      const texts = [formatDebtDate(line.date), row.employee, row.branch, row.role, DEBT_EVENT_NAMES[line.type]]
      lines.push([...texts.map(csvText), line.debit, line.credit, line.balance, line.note ? csvText(line.note) : ''].join(','))
    }
  }
  const sums = sumExport(rows)
  lines.push('', `Umumiy qarz:,${sums.totalDebt}`, `Jami to'langan:,${sums.paid}`, `Hozirgi qarzdorlik:,${sums.remaining}`)
  return BYTE_ORDER_MARK + lines.join('\n')
}

/** The file is made in a worker: a long one would hold up the page for seconds. */
export async function exportEmployeeDebtsPDF(rows: readonly EmployeeDebtExportRow[], period: string): Promise<void> {
  const worker = new Worker(new URL('./debtPdf.worker.ts', import.meta.url), { type: 'module' })
  try {
    const answered = workerAnswer<DebtPdfAnswer>(worker)
    worker.postMessage({ rows, period, pharmacy: getPharmacyName() } satisfies DebtPdfOrder)
    const answer = await answered
    if (!answer.ok) throw new Error(answer.error)
    await savePdf({ output: () => answer.file }, fileName('pdf'))
  } finally {
    worker.terminate()
  }
}
