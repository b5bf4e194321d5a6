import { attendance } from './areas/attendance.ts'
import { branches } from './areas/branches.ts'
import { cash } from './areas/cash.ts'
import { clientDebts } from './areas/clientDebts.ts'
import { expenses } from './areas/expenses.ts'
import { profit } from './areas/profit.ts'
import { sales } from './areas/sales.ts'
import { staff } from './areas/staff.ts'
import { staffDebts } from './areas/staffDebts.ts'
import { supplierPayments } from './areas/supplierPayments.ts'
import { suppliersDebt } from './areas/suppliersDebt.ts'
import type { Rule } from './rule.ts'

/** The first that fits decides. */
export const RULES: readonly Rule[] = [
  ...profit,
  ...expenses,
  ...sales,
  ...cash,
  ...suppliersDebt,
  ...supplierPayments,
  ...staffDebts,
  ...clientDebts,
  ...attendance,
  ...staff,
  ...branches,
]
