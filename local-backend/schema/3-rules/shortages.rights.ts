import type { Rights } from '../rights.ts'

export const rights: Rights = {
  kamomad_actions: { read: 'manager' },
}
