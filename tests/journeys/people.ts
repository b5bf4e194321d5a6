import type { RunningBackend } from '../../local-backend/server.ts'
import { founders } from '../../local-backend/testPharmacy.ts'

export const password = 'parol-123'

/** Opens a pharmacy with one branch. Its people sign in with the names of their roles; answers its ID. */
export async function openPharmacy({ database, accounts }: RunningBackend): Promise<{ id: string; code: string }> {
  const { id, newBranch, hire } = await founders(database).newPharmacy()
  const branch = await newBranch()
  for (const role of ['direktor', 'menejer', 'xodim'] as const) {
    await hire(role, role === 'direktor' ? null : branch, { user_id: await accounts.create(password), username: role })
  }
  const { rows } = await database.owner.query<{ code: string }>('select code from pharmacies where id = $1', [id])
  return { id, code: rows[0]?.code ?? '' }
}
