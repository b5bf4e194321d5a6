import { reentrySessionIds } from '#/attendance/attendanceStatus'
import { minutesBySession, toHours } from '#/attendance/workHours'
import { ABSENCES, absenceIn, lateMinutes } from '#/attendance/workTerms'
import type { DateRange } from '#/core/days'
import { EVERY_BRANCH, type ReportKeyValue, type ReportSheet } from '#/core/files/workbook'
import { groupBy } from '#/core/groupBy'
import { sumMoney } from '#/core/money'
import { tashkentDate, tashkentTime } from '#/core/tashkent'
import { buildDailyReportRows } from '../dailyReportRows'
import { computeFinanceTotals, describeTurnover } from '../financeTotals'
import type { GeneralReportRows } from './generalReportRows'

type SupplierRow = GeneralReportRows['supplierRows'][number]

const sumOfKind = (rows: readonly SupplierRow[], kind: SupplierRow['tur']) =>
  sumMoney(rows.filter(({ tur }) => tur === kind).map(({ miqdor }) => miqdor))
const sumExpenses = ({ own }: GeneralReportRows) => sumMoney(own.expenses.map(({ miqdor }) => miqdor))

export function summarySheet(rows: GeneralReportRows, { from }: DateRange): ReportSheet {
  const totals = computeFinanceTotals(rows.own, rows.ustama)
  const { naxt, humo, uzkard, click, terminal, qoraKassa, uygaPul, daromad, realExpense, turnover, netProfit } = totals
  const group = (name: string, type: ReportKeyValue['type'], values: [label: string, value: number][]) =>
    values.map(([label, value]): ReportKeyValue => ({ group: name, label, value, type }))
  const distributors = 'Distribyutorlar (moliyadan alohida)'
  return {
    name: 'Xulosa',
    title: 'UMUMIY STATISTIKA',
    numbered: false,
    columns: [
      { header: "Ko'rsatkich", width: 34 },
      { header: 'Qiymat', width: 22, type: 'money' },
    ],
    rows: [],
    kpis: [
      { label: 'Daromad', value: daromad, tone: 'good' },
      { label: 'Xarajat', value: realExpense, tone: 'bad' },
      { label: 'Sof foyda', value: netProfit, tone: netProfit >= 0 ? 'good' : 'bad' },
      { label: 'Jami aylanma', value: turnover, tone: 'info' },
    ],
    keyValues: [
      ...group('Savdo', 'money', [
        ['Bank naqt puli', naxt],
        ['Humo', humo],
        ['UzCard', uzkard],
        ['Click', click],
        ['Terminal (POS)', terminal],
        ['Qora kassa', qoraKassa],
        ['Ikkinchi kassa', uygaPul],
      ]),
      ...group('Hisob-kitob', 'money', [
        ['Jami daromad', daromad],
        ['Jami xarajat', sumExpenses(rows)],
        ['Jami savdo (aylanma)', turnover],
        ['Sof foyda', netProfit],
      ]),
      ...group('Xodimlar', 'int', [
        ['Jami xodimlar', rows.staff.length],
        ['Davomat yozuvlari', rows.attendance.length],
      ]),
      ...group(distributors, 'int', [['Jami distribyutorlar', rows.suppliers.length]]),
      ...group(distributors, 'money', [
        ["Davrdagi to'lovlar", sumOfKind(rows.supplierRows, 'tolov')],
        ['Davrdagi qarzlar', sumOfKind(rows.supplierRows, 'qarz')],
      ]),
    ],
    notes: [
      'Distribyutor qarzlari moliyaviy foyda hisob-kitobiga kiritilmaydi.',
      "Xodimlar va distribyutorlar barcha filiallar bo'yicha hisoblangan.",
      `Jami savdo (aylanma): ${describeTurnover(from)}`,
      "«Jami xarajat» ga oylik, bonus va direktor to'lovlari ham kiradi. Sof foydadan faqat «Xarajat» ayriladi.",
    ],
  }
}

/** How the system has ended a session that nobody ended by hand. */
const ENDINGS = new Map([
  ['auto_checkout', ' [Auto]'],
  ['auto_closed_day_end', ' [Kun yakuni]'],
  ['shift_rollover', ' [Smena davomi]'],
])

/** Who never came in the period has one row, under its first day. */
export function attendanceSheet(
  { staff, attendance, branches }: GeneralReportRows,
  period: DateRange,
  branchId?: string,
  now = new Date(),
): ReportSheet {
  const names = new Map(branches.map(({ id, nom }) => [id, nom]))
  const visits = groupBy(attendance, (visit) => visit.user_id)
  const returns = reentrySessionIds(attendance)
  const minutes = minutesBySession(attendance)
  const counts = { present: 0, late: 0, absent: 0 }

  const rows = staff
    .filter((person) => !branchId || person.branch_id === branchId)
    .flatMap(({ user_id, ism, branch_id, terms }) => {
      const place = [ism, names.get(branch_id ?? '') ?? '—']
      const own = visits.get(user_id ?? '') ?? []
      if (own.length === 0) {
        const absence = absenceIn(period, terms, now)
        if (absence === 'absent') counts.absent++
        return [[...place, period.from, '—', '—', 0, ABSENCES[absence].label]]
      }
      return own.map(({ id, keldim_vaqt, ketdim_vaqt, status }) => {
        const late = returns.has(id) ? 0 : lateMinutes(keldim_vaqt, terms)
        counts[late > 0 ? 'late' : 'present']++
        return [
          ...place,
          tashkentDate(keldim_vaqt),
          tashkentTime(keldim_vaqt),
          ketdim_vaqt ? tashkentTime(ketdim_vaqt) : '—',
          toHours(minutes.get(id) ?? 0),
          (late > 0 ? `Kech (${late} daq)` : 'Kelgan') + (ENDINGS.get(status) ?? ''),
        ]
      })
    })

  return {
    name: 'Davomat',
    title: 'DAVOMAT HISOBOTI',
    columns: [
      { header: 'Xodim', width: 22 },
      { header: 'Filial', width: 18 },
      { header: 'Sana', width: 13 },
      { header: 'Kelgan vaqt', width: 13 },
      { header: 'Ketgan vaqt', width: 13 },
      { header: 'Ish soati', width: 12, type: 'moneyDec' },
      { header: 'Holat', width: 20, type: 'status' },
    ],
    rows,
    kpis: [
      { label: 'Kelgan', value: counts.present, type: 'int', tone: 'good' },
      { label: 'Kech qolgan', value: counts.late, type: 'int' },
      { label: 'Kelmagan', value: counts.absent, type: 'int', tone: 'bad' },
      { label: 'Xodimlar', value: staff.length, type: 'int', tone: 'info' },
    ],
    notes: ["Yuqoridagi «Xodimlar» soni barcha filiallar bo'yicha. «Kelmagan» — davrda bir marta ham kelmaganlar."],
  }
}

export function salesSheet({ own, ustama }: GeneralReportRows, { from }: DateRange): ReportSheet {
  const total = computeFinanceTotals(own, ustama)
  const days = buildDailyReportRows(own, ustama).filter(({ turnover, qoraKassa }) => turnover !== 0 || qoraKassa !== 0)
  const money = (header: string, width?: number) => ({ header, width, type: 'money' as const })
  return {
    name: 'Savdo',
    title: 'SAVDO HISOBOTI',
    columns: [
      { header: 'Sana', width: 13 },
      money('Bank naqt puli', 16),
      money('Humo'),
      money('UzCard'),
      money('Click'),
      money('Terminal'),
      money('Qora kassa'),
      money('Ikkinchi kassa'),
      money('Daromad'),
      money('Jami savdo'),
    ],
    rows: days.map((day) => [
      day.sana,
      day.naxt,
      day.humo,
      day.uzkard,
      day.click,
      day.terminal,
      day.qoraKassa,
      day.uygaPul,
      day.daromad,
      day.turnover,
    ]),
    kpis: [
      { label: 'Kunlar', value: days.length, type: 'int', tone: 'info' },
      { label: 'Daromad', value: total.daromad, tone: 'good' },
      { label: 'Terminal (POS)', value: total.terminal },
      { label: 'Qora kassa + Ikkinchi kassa', value: sumMoney([total.qoraKassa, total.uygaPul]) },
    ],
    notes: [`Jami savdo: ${describeTurnover(from)}`],
  }
}

export function expenseSheet(rows: GeneralReportRows): ReportSheet {
  const { expenses } = rows.own
  const sum = sumExpenses(rows)
  return {
    name: 'Xarajat',
    title: 'XARAJATLAR HISOBOTI',
    columns: [
      { header: 'Sana', width: 13 },
      { header: 'Turi', width: 22 },
      { header: 'Miqdor', width: 18, type: 'money' },
      { header: 'Sabab', type: 'note' },
    ],
    rows: expenses.map(({ sana, turi, miqdor, sabab }) => [sana, turi, miqdor, sabab]),
    kpis: [
      { label: 'Yozuvlar', value: expenses.length, type: 'int', tone: 'info' },
      { label: 'Jami xarajat', value: sum, tone: 'bad' },
      { label: 'Kategoriyalar', value: new Set(expenses.map(({ turi }) => turi || 'Boshqa')).size, type: 'int' },
      { label: "O'rtacha", value: expenses.length ? Math.round(sum / expenses.length) : 0 },
    ],
    notes: ['Tovar kirimi (supplier_expense) xarajat sifatida hisoblanmaydi.'],
  }
}

const KINDS: Record<SupplierRow['tur'], string> = { qarz: 'Qarz', tolov: "To'lov", qaytarish: 'Qaytarish' }

export function distributorSheet({ supplierRows, suppliers }: GeneralReportRows): ReportSheet {
  const names = new Map(suppliers.map(({ id, nom }) => [id, nom]))
  return {
    name: 'Distribyutor',
    title: 'DISTRIBYUTOR OPERATSIYALARI',
    branchName: EVERY_BRANCH,
    columns: [
      { header: 'Sana', width: 13 },
      { header: 'Distribyutor', width: 26 },
      { header: 'Turi', width: 14, type: 'status' },
      { header: 'Miqdor', width: 18, type: 'money' },
    ],
    // Goods, payments and returns have no sum.
    totals: false,
    rows: supplierRows.map(({ sana, supplier_id, tur, miqdor }) => [sana, names.get(supplier_id) ?? '—', KINDS[tur], miqdor]),
    kpis: [
      { label: 'Operatsiyalar', value: supplierRows.length, type: 'int', tone: 'info' },
      { label: "Jami to'lov", value: sumOfKind(supplierRows, 'tolov'), tone: 'good' },
      { label: 'Jami qarz', value: sumOfKind(supplierRows, 'qarz'), tone: 'bad' },
      { label: 'Distribyutorlar', value: suppliers.length, type: 'int' },
    ],
  }
}
