import { groupBy } from '#/core/groupBy'
import { sumMoney } from '#/core/money'
import { classifyExpense, isListedExpense } from '#/finance/financeCategories'
import { sumByDay, totalOf } from '../answerParts.ts'
import { rowsOf } from '../pharmacy.ts'
import type { Rule } from '../rule.ts'
import { branchName, heading } from '../texts.ts'
import { isFormOf, wordsOf } from '../words.ts'

type Expense = { branch_id: string; sana: string; miqdor: number; turi: string | null; sabab: string | null }

/** Wages are stored under several types. */
const isOfType = (turi: string | null, asked: string) =>
  turi === asked || (classifyExpense(asked) === 'salary' && classifyExpense(turi) === 'salary')

/** "Svet" stands in the notes as "Elektr energiyasi", too. */
const SAME_PURPOSE = [
  ['svet', 'elektr', 'tok'],
  ['remont', 'tamir'],
]

/** "suvga" and "suvi" are forms of one word. */
function isSameWord(asked: string, noted: string): boolean {
  const different = [...asked].findIndex((letter, index) => letter !== noted[index])
  const stem = different < 0 ? asked : asked.slice(0, different)
  return stem.length >= 3 && isFormOf(asked, stem) && isFormOf(noted, stem)
}

export function isSpentOn(note: string | null, purpose: readonly string[]): boolean {
  const noted = wordsOf(note ?? '')
  return purpose.every((word) => {
    const names = SAME_PURPOSE.find((same) => same.some((name) => isFormOf(word, name))) ?? [word]
    return names.some((name) => noted.some((own) => isSameWord(name, own)))
  })
}

export const expenses: readonly Rule[] = [
  {
    name: 'Xarajat',
    asks: 'xarajat',
    when: ['xarajat'],
    may: 'pul ketdi toladi kiritdi tur nima qayer filial barcha',
    isRanking: true,
    byDay: true,
    intent: 'expenses',
    days: 'any',
    byBranch: true,
    async answer(pharmacy, { period, branch, isByBranch, isByDay, expenseType, purpose }) {
      const all = await rowsOf<Expense>(pharmacy, 'expenses', 'miqdor::float8, turi, sabab', { ...period, branch })
      const listed = all.filter(
        ({ turi, sabab }) =>
          isListedExpense(turi) && (!expenseType || isOfType(turi, expenseType)) && (!purpose || isSpentOn(sabab, purpose)),
      )
      if (listed.length === 0) return undefined
      const part = expenseType ?? purpose?.join(' ')
      const byType = () =>
        [...groupBy(listed, ({ turi, branch_id }) => (isByBranch || part ? branchName(pharmacy, branch_id) : turi || 'Boshqa'))]
          .map(([label, own]) => ({ label, value: sumMoney(own.map(({ miqdor }) => miqdor)), note: `${own.length} ta yozuv` }))
          .sort((a, b) => b.value - a.value)
      const byDay = () =>
        sumByDay(
          pharmacy,
          listed.map(({ sana, miqdor }) => ({ sana, value: miqdor })),
        )
      const items = isByDay ? byDay() : byType()
      return {
        type: 'expenses',
        title: heading(part ? `xarajat (${part})` : 'xarajat', period, branch),
        total: totalOf('Jami xarajat', items),
        items,
      }
    },
  },
]
