import type { Rights } from '../rights.ts'

export const rights: Rights = {
  chats: { read: ['everybody', 'nobody'] },
  chat_members: { read: ['everybody', 'nobody'] },
  messages: {
    read: ['everybody', 'nobody'],
    insert: ['everybody', 'nobody'],
    inserted: 'id chat_id sender_id text image_url sticker message_type',
  },
  notification_broadcasts: { read: 'director' },
}
