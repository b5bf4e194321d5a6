import { sumMoney } from '#/core/money'
import type { Pharmacy } from '../pharmacy.ts'
import type { Asked, Rule } from '../rule.ts'
import { heading, SOM } from '../texts.ts'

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
