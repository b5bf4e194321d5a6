import type { Rights } from '../rights.ts'

export const rights: Rights = {
  expenses: {
    record: { turi: 'Doctor Bonus' },
    read: 'branch',
    insert: ['branch', 'director'],
    delete: ['manager', 'nobody'],
    inserted: 'id branch_id miqdor turi sabab sana source created_by client_event_id',
  },
}
