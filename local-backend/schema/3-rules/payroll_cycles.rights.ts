import type { Rights } from '../rights.ts'

export const rights: Rights = {
  salary_cycles: { read: ['everybody', 'manager'] },
}
