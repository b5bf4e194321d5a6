import type { Rights } from '../rights.ts'

export const rights: Rights = {
  leave_requests: { read: ['everybody', 'manager'] },
  sorovlar: { read: ['everybody', 'nobody'] },
  requests: { read: ['everybody', 'manager'] },
  employment_contracts: { read: ['everybody', 'director'] },
}
