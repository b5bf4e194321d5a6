import type { Rights } from '../rights.ts'

const permission = 'user_id permission_key enabled config updated_by'

export const rights: Rights = {
  user_permissions: {
    read: ['everybody', 'director'],
    insert: 'director',
    update: 'director',
    inserted: permission,
    updated: permission,
  },
  permission_audit_log: { read: 'director' },
}
