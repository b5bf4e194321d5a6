import type { Rights } from '../rights.ts'

export const rights: Rights = {
  cash_collections: { read: 'branch' },
  cash_collection_days: { read: 'branch' },
}
