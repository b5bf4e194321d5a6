import { sumMoney } from '#/core/money'
import type { DebtEvent } from './debtHistory'

/** One employee in the exports, with the part of his history that they tell. */
export type EmployeeDebtExportRow = {
  employee: string
  branch: string
  role: string
  totalDebt: number
  paid: number
  remaining: number
  events: readonly Pick<DebtEvent, 'date' | 'type' | 'amount' | 'note'>[]
}

export type JournalLine = EmployeeDebtExportRow['events'][number] & { debit: number; credit: number; balance: number }

/** The history of one employee, the oldest first, with what he owed after each line. */
export function journalOf({ events }: EmployeeDebtExportRow): JournalLine[] {
  let balance = 0
  return events
    .map((event) => ({ event, moment: Date.parse(event.date) }))
    .sort((a, b) => a.moment - b.moment)
    .map(({ event }) => {
      const [debit, credit] = event.type === 'payment' ? [0, event.amount] : [event.amount, 0]
      balance = sumMoney([balance, debit, -credit])
      return { ...event, debit, credit, balance }
    })
}

/** The lines of all employees, one after the other. */
export function* debtJournal(rows: readonly EmployeeDebtExportRow[]): Generator<{ row: EmployeeDebtExportRow; line: JournalLine }> {
  for (const row of rows) for (const line of journalOf(row)) yield { row, line }
}

export const sumExport = (rows: readonly EmployeeDebtExportRow[]) => ({
  totalDebt: sumMoney(rows.map((row) => row.totalDebt)),
  paid: sumMoney(rows.map((row) => row.paid)),
  remaining: sumMoney(rows.map((row) => row.remaining)),
})
