import type { Rights } from '../rights.ts'

export const rights: Rights = {
  suppliers: { read: 'branch' },
  supplier_transactions: { read: ['everybody', 'branch'] },
  receipts: { read: 'everybody' },
  inventory: { read: 'manager' },
}
