import { groupBy } from '#/core/groupBy'
import { sumMoney } from '#/core/money'
import { isListedExpense } from '#/finance/financeCategories'
import { rowsOf } from '../pharmacy.ts'
import type { Rule } from '../rule.ts'
import { heading, SOM } from '../texts.ts'

type Expense = { branch_id: string; miqdor: number; turi: string | null }

export const expenses: readonly Rule[] = [
  {
    name: 'Xarajat',
    asks: 'xarajat',
    when: 'xarajat|harajat|chiqim',
    may: 'qildi|qildik|qilindi|qilgan',
    intent: 'expenses',
    days: 'any',
    byBranch: true,
    async answer(pharmacy, { period, branch }) {
      const all = await rowsOf<Expense>(pharmacy, 'expenses', 'miqdor, turi', { ...period, branch })
      const listed = all.filter(({ turi }) => isListedExpense(turi))
      if (listed.length === 0) return undefined
      const items = [...groupBy(listed, ({ turi }) => turi || 'Boshqa')]
        .map(([label, own]) => ({ label, value: sumMoney(own.map(({ miqdor }) => miqdor)), note: `${own.length} ta yozuv` }))
        .sort((a, b) => b.value - a.value)
      return {
        type: 'expenses',
        title: heading('xarajat', period, branch),
        total: { label: 'Jami xarajat', value: sumMoney(items.map(({ value }) => value)), currency: SOM },
        items,
      }
    },
  },
]
