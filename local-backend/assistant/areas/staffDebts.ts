import { listDebts, readEmployees } from '../debtors.ts'
import type { Rule } from '../rule.ts'

/** What the staff still owe of what they have borrowed. */
export const staffDebts: readonly Rule[] = [
  {
    name: 'Xodimlar qarzi',
    asks: 'xodimlar qarzi',
    when: ['xodim qarz', 'xodim qarzdor'],
    may: 'qarz qarzdor bizga kim pul qoldi qoldiq barcha',
    counted: 'Qarzdor xodimlar',
    isRanking: true,
    byBranch: true,
    async answer(pharmacy, { branch }) {
      const staff = (await readEmployees(pharmacy)).filter(({ branchId, value }) => value > 0 && (!branch || branchId === branch.id))
      return listDebts(branch ? `Xodimlar qarzi: ${branch.nom}` : 'Xodimlar qarzi', 'Jami qarz', staff)
    },
  },
]
