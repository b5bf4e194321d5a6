import type { Rights } from '../rights.ts'

export const rights: Rights = {
  doctors: {
    read: 'manager',
    insert: ['manager', 'nobody'],
    update: 'manager',
    inserted: 'id ism telefon ixtisoslik izoh branch_id created_by',
    updated: 'ism telefon ixtisoslik izoh branch_id is_active',
  },
  doctor_products: {
    read: 'managers',
    insert: 'manager',
    update: 'manager',
    delete: 'manager',
    inserted: 'id doctor_id product_id product_name bonus_per_unit target_quantity is_active transaction_date',
    updated: 'doctor_id product_id product_name bonus_per_unit target_quantity is_active transaction_date',
  },
  doctor_bonus_commitments: {
    read: 'manager',
    insert: ['manager', 'nobody'],
    update: 'manager',
    inserted: 'id doctor_id branch_id amount transaction_date izoh status created_by',
    updated: 'status',
  },
  doctor_bonus_payments: {
    read: 'manager',
    insert: ['manager', 'nobody'],
    inserted: 'id doctor_id branch_id amount sales_count type izoh commitment_id expense_id paid_by sana transaction_date',
  },
  doctor_sales: { read: 'manager' },
}
