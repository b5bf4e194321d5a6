import type { Rights } from '../rights.ts'

export const rights: Rights = {
  chats: { read: ['everybody', 'nobody'] },
  chat_members: { read: ['everybody', 'nobody'] },
  messages: { read: ['everybody', 'nobody'] },
  notification_broadcasts: { read: 'director' },
}
