import { listDebts, readSuppliers } from '../debtors.ts'
import type { Rule } from '../rule.ts'

/** "Jami qolgan qarz" of the director's home. */
export const suppliersDebt: readonly Rule[] = [
  {
    name: 'Distribyutorlar qarzi',
    asks: 'distribyutorlar qarzi',
    when: ['distribyutor qarz', 'qarzimiz', 'distribyutor'],
    may: 'distribyutor yetkazib tovar kim pul qoldi qoldiq barcha',
    counted: 'Qarzimiz bor distribyutorlar',
    isRanking: true,
    intent: 'suppliers_debt',
    async answer(pharmacy) {
      const counted = (await readSuppliers(pharmacy)).filter(({ supplierType }) => supplierType === 'expense_based')
      return listDebts('Distribyutorlar qarzi', 'Jami qolgan qarz', counted)
    },
  },
]
