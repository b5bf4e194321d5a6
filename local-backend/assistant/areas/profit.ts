import { formatUz } from '#/core/numberFormat'
import { compareBranches, computeDirectorTotals, type DirectorPeriod } from '#/dashboards/directorAnalysis'
import { isListedExpense } from '#/finance/financeCategories'
import { NOT_IN_PROFIT } from '#/finance/financeTotals'
import { REGISTER_COLUMNS } from '#/sales/saleFields'
import { DEFAULT_USTAMA, isUstama } from '#/sales/ustama'
import { type Pharmacy, rowsOf, type Scope } from '../pharmacy.ts'
import type { Rule } from '../rule.ts'
import { heading, SOM } from '../texts.ts'
import { warnOfMissing } from './sales.ts'

type Of<Name extends keyof DirectorPeriod> = DirectorPeriod[Name][number]
type Period = DirectorPeriod & { sales: readonly (Of<'sales'> & { branch_id: string; sana: string })[] }

async function readPeriod(pharmacy: Pharmacy, scope: Scope): Promise<Period> {
  const sales = await rowsOf<Period['sales'][number]>(pharmacy, 'sales', `${REGISTER_COLUMNS}, qora_kassa, uyga_pul, ortiqcha_summa`, scope)
  const expenses = await rowsOf<Of<'expenses'>>(pharmacy, 'expenses', 'miqdor, turi, source, sabab', scope)
  return {
    sales,
    returns: await rowsOf(pharmacy, 'customer_returns', 'summa', scope),
    expenses: expenses.filter(({ turi }) => isListedExpense(turi)),
    supplierRows: await rowsOf(pharmacy, 'supplier_transactions', 'miqdor, tur, payment_source', scope),
    payouts: await rowsOf(pharmacy, 'motivation_payouts', 'amount', scope),
    srogSales: await rowsOf(pharmacy, 'srog_sales', 'amount', scope),
    // Neither counts for the profit.
    attendance: [],
    loans: [],
  }
}

async function readUstama({ rows }: Pharmacy, { days, branch }: Scope): Promise<number> {
  const [found] = await rows<{ ustama: string }>('select avg_ustama($1, $2, $3) as ustama', [days.from, days.to, branch?.id ?? null])
  const ustama = Number(found?.ustama)
  return isUstama(ustama) ? ustama : DEFAULT_USTAMA
}

/** "Sof foyda" of the director's detailed analysis. */
export const profit: readonly Rule[] = [
  {
    name: 'Sof foyda',
    asks: 'foyda',
    when: ['foyda'],
    may: 'sof pul tushdi qoldi filial barcha',
    isRanking: true,
    days: 'any',
    byBranch: true,
    async answer(pharmacy, { period, branch }) {
      const scope = { days: period.days, branch }
      const data = await readPeriod(pharmacy, scope)
      if (data.sales.length === 0 && data.expenses.length === 0) return undefined
      const ustama = await readUstama(pharmacy, scope)
      const totals = computeDirectorTotals(data, undefined, undefined, ustama)
      const inPeriod = new Set([...data.sales, ...data.expenses].map(({ branch_id }) => branch_id))
      const branches = branch ? [branch] : pharmacy.branches.filter(({ id, isOpen }) => isOpen || inPeriod.has(id))
      const markups = new Map<string, number>()
      for (const one of branches) markups.set(one.id, await readUstama(pharmacy, { ...scope, branch: one }))
      const items = compareBranches(branches, data, [], markups)
        .map(({ branchName, profit, expense }) => ({
          label: branchName,
          value: profit,
          note: `Xarajat: ${formatUz(Math.round(expense))} ${SOM}`,
        }))
        .sort((a, b) => b.value - a.value)
      return {
        type: 'profit',
        title: heading('sof foyda', period, branch),
        total: { label: 'Sof foyda', value: totals.sofFoyda, currency: SOM },
        items,
        warnings: await warnOfMissing(pharmacy, data.sales, { period, branch }),
        summary: [
          `Aylanma ${formatUz(Math.round(totals.jamiSavdo))} ${SOM}`,
          `sof xarajat ${formatUz(Math.round(totals.xarajat))} ${SOM}`,
          `o'rtacha ustama ${formatUz(Math.round(ustama * 10) / 10)}%. ${NOT_IN_PROFIT}`,
        ].join(', '),
      }
    },
  },
]
