import type { Rights } from '../rights.ts'

export const rights: Rights = {
  profiles: {
    read: 'everybody',
    hidden: 'baza_maosh initial_debt rejection_reason status_reason archive_reason',
    update: ['everybody', 'director'],
    updated: 'username avatar_url avatar_type',
  },
  user_roles: { read: 'everybody' },
  security_audit_log: { read: 'director' },
  login_attempts: { read: 'director' },
}
