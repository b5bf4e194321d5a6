import { type DateRange, formatDateDmy, formatDateTime } from '#/core/days'
import { createReport } from '#/core/files/workbook'
import { groupBranchPairs, pairBalance } from './pairLedger'
import type { TransferNames } from './TransferCard'
import type { PeriodChoice, TransferFigures } from './transferLists'
import { statusOf, TRANSFER_STATUSES, type TransferPair } from './transferModel'

type TransfersExport = {
  /** As the page lists them, the newest first. */
  transfers: readonly TransferPair[]
  figures: TransferFigures
  period: PeriodChoice
  days: DateRange
  names: TransferNames
  exportedBy: string | undefined
  /** That of a manager, who sees no others. */
  branchName: string | undefined
}

const PERIOD_TEXTS = { day: 'Bugun', week: 'Oxirgi 7 kun', month: 'Joriy oy', year: 'Joriy yil' } as const

/** Own dates may lack an end: `days` are those that were read. */
const periodText = ({ period }: PeriodChoice, { from, to }: DateRange) =>
  period === 'custom' ? `${formatDateDmy(from)} — ${formatDateDmy(to)}` : PERIOD_TEXTS[period]

/** Answers the file's name; null when the user cancelled or it could not be saved, which he has been told. */
export function exportTransfersExcel({
  transfers,
  figures,
  period,
  days,
  names,
  exportedBy,
  branchName,
}: TransfersExport): Promise<string | null> {
  const branch = (id: string) => names.branches.get(id) ?? '—'
  const report = createReport({ title: 'FILIALLARARO TRANSFER HISOBOTI', period: periodText(period, days), exportedBy, branchName })
  report.addSheet({
    name: 'Transferlar',
    kpis: [
      { label: 'Jami transfer', value: transfers.length, type: 'int', tone: 'info' },
      { label: 'Qabul qilingan', value: figures.received, tone: 'good' },
      { label: 'Yuborilgan', value: figures.sent },
      { label: 'Kutilmoqda', value: figures.pending, tone: 'bad' },
    ],
    columns: [
      { header: 'Sana', width: 13 },
      { header: 'Vaqt', width: 9 },
      { header: 'Qaysi filialdan', width: 22 },
      { header: 'Qaysi filialga', width: 22 },
      { header: "Summa (so'm)", width: 18, type: 'money' },
      { header: 'Holat', width: 15, type: 'status' },
      { header: 'Izoh', type: 'note' },
      { header: 'Kim amalga oshirdi', width: 22 },
    ],
    rows: transfers.map((transfer) => {
      const [day, time] = formatDateTime(transfer.created_at).split(' ')
      const sides = [branch(transfer.from_branch_id), branch(transfer.to_branch_id)]
      const status = TRANSFER_STATUSES[statusOf(transfer)].label
      return [day, time, ...sides, Math.round(transfer.amount), status, transfer.note, names.staff.get(transfer.created_by ?? '') ?? '—']
    }),
    totals: false, // it would add up what was refused and given back, too
    notes: ["Faqat tasdiqlangan transferlar filial qoldig‘iga kiradi. Kutilayotganlar yo'lda hisoblanadi."],
  })

  const pairs = groupBranchPairs(transfers)
  if (pairs.length > 0) {
    report.addSheet({
      name: 'Oldi-berdi',
      title: 'FILIALLAR OLDI-BERDISI',
      columns: [
        { header: 'Filial A', width: 22 },
        { header: 'Filial B', width: 22 },
        { header: "A → B (so'm)", width: 18, type: 'money' },
        { header: "B → A (so'm)", width: 18, type: 'money' },
        { header: "Sof qoldiq (so'm)", width: 18, type: 'money' },
        { header: 'Kim qarzdor', width: 22, total: false },
        { header: "Yo'lda (so'm)", width: 16, type: 'money' },
      ],
      rows: pairs.map((pair) => {
        const { net, debtor } = pairBalance(pair)
        const amounts = [pair.aToB, pair.bToA, net].map(Math.round)
        return [branch(pair.a), branch(pair.b), ...amounts, debtor ? branch(debtor) : 'Teng', Math.round(pair.pending)]
      }),
    })
  }
  return report.save('Transferlar')
}
