import type { Rights } from '../rights.ts'

export const rights: Rights = {
  notifications: {
    read: ['everybody', 'nobody'],
    insert: 'everybody',
    update: ['everybody', 'nobody'],
    inserted: 'id user_id title message type link',
    updated: 'is_read',
  },
  notification_preferences: {
    read: ['everybody', 'nobody'],
    insert: ['everybody', 'nobody'],
    update: ['everybody', 'nobody'],
    inserted: 'user_id show_amounts updated_at',
    updated: 'user_id show_amounts updated_at',
  },
}
