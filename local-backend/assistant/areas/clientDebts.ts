import { listDebts, listDebtsByBranch, readClients } from '../debtors.ts'
import type { Rule } from '../rule.ts'

/** What clients still owe, as in "Qarz daftari". */
export const clientDebts: readonly Rule[] = [
  {
    name: 'Mijozlar qarzi',
    asks: 'mijozlar qarzi',
    when: ['mijoz qarz', 'qarzdor', 'qarz bizga', 'qarz daftar'],
    may: 'daftar mijoz qarz qarzdor bizga kim pul qoldi qoldiq barcha',
    counted: 'Qarzdor mijozlar',
    isRanking: true,
    intent: 'client_debts',
    byBranch: true,
    async answer(pharmacy, { branch, isByBranch }) {
      const clients = (await readClients(pharmacy)).filter(({ branchId, value }) => value > 0 && (!branch || branchId === branch.id))
      if (isByBranch && !branch) return listDebtsByBranch(pharmacy, "Mijozlar qarzi filiallar bo'yicha", 'Jami qarz', clients)
      return listDebts(branch ? `Mijozlar qarzi: ${branch.nom}` : 'Mijozlar qarzi', 'Jami qarz', clients)
    },
  },
]
