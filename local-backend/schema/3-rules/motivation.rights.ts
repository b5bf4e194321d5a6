import type { Rights } from '../rights.ts'

export const rights: Rights = {
  motivation_campaigns: { read: 'everybody' },
  motivation_serials: { read: 'everybody' },
  motivation_serial_events: { read: 'everybody' },
  motivation_sales: { read: 'everybody' },
  motivation_returns: { read: 'everybody' },
  motivation_fraud_attempts: { read: 'managers' },
  motivation_payouts: { read: ['everybody', 'managers'] },
  srog_campaigns: { read: 'everybody' },
  srog_sales: { read: 'everybody' },
  campaign_transfers: { read: 'managers' },
}
