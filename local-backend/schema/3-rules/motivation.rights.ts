import type { Rights } from '../rights.ts'

export const rights: Rights = {
  motivation_campaigns: {
    read: 'everybody',
    insert: ['manager', 'nobody'],
    inserted: 'id branch_id medicine_name image_url total_quantity remaining_quantity bonus_per_unit start_date end_date status created_by',
    update: 'director',
    updated: 'is_deleted',
  },
  motivation_serials: { record: { status: 'sold' }, read: ['everybody', 'managers'] },
  motivation_serial_events: { read: ['everybody', 'managers'] },
  motivation_sales: { read: ['everybody', 'managers'] },
  motivation_returns: { read: ['everybody', 'managers'] },
  motivation_fraud_attempts: { read: 'managers' },
  motivation_payouts: { read: ['everybody', 'managers'] },
  srog_campaigns: {
    read: 'everybody',
    insert: ['manager', 'nobody'],
    inserted: 'id title branch_id total_amount bonus_pct start_date end_date note created_by',
  },
  srog_sales: { read: ['everybody', 'managers'] },
  campaign_transfers: { read: 'managers' },
}
