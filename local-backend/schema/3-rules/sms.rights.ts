import type { Rights } from '../rights.ts'

export const rights: Rights = {
  notification_templates: { read: 'director', update: 'director', updated: 'body title is_active body_v2 v2_status' },
  notification_outbox: { read: 'director', update: 'director', updated: 'status attempts last_error scheduled_at' },
}
