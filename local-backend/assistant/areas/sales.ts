import { groupBy } from '#/core/groupBy'
import { sumMoney } from '#/core/money'
import { salesChannelSum } from '#/dashboards/directorOverview'
import { REGISTER_COLUMNS, type SaleValues } from '#/sales/saleFields'
import { type Branch, rowsOf } from '../pharmacy.ts'
import type { Rule } from '../rule.ts'
import { branchName, heading, SOM } from '../texts.ts'

type Sale = SaleValues & { branch_id: string; sana: string }

const COLUMNS = `${REGISTER_COLUMNS}, qora_kassa, uyga_pul`

/** Short: the figure stands below it. */
const MOST_NAMES = 2
const namesOf = (branches: readonly Branch[]) =>
  branches.length > MOST_NAMES ? `${branches.length} ta filial` : branches.map(({ nom }) => nom).join(', ')

/** The takings as on the director's home. */
export const sales: readonly Rule[] = [
  {
    name: 'Savdo',
    asks: 'savdo',
    when: ['savdo', 'tushdi'],
    may: 'kassa savdo pul tushdi filial barcha',
    isRanking: true,
    intent: 'sales',
    days: 'any',
    byBranch: true,
    async answer(pharmacy, { period, branch }) {
      const rows = await rowsOf<Sale>(pharmacy, 'sales', COLUMNS, { ...period, branch })
      if (rows.length === 0) return undefined
      const items = [...groupBy(rows, ({ branch_id }) => branch_id)]
        .map(([id, own]) => ({ label: branchName(pharmacy, id), value: sumMoney(own.map(salesChannelSum)) }))
        .sort((a, b) => b.value - a.value)

      // A branch enters its takings at the end of the day: until then the sum is not the day's.
      const { from, to } = period.days
      const isRunning = to >= pharmacy.today
      const lastDay = isRunning ? pharmacy.today : to
      const sold = new Set(rows.filter(({ sana }) => sana === lastDay).map(({ branch_id }) => branch_id))
      const isMissing = ({ id, isOpen }: Branch) => isOpen && !sold.has(id) && (!branch || branch.id === id)
      const missing = isRunning || from === to ? pharmacy.branches.filter(isMissing) : []
      return {
        type: 'sales',
        title: heading('savdo', period, branch),
        total: { label: 'Jami savdo', value: sumMoney(items.map(({ value }) => value)), currency: SOM },
        items,
        warnings: missing.length > 0 ? [`${namesOf(missing)} ${isRunning ? 'bugun' : period.name} savdo kiritmagan`] : [],
      }
    },
  },
]
