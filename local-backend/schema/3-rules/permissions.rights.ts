import type { Rights } from '../rights.ts'

export const rights: Rights = {
  user_permissions: { read: ['everybody', 'director'] },
  permission_audit_log: { read: 'director' },
}
