import { listDebts, listDebtsByBranch, readEmployees } from '../debtors.ts'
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
    async answer(pharmacy, { branch, isByBranch }) {
      const staff = (await readEmployees(pharmacy)).filter(({ branchId, value }) => value > 0 && (!branch || branchId === branch.id))
      if (isByBranch && !branch) return listDebtsByBranch(pharmacy, "Xodimlar qarzi filiallar bo'yicha", 'Jami qarz', staff)
      return listDebts(branch ? `Xodimlar qarzi: ${branch.nom}` : 'Xodimlar qarzi', 'Jami qarz', staff)
    },
  },
]
