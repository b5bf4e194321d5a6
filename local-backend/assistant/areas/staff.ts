import { groupBy } from '#/core/groupBy'
import { isActiveStaff } from '#/staff/staffScope'
import type { Rule } from '../rule.ts'
import { branchName } from '../texts.ts'

type Profile = { ism: string; role: string; branch_id: string | null; employee_status: string; archived_at: string | null }

export const staff: readonly Rule[] = [
  {
    name: 'Xodimlar',
    asks: 'xodimlar',
    when: 'xodim|hodim',
    may: 'ishlaydi filial barcha|hamma kim|kimlar nechta|nechi|son|kishi',
    intent: 'employees',
    byBranch: true,
    async answer(pharmacy, { branch }) {
      const profiles = await pharmacy.rows<Profile>(
        'select ism, role, branch_id, employee_status, archived_at from profiles where branch_id is not null order by ism',
      )
      const people = profiles.filter((profile) => isActiveStaff(profile) && (!branch || profile.branch_id === branch.id))
      if (people.length === 0) return undefined
      const items = [...groupBy(people, ({ branch_id }) => branch_id)]
        .map(([id, own]) => ({
          label: branchName(pharmacy, id),
          value: own.length,
          note: own.map(({ ism, role }) => (role === 'menejer' ? `${ism} (menejer)` : ism)).join(', '),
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
