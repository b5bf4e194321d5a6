import type { Rights } from '../rights.ts'

export const rights: Rights = {
  client_debts: { read: ['everybody', 'branch'] },
  client_debt_payments: { read: ['everybody', 'branch'] },
  client_debt_events: { read: ['everybody', 'branch'] },
  client_credit_limits: { read: 'branch' },
}
