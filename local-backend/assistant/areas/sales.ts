import { sumMoney } from '#/core/money'
import { salesChannelSum } from '#/dashboards/directorOverview'
import { ANALYSED_FIELDS, REGISTER_COLUMNS, type SaleColumn, type SaleValues } from '#/sales/saleFields'
import { sumByBranch, sumByDay, totalOf } from '../answerParts.ts'
import { type Branch, type Pharmacy, rowsOf } from '../pharmacy.ts'
import type { Asked, Rule } from '../rule.ts'
import { heading } from '../texts.ts'

type Sale = SaleValues & { branch_id: string; sana: string }

const COLUMNS = `${REGISTER_COLUMNS}, qora_kassa, uyga_pul`
const readSales = (pharmacy: Pharmacy, { period, branch }: Asked) => rowsOf<Sale>(pharmacy, 'sales', COLUMNS, { ...period, branch })

/** Short: the figure stands below it. */
const MOST_NAMES = 2
const namesOf = (branches: readonly Branch[]) =>
  branches.length > MOST_NAMES ? `${branches.length} ta filial` : branches.map(({ nom }) => nom).join(', ')

/** The open branches without a sale on the last day; none that was shut for a Sunday or holiday. */
async function findMissing(
  { branches, rows, today }: Pharmacy,
  sales: readonly Pick<Sale, 'branch_id' | 'sana'>[],
  { period, branch }: Asked,
): Promise<Branch[]> {
  const lastDay = period.days.to >= today ? today : period.days.to
  const sold = new Set(sales.filter(({ sana }) => sana === lastDay).map(({ branch_id }) => branch_id))
  const missing = branches.filter(({ id, isOpen }) => isOpen && !sold.has(id) && (!branch || branch.id === id))
  if (missing.length === 0) return missing
  const sql = `
    select id from branches b where case when $1 < app_today() then owes_sale(b, $1) else has_opened(id, $1) and not rests(b, $1) end`
  const owing = new Set((await rows<{ id: string }>(sql, [lastDay])).map(({ id }) => id))
  return missing.filter(({ id }) => owing.has(id))
}

/** A branch enters its takings at the end of the day: until then the sum is not the day's. */
export async function warnOfMissing(
  pharmacy: Pharmacy,
  sales: readonly Pick<Sale, 'branch_id' | 'sana'>[],
  asked: Asked,
): Promise<string[]> {
  const { name, days } = asked.period
  const isRunning = days.to >= pharmacy.today
  const missing = isRunning || days.from === days.to ? await findMissing(pharmacy, sales, asked) : []
  return missing.length > 0 ? [`${namesOf(missing)} ${isRunning ? 'bugun' : name} savdo kiritmagan`] : []
}

const ofDays = { isRanking: true, byDay: true, days: 'any', byBranch: true } as const

/** The takings by branch: all of them, or those of some channels. */
function showTakings(subject: string, total: string, amountOf: (sale: Sale) => number): Rule['answer'] {
  return async (pharmacy, asked) => {
    const rows = await readSales(pharmacy, asked)
    if (rows.length === 0) return undefined
    const amounts = rows.map((sale) => ({ branchId: sale.branch_id, sana: sale.sana, value: amountOf(sale) }))
    const items = (asked.isByDay ? sumByDay : sumByBranch)(pharmacy, amounts)
    if (items.length === 0) return undefined
    return {
      type: 'sales',
      title: heading(subject, asked.period, asked.branch),
      total: totalOf(total, items),
      items,
      warnings: asked.isByDay ? undefined : await warnOfMissing(pharmacy, rows, asked),
    }
  }
}

/** One way of paying. Cash is what goes through the register: the second cash is asked for by its name. */
function channel(word: string, name: string, total: string, columns: readonly SaleColumn[]): Rule {
  return {
    name,
    asks: `${word} savdo`,
    when: [word],
    may: 'savdo pul tushdi keldi toladi filial barcha',
    isIncome: true,
    ...ofDays,
    answer: showTakings(name.toLowerCase(), total, (sale) => sumMoney(columns.map((column) => sale[column]))),
  }
}

/** The takings as on the director's home. */
export const sales: readonly Rule[] = [
  {
    name: 'Savdo kiritgan filiallar',
    asks: 'savdo kiritgan filiallar',
    when: ['savdo kiritdi qaysi', 'savdo kiritdi nechta', 'savdo kiritdi kim', 'savdo kiritdi filial'],
    may: 'filial kim qaysi nechta',
    days: 'one',
    byBranch: true,
    async answer(pharmacy, asked) {
      const sold = new Set((await readSales(pharmacy, asked)).map(({ branch_id }) => branch_id))
      const entered = pharmacy.branches.filter(({ id }) => sold.has(id))
      return {
        type: 'count',
        title: heading('savdo kiritgan filiallar', asked.period, asked.branch),
        total: { label: 'Savdo kiritgan', value: entered.length, currency: 'ta filial' },
        summary: entered.map(({ nom }) => nom).join(', ') || 'Hali hech bir filial savdo kiritmagan.',
      }
    },
  },
  {
    name: 'Savdo kiritilishi',
    asks: 'savdo kiritilmagan',
    when: ['savdo kiritmadi', 'savdo kiritdi', 'filial kiritmadi', 'savdo yoq'],
    may: 'savdo filial kim qaysi nechta barcha xodim yoq',
    days: 'one',
    byBranch: true,
    async answer(pharmacy, asked) {
      const missing = await findMissing(pharmacy, await readSales(pharmacy, asked), asked)
      return {
        type: 'count',
        title: heading('savdo kiritilmagan filiallar', asked.period, asked.branch),
        total: { label: 'Savdo kiritmagan', value: missing.length, currency: 'ta filial' },
        summary: missing.map(({ nom }) => nom).join(', ') || 'Kutilgan savdolar kiritilgan.',
      }
    },
  },
  {
    name: 'Savdo',
    asks: 'savdo',
    when: ['savdo', 'tushdi'],
    may: 'kassa savdo pul tushdi filial barcha',
    intent: 'sales',
    ...ofDays,
    answer: showTakings('savdo', 'Jami savdo', salesChannelSum),
  },
  channel('naqd', 'Naqd savdo', 'Bank naqd puli', ['naxt']),
  channel('terminal', 'Terminal savdosi', 'Humo va UzCard', ['humo', 'uzkard']),
  channel('humo', 'Humo savdosi', 'Humo', ['humo']),
  channel('uzkard', 'UzCard savdosi', 'UzCard', ['uzkard']),
  channel('click', 'Click savdosi', 'Click', ['click']),
  {
    name: "Savdo to'lov turlari bo'yicha",
    asks: "savdo to'lov turlari",
    when: ['naqd terminal', 'naqd click', 'terminal click', 'humo uzkard', 'toladi tur', 'savdo tur'],
    may: 'savdo pul tushdi toladi naqd terminal humo uzkard click qaysi barcha',
    days: 'any',
    byBranch: true,
    async answer(pharmacy, asked) {
      const rows = await readSales(pharmacy, asked)
      if (rows.length === 0) return undefined
      const items = ANALYSED_FIELDS.map(({ column, label }) => ({ label, value: sumMoney(rows.map((sale) => sale[column])) }))
      return {
        type: 'sales',
        title: heading("savdo to'lov turlari bo'yicha", asked.period, asked.branch),
        total: totalOf('Jami savdo', items),
        items: items.filter(({ value }) => value !== 0),
        warnings: await warnOfMissing(pharmacy, rows, asked),
      }
    },
  },
]
