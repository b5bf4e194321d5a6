import type { Rights } from '../rights.ts'

const sale = 'id user_id branch_id sana naxt humo uzkard click qora_kassa uyga_pul ortiqcha_summa haqiqiy_naxt client_event_id'

export const rights: Rights = {
  sales: { read: 'branch', insert: ['branch', 'director'], update: 'director', inserted: sale, updated: sale },
  customer_returns: {
    read: 'branch',
    insert: ['branch', 'director'],
    inserted: 'id branch_id sana summa employee_id izoh sale_id created_by',
  },
  cash_ledger: { read: 'branch', hidden: 'sent_for' },
  cash_ledger_balances: { read: 'branch' },
}
