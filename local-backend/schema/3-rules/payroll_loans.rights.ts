import type { Rights } from '../rights.ts'

/** The branch of all records, and the id of each. */
const here = '00000000-0000-4000-8000-00000000000a'

export const rights: Rights = {
  employee_loans: {
    record: { funding_branch_id: here },
    read: ['everybody', 'manager'],
    insert: ['branch', 'nobody', 'manager'],
    update: ['director', 'manager'],
    inserted: 'id user_id branch_id miqdor qoldiq status sabab note source funding_branch_id created_by created_at',
    updated: 'is_deleted deleted_at deleted_by delete_reason',
  },
  employee_debt_payments: {
    read: ['everybody', 'manager'],
    insert: ['director', 'nobody', 'manager'],
    inserted: 'id loan_id user_id branch_id amount note payment_date created_by',
  },
}
