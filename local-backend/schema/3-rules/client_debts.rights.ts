import type { Rights } from '../rights.ts'

export const rights: Rights = {
  client_debts: {
    read: ['everybody', 'branch'],
    insert: ['branch', 'director'],
    inserted: `id branch_id client_name phone address notes amount remaining_amount debt_date due_date source_type employee_id
      created_by_employee_id photo_url voice_url client_event_id`,
  },
  client_debt_payments: { read: ['everybody', 'branch'] },
  client_debt_events: { read: ['everybody', 'branch'] },
  client_credit_limits: {
    read: 'branch',
    insert: 'director',
    update: 'director',
    inserted: 'branch_id client_key client_name limit_amount is_blocked blocked_at blocked_by created_by',
    updated: 'is_blocked blocked_at blocked_by',
  },
}
