import type { Rights } from '../rights.ts'

export const rights: Rights = {
  suppliers: {
    read: 'manager',
    insert: 'manager',
    update: 'manager',
    inserted: 'id nom telefon izoh initial_debt branch_id supplier_type',
    updated: 'nom telefon izoh initial_debt branch_id',
  },
  supplier_transactions: {
    read: ['everybody', 'manager'],
    insert: ['manager', 'nobody'],
    inserted: `id supplier_id branch_id miqdor sana tur sabab invoice_number ustama_foiz payment_source tasdiqlash_imzo device_info
      created_by client_event_id`,
  },
  receipts: {
    record: { transaction_id: '00000000-0000-4000-8000-00000000000a', receipt_type: 'qarz' }, // the entry of all records
    read: ['managers', 'manager'],
    insert: ['everybody', 'nobody'],
    inserted: `id supplier_id transaction_id branch_id receipt_html receipt_type amount remaining_balance created_by signature_data
      stamp_url`,
  },
  inventory: {
    read: 'manager',
    insert: ['manager', 'nobody'],
    update: 'director',
    inserted: 'id product_name quantity price total branch_id created_by',
    updated: 'product_name quantity price total is_deleted updated_at',
  },
}
