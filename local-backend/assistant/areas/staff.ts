import { groupBy } from '#/core/groupBy'
import type { Branch, Pharmacy } from '../pharmacy.ts'
import type { Rule } from '../rule.ts'
import { branchName } from '../texts.ts'

type Profile = { ism: string; role: string; branch_id: string | null; employee_status: string }

const nameOf = ({ ism, role, employee_status }: Profile) =>
  `${ism}${role === 'menejer' ? ' (menejer)' : ''}${employee_status === 'frozen' ? ' (muzlatilgan)' : ''}`

/** Everybody with an account who has not left, as on "Foydalanuvchilar". */
const readStaff = ({ rows }: Pharmacy, branch?: Branch) =>
  rows<Profile>(
    `select ism, role, branch_id, employee_status from profiles
     where role <> 'direktor' and archived_at is null and status in ('approved', 'blocked', 'disabled')
       and ($1::uuid is null or branch_id = $1) order by ism`,
    [branch?.id ?? null],
  )

export const staff: readonly Rule[] = [
  {
    name: 'Menejerlar',
    asks: 'menejerlar',
    when: ['menejer'],
    may: 'filial barcha kim nechta',
    byBranch: true,
    async answer(pharmacy, { branch }) {
      const people = (await readStaff(pharmacy, branch)).filter(({ role }) => role === 'menejer')
      if (people.length === 0) return undefined
      const total = { label: 'Menejerlar', value: people.length, currency: 'kishi' }
      const names = people.map((one) => `${branchName(pharmacy, one.branch_id)}: ${one.ism}`).join(', ')
      return { type: 'count', title: branch ? `Menejer: ${branch.nom}` : 'Menejerlar', total, summary: names }
    },
  },
  {
    name: 'Xodimlar',
    asks: 'xodimlar',
    when: ['xodim', 'kishi ishlaydi', 'kim ishlaydi'],
    may: 'ishlaydi filial barcha kim nechta kishi',
    intent: 'employees',
    byBranch: true,
    async answer(pharmacy, { branch }) {
      const people = await readStaff(pharmacy, branch)
      if (people.length === 0) return undefined
      const items = [...groupBy(people, ({ branch_id }) => branch_id)]
        .map(([id, own]) => ({
          label: branchName(pharmacy, id),
          value: own.length,
          note: own.map(nameOf).join(', '),
        }))
        .sort((a, b) => b.value - a.value)
      return {
        type: 'list',
        title: branch ? `Xodimlar: ${branch.nom}` : 'Xodimlar',
        total: { label: 'Jami xodimlar', value: people.length, currency: 'kishi' },
        items,
      }
    },
  },
]
