import { toAmount } from '#/core/money'
import { totalOf } from '../answerParts.ts'
import type { Rule } from '../rule.ts'

type Reserve = { branch_id: string; initial_amount: string; current_balance: string }

/** What lies in each open branch. Asked for the best branch, nobody means the one with the most goods. */
const reserves = {
  name: "Filiallar qoldig'i",
  asks: "filiallar qoldig'i",
  byBranch: true,
  async answer({ rows, branches }, { branch }) {
    const shown = branch ? [branch] : branches.filter(({ isOpen }) => isOpen)
    if (shown.length === 0) return undefined
    const reserves = await rows<Reserve>('select branch_id, initial_amount, current_balance from branch_assets')
    const items = shown
      .map(({ id, nom }) => {
        const own = reserves.find(({ branch_id }) => branch_id === id)
        const isSetUp = toAmount(own?.initial_amount) > 0
        return { label: nom, value: toAmount(own?.current_balance), note: isSetUp ? undefined : 'Sozlanmagan' }
      })
      .sort((a, b) => b.value - a.value)
    return {
      type: 'list',
      title: branch ? `Filial qoldig'i: ${branch.nom}` : "Filiallar qoldig'i",
      total: totalOf('Jami qoldiq', items),
      items,
    }
  },
} as const satisfies Partial<Rule>

export const branches: readonly Rule[] = [
  {
    name: 'Filiallar soni',
    asks: 'nechta filial',
    when: ['filial nechta', 'filial qancha'],
    may: 'barcha nechta',
    async answer({ branches }) {
      const open = branches.filter(({ isOpen }) => isOpen)
      if (open.length === 0) return undefined
      const total = { label: 'Ochiq filiallar', value: open.length, currency: 'ta' }
      return { type: 'count', title: 'Filiallar soni', total, summary: open.map(({ nom }) => nom).join(', ') }
    },
  },
  {
    ...reserves,
    when: ['filial'],
    may: 'barcha',
    intent: 'branches',
  },
  {
    ...reserves,
    when: ['qoldiq', 'zaxira', 'zaxira pul', 'tovar'],
    may: 'filial qoldiq qoldi zaxira tovar barcha',
    isRanking: true,
  },
]
