import type { AnswerData } from '#/assistant/assistantAnswer'
import { groupBy } from '#/core/groupBy'
import { sumMoney } from '#/core/money'
import { type Pharmacy, rowsOf } from '../pharmacy.ts'
import type { Asked, Rule } from '../rule.ts'
import { branchName, heading, SOM } from '../texts.ts'

type Payment = { supplier_id: string; nom: string; miqdor: number; count: number }

/** What was paid to each distributor, to one of them if he is named. */
export function readPayments({ rows }: Pharmacy, { period, branch }: Asked, supplier?: string): Promise<Payment[]> {
  return rows<Payment>(
    `select t.supplier_id, s.nom, sum(t.miqdor)::float8 as miqdor, count(*)::int as count
     from supplier_transactions t join suppliers s on s.id = t.supplier_id
     where t.tur = 'tolov' and not t.is_deleted and t.sana between $1 and $2
       and ($3::uuid is null or t.branch_id = $3) and ($4::uuid is null or t.supplier_id = $4)
     group by t.supplier_id, s.nom order by 3 desc, s.nom`,
    [period.days.from, period.days.to, branch?.id ?? null, supplier ?? null],
  )
}

/** What the branches have paid. The director's own payments belong to none of them. */
async function showPayingBranches(pharmacy: Pharmacy, { period }: Asked): Promise<AnswerData | undefined> {
  const all = await rowsOf<{ branch_id: string | null; tur: string; miqdor: number }>(
    pharmacy,
    'supplier_transactions',
    'tur, miqdor::float8',
    period,
  )
  const paid = all.filter(({ tur, branch_id }) => tur === 'tolov' && branch_id !== null)
  if (paid.length === 0) return undefined
  const items = [...groupBy(paid, ({ branch_id }) => branch_id)]
    .map(([id, own]) => ({ label: branchName(pharmacy, id), value: sumMoney(own.map(({ miqdor }) => miqdor)) }))
    .sort((a, b) => b.value - a.value)
  return {
    type: 'expenses',
    title: heading("filiallardan distribyutorlarga to'lov", period),
    total: { label: "Filiallar to'ladi", value: sumMoney(items.map(({ value }) => value)), currency: SOM },
    items,
  }
}

export const supplierPayments: readonly Rule[] = [
  {
    name: "Distribyutorlarga to'lov",
    asks: "distribyutorlarga to'lov",
    when: ['distribyutor toladi', 'distribyutor ketdi'],
    may: 'pul toladi ketdi kim barcha filial',
    isRanking: true,
    isMonthly: true,
    days: 'any',
    byBranch: true,
    async answer(pharmacy, asked) {
      if (asked.ranksBranches && !asked.branch) return showPayingBranches(pharmacy, asked)
      const payments = await readPayments(pharmacy, asked)
      if (payments.length === 0) return undefined
      return {
        type: 'expenses',
        title: heading("distribyutorlarga to'lov", asked.period, asked.branch),
        total: { label: "Jami to'landi", value: sumMoney(payments.map(({ miqdor }) => miqdor)), currency: SOM },
        items: payments.map(({ nom, miqdor, count }) => ({ label: nom, value: miqdor, note: `${count} ta to'lov` })),
      }
    },
  },
]
