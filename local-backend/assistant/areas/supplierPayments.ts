import type { AnswerData } from '#/assistant/assistantAnswer'
import { sumByBranch, totalOf } from '../answerParts.ts'
import { type Pharmacy, rowsOf } from '../pharmacy.ts'
import type { Asked, Rule } from '../rule.ts'
import { heading } from '../texts.ts'

/** What was paid to each distributor. */
function readPayments({ rows }: Pharmacy, { period, branch }: Asked) {
  return rows<{ nom: string; miqdor: number; count: number }>(
    `select s.nom, sum(t.miqdor)::float8 as miqdor, count(*)::int as count
     from supplier_transactions t join suppliers s on s.id = t.supplier_id
     where t.tur = 'tolov' and not t.is_deleted and t.sana between $1 and $2 and ($3::uuid is null or t.branch_id = $3)
     group by t.supplier_id, s.nom order by miqdor desc, s.nom`,
    [period.days.from, period.days.to, branch?.id ?? null],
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
  const items = sumByBranch(
    pharmacy,
    paid.map(({ branch_id, miqdor }) => ({ branchId: branch_id, value: miqdor })),
  )
  return {
    type: 'expenses',
    title: heading("filiallardan distribyutorlarga to'lov", period),
    total: totalOf("Filiallar to'ladi", items),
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
      const items = payments.map(({ nom, miqdor, count }) => ({ label: nom, value: miqdor, note: `${count} ta to'lov` }))
      if (items.length === 0) return undefined
      return {
        type: 'expenses',
        title: heading("distribyutorlarga to'lov", asked.period, asked.branch),
        total: totalOf("Jami to'landi", items),
        items,
      }
    },
  },
]
