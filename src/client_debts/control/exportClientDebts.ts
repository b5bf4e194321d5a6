import { formatDateDmy, formatDateTime } from '#/core/days'
import { commonBranch, createReport } from '#/core/files/workbook'
import { sumMoney } from '#/core/money'
import { CLIENT_DEBT_STATUS_LABELS, type ClientDebtStatus } from '../clientDebts'

export type DebtExportRow = {
  client_name: string
  phone: string | null
  branch_name: string
  employee_name: string
  created_by_name: string
  debt_date: string
  due_date: string | null
  amount: number
  paid_amount: number
  remaining_amount: number
  status: ClientDebtStatus
  notes: string | null
  last_payment_at: string | null
}

export type PaymentExportRow = {
  client_name: string
  amount: number
  payment_method: string
  received_by: string
  responsible_employee: string
  branch_name: string
  created_at: string
  note: string | null
}

type ClientDebtsExport = {
  debts: readonly DebtExportRow[]
  payments: readonly PaymentExportRow[]
  /** What a reader must know of the payments. */
  paymentNote?: string
  fileBase?: string
}

const COUNTED = 'Qarzdorlar soni: har bir qarz alohida sanaladi'

const ROWS_AT_ONCE = 1000

/** The page stays free while a long list is made. */
async function mapInParts<Item, Row>(items: readonly Item[], make: (item: Item) => Row): Promise<Row[]> {
  const rows: Row[] = []
  while (rows.length < items.length) {
    rows.push(...items.slice(rows.length, rows.length + ROWS_AT_ONCE).map(make))
    await new Promise((resolve) => setTimeout(resolve))
  }
  return rows
}

/** The credit book as a workbook: debts, repayments and a summary. Answers the file's name, null when the user cancelled. */
export async function exportClientDebtsExcel({
  debts,
  payments,
  paymentNote,
  fileBase = 'Qarz-daftari',
}: ClientDebtsExport): Promise<string | null> {
  const given = sumMoney(debts.map((debt) => debt.amount))
  const collected = sumMoney(debts.map((debt) => debt.paid_amount))
  const remaining = sumMoney(debts.map((debt) => debt.remaining_amount))
  const overdue = debts.filter((debt) => debt.status === 'overdue')

  const report = createReport({ title: 'QARZ DAFTARI HISOBOTI', period: formatDateDmy(new Date()) })
  report.addSheet({
    name: 'Qarzlar',
    title: 'MIJOZLAR QARZLARI',
    kpis: [
      { label: 'Qarzdorlar', value: debts.length, type: 'int', tone: 'info' },
      { label: 'Berilgan', value: given },
      { label: "Yig'ilgan", value: collected, tone: 'good' },
      { label: 'Qoldiq', value: remaining, tone: 'bad' },
    ],
    columns: [
      { header: 'Mijoz', width: 22 },
      { header: 'Telefon', width: 16 },
      { header: 'Filial', width: 18 },
      { header: "Mas'ul xodim", width: 20 },
      { header: 'Qarz bergan', width: 20 },
      { header: 'Qarz sanasi', width: 13 },
      { header: 'Muddat', width: 13 },
      { header: "Boshlang'ich qarz", width: 17, type: 'money' },
      { header: "To'langan", width: 15, type: 'money' },
      { header: 'Qoldiq', width: 15, type: 'money' },
      { header: 'Holat', width: 16, type: 'status' },
      { header: "Oxirgi to'lov", width: 14 },
      { header: 'Izoh', type: 'note' },
    ],
    rows: await mapInParts(debts, (debt) => [
      debt.client_name,
      debt.phone,
      debt.branch_name,
      debt.employee_name,
      debt.created_by_name || debt.employee_name,
      debt.debt_date,
      debt.due_date,
      debt.amount,
      debt.paid_amount,
      debt.remaining_amount,
      CLIENT_DEBT_STATUS_LABELS[debt.status]?.label ?? debt.status,
      formatDateDmy(debt.last_payment_at),
      debt.notes,
    ]),
    notes: [COUNTED],
  })

  if (payments.length > 0) {
    report.addSheet({
      name: "To'lovlar",
      title: "QARZ TO'LOVLARI",
      kpis: [
        { label: "To'lovlar soni", value: payments.length, type: 'int', tone: 'info' },
        { label: "Jami yig'ilgan", value: sumMoney(payments.map((payment) => payment.amount)), tone: 'good' },
      ],
      columns: [
        { header: 'Mijoz', width: 22 },
        { header: 'Sana', width: 13 },
        { header: 'Vaqt', width: 9 },
        { header: 'Summa', width: 16, type: 'money' },
        { header: 'Qabul qildi', width: 20 },
        { header: "Mas'ul xodim", width: 20 },
        { header: 'Filial', width: 18 },
        { header: 'Usul', width: 12 },
        { header: 'Izoh', type: 'note' },
      ],
      rows: await mapInParts(payments, (payment) => {
        const [day, time] = formatDateTime(payment.created_at).split(' ')
        const people = [payment.received_by, payment.responsible_employee, payment.branch_name]
        return [payment.client_name, day, time, payment.amount, ...people, payment.payment_method || 'naxt', payment.note]
      }),
      notes: paymentNote ? [paymentNote] : undefined,
    })
  }

  const [figures, risk] = ["Ko'rsatkichlar", 'Risk']
  report.addSheet({
    name: 'Xulosa',
    title: 'UMUMIY XULOSA',
    branchName: commonBranch(debts.map((debt) => debt.branch_name)),
    numbered: false,
    columns: [],
    rows: [],
    keyValues: [
      { group: figures, label: 'Jami qarzdorlar', value: debts.length, type: 'int' },
      { group: figures, label: 'Umumiy berilgan', value: given },
      { group: figures, label: "Umumiy yig'ilgan", value: collected },
      { group: figures, label: 'Umumiy qoldiq', value: remaining },
      { group: figures, label: "Yig'ish foizi", value: given > 0 ? collected / given : 0, type: 'percent' },
      { group: risk, label: "Muddati o'tgan qarzlar", value: overdue.length, type: 'int' },
      { group: risk, label: "Muddati o'tgan summa", value: sumMoney(overdue.map((debt) => debt.remaining_amount)) },
    ],
    notes: [COUNTED],
  })
  return report.save(fileBase)
}
