import { toAmount } from '#/core/money'
import { totalOf } from '../answerParts.ts'
import type { Rule } from '../rule.ts'

/** What lies in the second cash of each open branch now. */
export const cash: readonly Rule[] = [
  {
    name: 'Kassadagi pul',
    asks: 'kassadagi pul',
    when: ['kassa pul', 'kassa qoldiq', 'kassa qoldi'],
    may: 'ikkinchi pul qoldiq qoldi filial barcha',
    isRanking: true,
    byBranch: true,
    async answer({ rows, branches }, { branch }) {
      const shown = branch ? [branch] : branches.filter(({ isOpen }) => isOpen)
      if (shown.length === 0) return undefined
      const balances = await rows<{ branch_id: string; current_balance: string }>(
        'select branch_id, current_balance from cash_ledger_balances',
      )
      const items = shown
        .map(({ id, nom }) => ({ label: nom, value: toAmount(balances.find(({ branch_id }) => branch_id === id)?.current_balance) }))
        .sort((a, b) => b.value - a.value)
      return {
        type: 'list',
        title: branch ? `Kassadagi pul: ${branch.nom}` : 'Kassadagi pul',
        total: totalOf('Ikkinchi kassada', items),
        items,
      }
    },
  },
]
