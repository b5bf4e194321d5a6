import { searchFor } from '#/core/textSearch'
import type { BoardStatus, SalaryBoardRow } from '../salaryBoard'

export type BoardFilter = 'all' | Exclude<BoardStatus, 'current' | 'nobase'>

const RANKS: Record<BoardStatus, number> = { unpaid: 0, partial: 1, nobase: 2, current: 3, full: 4 }

/** The cards of the chosen state whose employee or branch fits the search: whom the business owes most comes first. */
export function listBoardRows(rows: readonly SalaryBoardRow[], filter: BoardFilter, search: string): SalaryBoardRow[] {
  const isFound = searchFor(search)
  return rows
    .filter(({ status }) => filter === 'all' || status === filter)
    .filter(({ emp }) => isFound(emp.ism, emp.branch_nom))
    .sort((a, b) => RANKS[a.status] - RANKS[b.status] || b.debt - a.debt || a.emp.ism.localeCompare(b.emp.ism))
}

export const countRows = (rows: readonly SalaryBoardRow[], filter: BoardFilter): number =>
  filter === 'all' ? rows.length : rows.filter(({ status }) => status === filter).length
