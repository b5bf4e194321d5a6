import { toAmount } from '#/core/money'
import { totalOf } from '../answerParts.ts'
import type { Rule } from '../rule.ts'

/** What lies in the second cash of each branch now: a closed one may have left something. */
export const cash: readonly Rule[] = [
  {
    name: 'Kassadagi pul',
    asks: 'kassadagi pul',
    when: ['kassa pul', 'kassa qoldiq', 'kassa qoldi'],
    may: 'ikkinchi pul qoldiq qoldi filial barcha',
    isRanking: true,
    byBranch: true,
    async answer({ rows, branches }, { branch }) {
      const tills = await rows<{ branch_id: string; till: string }>('select branch_id, till from cash_ledger_balances')
      const items = (branch ? [branch] : branches)
        .map(({ id, nom, isOpen }) => ({ label: nom, value: toAmount(tills.find(({ branch_id }) => branch_id === id)?.till), isOpen }))
        .filter(({ value, isOpen }) => isOpen || value !== 0)
        .map(({ label, value }) => ({ label, value }))
        .sort((a, b) => b.value - a.value)
      if (items.length === 0) return undefined
      return {
        type: 'list',
        title: branch ? `Kassadagi pul: ${branch.nom}` : 'Kassadagi pul',
        total: totalOf('Ikkinchi kassada', items),
        items,
      }
    },
  },
]
