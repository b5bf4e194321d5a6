import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { type RunningBackend, startBackend } from '../server.ts'
import { openEmptyData } from '../testDatabase.ts'
import { addPharmacy, clientOf, type Pharmacy, testPassword } from '../testPeople.ts'

let backend: RunningBackend
let pharmacy: Pharmacy

beforeAll(async () => {
  backend = await startBackend({ store: await openEmptyData() })
  pharmacy = await addPharmacy(backend)
})
afterAll(() => backend.close())

const openSession = () => backend.accounts.openSession(pharmacy.employee.id)
const refresh = async (refresh_token: string) => (await clientOf(backend)).auth.refreshSession({ refresh_token })

describe('sessions', () => {
  it('gives new tokens for a refresh token, again while the answer may have been lost, and goes on with those that are used first', async () => {
    const minutePasses = () =>
      backend.database.owner.exec(
        `update auth.refresh_tokens set created_at = created_at - interval '1 minute', used_at = used_at - interval '1 minute'`,
      )
    const renew = async (token = '') => {
      const { data, error } = await refresh(token)
      await minutePasses()
      return error?.code ?? data.session?.refresh_token
    }
    const first = (await openSession()).refresh_token
    await minutePasses()
    const [lost, second, stolen] = [await renew(first), await renew(first), await renew(first)]
    const third = await renew(second)
    for (const token of [first, lost, stolen]) expect(await renew(token)).toBe('refresh_token_not_found')
    expect(await renew(await renew(third))).toHaveLength(32)
  })

  it('ends the sessions that a sign-out names', async () => {
    const [own, other, third] = [await openSession(), await openSession(), await openSession()]
    const client = await clientOf(backend, own)
    const opens = async ({ refresh_token }: typeof own) => (await refresh(refresh_token)).error === null

    await client.auth.signOut({ scope: 'others' })
    expect([await opens(own), await opens(other)]).toEqual([true, false])
    await client.auth.signOut({ scope: 'local' })
    expect([await opens(own), await opens(third)]).toEqual([false, false])

    const everywhere = await openSession()
    const phone = await clientOf(backend, await openSession())
    await phone.auth.signOut()
    expect(await opens(everywhere)).toBe(false)
  })

  it('refuses an ended session at once, although its access token has not run out', async () => {
    const session = await openSession()
    const client = await clientOf(backend, session)
    const read = () => client.from('branches').select('id')
    expect((await read()).data).toHaveLength(2)
    await backend.accounts.endSessions(pharmacy.employee.id)
    expect(await read()).toMatchObject({ status: 401, error: { code: 'PGRST301' } })
    const file = await client.storage.from('avatars').upload(`${pharmacy.employee.id}/1.jpg`, 'x')
    expect(file.error).toMatchObject({ message: 'The session has ended' })
  })

  it('changes the own password, but not from an ended session and not to an empty one', async () => {
    const { id } = pharmacy.director
    const client = await clientOf(backend, await backend.accounts.openSession(id))
    expect((await client.auth.updateUser({ password: ' ' })).error?.status).toBe(422)
    expect((await client.auth.updateUser({ password: 'yangi-parol' })).error).toBeNull()
    expect([await backend.accounts.checkPassword(id, testPassword), await backend.accounts.checkPassword(id, 'yangi-parol')]).toEqual([
      false,
      true,
    ])

    await backend.accounts.endSessions(id)
    expect((await client.auth.updateUser({ password: 'boshqa-parol' })).error?.name).toBe('AuthSessionMissingError')
    expect(await backend.accounts.checkPassword(id, 'yangi-parol')).toBe(true)
  })
})
