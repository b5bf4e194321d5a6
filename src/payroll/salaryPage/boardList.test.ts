import { expect, test } from 'vitest'
import type { BoardStatus, SalaryBoardRow } from '../salaryBoard'
import { type BoardFilter, listBoardRows } from './boardList'

const rowOf = (ism: string, status: BoardStatus, debt = 0, branch_nom: string | null = null) =>
  ({ emp: { ism, branch_nom }, status, debt }) as SalaryBoardRow

const rows = [
  rowOf('Vali', 'full', 0, 'Sergeli'),
  rowOf('Bobur', 'unpaid', 500),
  rowOf('Aziz', 'unpaid', 500, 'Chilonzor'),
  rowOf('Zafar', 'unpaid', 2000),
  rowOf('Guli', 'current'),
  rowOf('Dono', 'partial', 9000),
]

test.each<[BoardFilter, string, string]>([
  ['all', '', 'Zafar Aziz Bobur Dono Guli Vali'],
  ['unpaid', '', 'Zafar Aziz Bobur'],
  ['all', ' CHIL ', 'Aziz'],
  ['all', 'ZA', 'Zafar'],
  ['full', 'aziz', ''],
])('under %s, "%s" finds: %s', (filter, search, names) => {
  expect(listBoardRows(rows, filter, search).map(({ emp }) => emp.ism)).toEqual(names.split(' ').filter(Boolean))
})
