import type { Rights } from '../rights.ts'

/** The branch of all records, and the id of each. */
const here = '00000000-0000-4000-8000-00000000000a'

export const rights: Rights = {
  salary_payments: {
    record: { expense_id: here },
    read: ['everybody', 'manager'],
    insert: ['director', 'nobody', 'manager'],
    update: ['manager', 'nobody'],
    inserted: `id user_id branch_id oy yil cycle_id payment_type baza_maosh jami_maosh loan_deduction paid_amount bonus jarima loan_id
      paid_days paid_before paid_by`,
    updated: 'expense_id',
  },
  salary_records: { read: ['everybody', 'manager'] },
  employee_bonuses: {
    read: ['everybody', 'manager'],
    insert: ['director', 'nobody', 'manager'],
    delete: ['manager', 'nobody'],
    inserted: 'id user_id branch_id amount note given_by client_event_id',
  },
}
