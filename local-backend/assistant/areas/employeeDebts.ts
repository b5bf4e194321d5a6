import { listDebts, readEmployees } from '../debtors.ts'
import type { Rule } from '../rule.ts'

/** What the staff still owe, as on "Xodim qarzlari". */
export const employeeDebts: readonly Rule[] = [
  {
    name: 'Xodimlar qarzi',
    asks: 'xodimlar qarzi',
    when: 'xodim|hodim qarz|qarzdor',
    may: 'qolgan|qoldi nechta|nechi barcha|hamma',
    not: 'qarzimiz qarzdormiz',
    answer: async (pharmacy) => listDebts('Xodimlar qarzi', 'Jami qolgan qarz', await readEmployees(pharmacy)),
  },
]
