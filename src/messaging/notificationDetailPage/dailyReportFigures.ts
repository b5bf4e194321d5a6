/*
 * Turns the loosely typed record of a daily report into figures ready to be shown. The helpers at
 * the top reduce unknown values to text, lists and amounts; `dailyReportFigures` then derives
 * totals in order, since the outflow needs the suppliers' total and what is left needs the
 * outflow. Totals written by the server take precedence, and sums are made only where those are
 * absent. `dailyReportLink` builds the address of the same report from its branch and day.
 */
import { formatDateDmy } from '#/core/days'
import { isRecord } from '#/core/isRecord'
import { sumMoney, toAmount } from '#/core/money'
import { REGISTER_FIELDS } from '#/sales/saleFields'

type Entry = { label: string; amount: number; note?: string }

/** The report of a branch's day, ready to be shown. */
export type DailyReportFigures = {
  branchId: string
  branchName: string
  day: string
  turnover: number
  /** `share` in whole percent of the turnover. */
  incomes: { label: string; amount: number; share: number }[]
  /**
   * Expenses, suppliers and `offBook` together. Debts of clients and staff are not in it; they are
   * taken off separately in `left`.
   */
  outflow: number
  expenses: Entry[]
  expensesTotal: number
  suppliers: Entry[]
  suppliersTotal: number
  offBook: number
  /**
   * Listed for information: no total includes them.
   */
  otherSources: Entry[]
  secondCash: { label: string; amount: number }[]
  /**
   * Negative when more went out than the second cash and the surplus hold.
   */
  left: number
}

type Data = Record<string, unknown>

const textOf = (value: unknown): string => (typeof value === 'string' || typeof value === 'number' ? String(value) : '')
/**
 * What is not an array counts as an empty list, and elements that are not records are dropped, so
 * rows can be read without further checks.
 */
const listOf = (value: unknown): Data[] => (Array.isArray(value) ? value.filter(isRecord) : [])
const amountOf = ({ miqdor }: Data): number => toAmount(miqdor)

/** The server's record inside a notification. Its fields may be missing or hold anything; older notifications have none at all. */
export type DailyReportData = Data & { turlar: unknown }

/**
 * Only the presence of `turlar` is checked, not its value. `dailyReportFigures` copes with a value
 * that is no record by treating it as one without fields.
 */
export const isDailyReportData = (data: unknown): data is DailyReportData => isRecord(data) && 'turlar' in data

export function dailyReportFigures(data: DailyReportData): DailyReportFigures {
  const kinds = isRecord(data.turlar) ? data.turlar : {}
  const secondCash = toAmount(data.uyga_pul)
  const surplus = toAmount(data.ortiqcha_summa)
  const offBook = toAmount(data.qora_kassa)
  const toClients = toAmount(data.mijoz_qarzlari)
  const toStaff = toAmount(data.xodim_qarzlari)
  const supplierRows = listOf(data.pastavshik_tolovlari)

  // The order here is the order on the screen. The same lines make up the turnover of old rows, so
  // an added line also raises that sum.
  const lines = [
    ...REGISTER_FIELDS.map(({ column, reportLabel }) => ({ label: reportLabel, amount: toAmount(kinds[column]) })),
    { label: 'Ikkinchi kassa', amount: secondCash },
    { label: 'Ortiqcha summa', amount: surplus },
  ]
  // A total that the server has written holds. Rows from before its format had a version lack most of them.
  const given = (value: unknown, total: () => number) => (value == null ? total() : toAmount(value))
  // Decided by `v` and not by whether `jami_savdo` is there. Without `v`, registers of 1,000,000
  // and 200,000, second cash of 300,000 and a surplus of 100,000 give 1,600,000.
  const turnover = data.v == null ? sumMoney(lines.map(({ amount }) => amount)) : toAmount(data.jami_savdo)
  const expensesTotal = toAmount(data.jami_xarajat)
  const suppliersTotal = given(data.jami_pastavshik, () => sumMoney(supplierRows.map(amountOf)))
  const outflow = given(data.jami_chiqim, () => sumMoney([expensesTotal, suppliersTotal, offBook]))
  // What should be left by the known figures: 300,000 + 100,000 − 460,000 − 5,000 − 0 = −65,000.
  const knownLeft = sumMoney([secondCash, surplus, -outflow, -toClients, -toStaff])
  const left = given(data.uyga_topshirishga, () => knownLeft)
  // The server's −45,000 against a known −65,000 leaves 20,000 of other income. When `left` was
  // computed here the difference is 0, and the row is shown only for a positive one.
  const otherIncome = sumMoney([left, -knownLeft]) // repaid debts and the like

  // Shares are rounded one by one and need not add up to 100. The check for a positive turnover
  // keeps a division by zero out of them.
  return {
    branchId: textOf(data.branch_id),
    branchName: textOf(data.branch_name) || '—',
    day: textOf(data.sana),
    turnover,
    incomes: lines.map((line) => ({ ...line, share: turnover > 0 ? Math.round((line.amount / turnover) * 100) : 0 })),
    outflow,
    expenses: listOf(data.xarajatlar).map((row) => ({ label: textOf(row.sabab) || 'Izohsiz', amount: amountOf(row) })),
    expensesTotal,
    suppliers: supplierRows.map((row) => ({ label: textOf(row.nom), amount: amountOf(row), note: textOf(row.izoh) })),
    suppliersTotal,
    offBook,
    otherSources: listOf(data.boshqa_manba).map((row) => ({ label: textOf(row.nom), amount: amountOf(row) })),
    secondCash: [
      { label: 'Kiritilgan', amount: secondCash },
      { label: 'Ortiqcha summa', amount: surplus },
      ...(otherIncome > 0 ? [{ label: 'Boshqa kirimlar', amount: otherIncome }] : []),
      { label: 'Chiqimlar', amount: outflow },
      { label: 'Mijozlar qarzlari', amount: toClients },
      { label: 'Xodim qarzlari', amount: toStaff },
    ],
    left,
  }
}

/**
 * `URLSearchParams` escapes the values: a branch `b&1` becomes `b%261` and stays one parameter.
 */
export const dailyReportLink = ({ branchId, day }: Pick<DailyReportFigures, 'branchId' | 'day'>): string =>
  `/daily-report?${new URLSearchParams({ branch: branchId, date: day })}`

/** "10.03.2026"; what is no day stays as it is. */
export const formatReportDay = (day: string): string => (/^\d{4}-\d\d-\d\d$/.test(day) ? formatDateDmy(day) : day)
