import type { Rights } from '../rights.ts'

export const rights: Rights = {
  doctors: { read: 'manager' },
  doctor_products: { read: 'managers' },
  doctor_bonus_commitments: { read: 'manager' },
  doctor_bonus_payments: { read: 'manager' },
  doctor_sales: { read: 'manager' },
}
