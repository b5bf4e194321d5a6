import { groupBy } from '#/core/groupBy'
import { sumMoney } from '#/core/money'
import { classifyExpense, isListedExpense } from '#/finance/financeCategories'
import { totalOf } from '../answerParts.ts'
import { rowsOf } from '../pharmacy.ts'
import type { Rule } from '../rule.ts'
import { branchName, heading } from '../texts.ts'

type Expense = { branch_id: string; miqdor: number; turi: string | null }

/** Wages are stored under several types. */
const isOfType = (turi: string | null, asked: string) =>
  turi === asked || (classifyExpense(asked) === 'salary' && classifyExpense(turi) === 'salary')

export const expenses: readonly Rule[] = [
  {
    name: 'Xarajat',
    asks: 'xarajat',
    when: ['xarajat'],
    may: 'pul ketdi toladi kiritdi tur nima qayer filial barcha',
    isRanking: true,
    intent: 'expenses',
    days: 'any',
    byBranch: true,
    async answer(pharmacy, { period, branch, isByBranch, expenseType }) {
      const all = await rowsOf<Expense>(pharmacy, 'expenses', 'miqdor, turi', { ...period, branch })
      const listed = all.filter(({ turi }) => isListedExpense(turi) && (!expenseType || isOfType(turi, expenseType)))
      if (listed.length === 0) return undefined
      const items = [
        ...groupBy(listed, ({ turi, branch_id }) => (isByBranch || expenseType ? branchName(pharmacy, branch_id) : turi || 'Boshqa')),
      ]
        .map(([label, own]) => ({ label, value: sumMoney(own.map(({ miqdor }) => miqdor)), note: `${own.length} ta yozuv` }))
        .sort((a, b) => b.value - a.value)
      return {
        type: 'expenses',
        title: heading(expenseType ? `xarajat (${expenseType})` : 'xarajat', period, branch),
        total: totalOf('Jami xarajat', items),
        items,
      }
    },
  },
]
