import { setTimeout as wait } from 'node:timers/promises'
import { createClient, type RealtimePostgresChangesPayload, type SupabaseClient } from '@supabase/supabase-js'
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest'
import { WebSocket } from 'ws'
import { type RunningBackend, startBackend } from '../server.ts'
import { openEmptyData } from '../testDatabase.ts'
import { addPharmacy, clientOf, type Pharmacy, type SignedIn } from '../testPeople.ts'
import { createAccounts } from './accounts.ts'
import { createTokens, signingKey } from './tokens.ts'

type Event = RealtimePostgresChangesPayload<Record<string, unknown>>

let backend: RunningBackend
let own: Pharmacy
let foreign: Pharmacy

beforeAll(async () => {
  backend = await startBackend({ store: await openEmptyData() })
  own = await addPharmacy(backend)
  foreign = await addPharmacy(backend)
})
afterAll(() => backend.close())

const eventually = (check: () => void) => vi.waitFor(check, 30_000)

/** Joins a channel and collects its events as short texts, as "INSERT 5". */
async function listen(client: SupabaseClient, name: string, table: string, filter?: string) {
  const events: string[] = []
  const states: string[] = []
  const note = ({ eventType, new: row, old }: Event) =>
    events.push(`${eventType} ${'miqdor' in row ? row.miqdor : Object.keys(old).join()}`)
  const channel = client.channel(name).on('postgres_changes', { event: '*', schema: 'public', table, filter }, note)
  channel.subscribe((state, error) => {
    if (state !== 'TIMED_OUT') states.push(error ? `${state} ${error.message}` : state) // on a busy machine it joins again by itself
  })
  await eventually(() => expect(states).not.toEqual([]))
  return { events, states, channel }
}

const expense = (pharmacy: Pharmacy, branch: 0 | 1, miqdor: number) =>
  backend.database.owner.query(
    `insert into expenses (pharmacy_id, branch_id, miqdor, turi, sana, created_by) values ($1, $2, $3, 'Ijara', '2026-05-05', $4) returning id`,
    [pharmacy.id, pharmacy.branches[branch], miqdor, pharmacy.director.id],
  )

describe('change feeds', () => {
  it('tells each subscriber the changes that he may read and asked for', async () => {
    const director = await listen(own.director.client, 'all', 'expenses')
    const filtered = await listen(own.director.client, 'second', 'expenses', `branch_id=eq.${own.branches[1]}`)
    const manager = await listen(own.manager.client, 'all', 'expenses')
    const stranger = await listen(foreign.director.client, 'all', 'expenses')

    const { owner } = backend.database
    await expense(own, 0, 10)
    await expense(own, 1, 20)
    await expense(foreign, 0, 30)
    await eventually(() => expect(director.events).toEqual(['INSERT 10', 'INSERT 20']))
    await owner.exec('update expenses set miqdor = 21 where miqdor = 20')
    await eventually(() => expect(director.events.slice(2)).toEqual(['UPDATE 21']))
    await owner.exec('delete from expenses where miqdor in (10, 21)')
    // A deletion carries only the key: whether the deleted row was readable cannot be asked any more.
    await eventually(() => expect(director.events.slice(3)).toEqual(['DELETE id', 'DELETE id']))
    await eventually(() => expect(filtered.events).toEqual(['INSERT 20', 'UPDATE 21', 'DELETE id']))
    await eventually(() => expect(manager.events).toEqual(['INSERT 10', 'DELETE id', 'DELETE id']))
    await eventually(() => expect(stranger.events).toEqual(['INSERT 30']))
  })

  it('tells who saw a record in its old branch that it is gone', async () => {
    const { director, manager } = own
    const all = await listen(director.client, 'moves', 'expenses')
    const from = await listen(director.client, 'from', 'expenses', `branch_id=eq.${own.branches[0]}`)
    const to = await listen(director.client, 'to', 'expenses', `branch_id=eq.${own.branches[1]}`)
    const staff = await listen(manager.client, 'moves', 'expenses')
    await expense(own, 0, 60)
    await eventually(() => expect(staff.events).toEqual(['INSERT 60']))
    await backend.database.owner.query('update expenses set branch_id = $1 where miqdor = 60', [own.branches[1]])
    await eventually(() => expect(staff.events.slice(1)).toEqual(['DELETE id']))
    await eventually(() => expect(all.events.slice(1)).toEqual(['UPDATE 60']))
    await eventually(() => expect([from.events.slice(1), to.events]).toEqual([['DELETE id'], ['UPDATE 60']]))
  })

  it('tells everybody of a colleague, and nobody what he earns and why he was frozen', async () => {
    const { client } = own.employee
    const rows: object[] = []
    const colleague = { event: '*', schema: 'public', table: 'profiles' } as const
    const states: string[] = []
    client
      .channel('people')
      .on('postgres_changes', colleague, ({ new: row }) => rows.push(row))
      .subscribe((state) => states.push(state))
    await eventually(() => expect(states).toEqual(['SUBSCRIBED']))
    const change = `update profiles set baza_maosh = 5000000, status_reason = 'Kassa' where user_id = $1`
    await backend.database.owner.query(change, [own.manager.id])
    await eventually(() => expect(rows).toEqual([expect.objectContaining({ user_id: own.manager.id, role: 'menejer' })]))
    for (const column of ['baza_maosh', 'status_reason']) expect(rows[0]).not.toHaveProperty(column)
    const reasonFor = async (reader: SignedIn) =>
      (await reader.client.from('profiles').select('*').eq('user_id', own.manager.id).single()).data?.status_reason
    expect(await Promise.all([own.employee, own.manager, own.director].map(reasonFor))).toEqual([null, 'Kassa', 'Kassa'])
    expect((await listen(client, 'guess', 'profiles', 'baza_maosh=eq.5000000')).states[0]).toContain('has no column baza_maosh')
  })

  it('delivers a burst in its order while requests are answered', async () => {
    const { events } = await listen(own.director.client, 'burst', 'expenses')
    await backend.database.owner.query(
      `insert into expenses (pharmacy_id, branch_id, miqdor, sana, source) select $1, $2, n, '2026-05-06', 'director' from generate_series(1, 3000) n`,
      [own.id, own.branches[0]],
    )
    expect((await own.director.client.auth.getUser()).error).toBeNull()
    expect(events.length).toBeLessThan(3000)
    await eventually(() => expect(events).toHaveLength(3000))
    expect(events.at(-1)).toBe('INSERT 3000')
  })

  it('serves the last of several joins on one topic', async () => {
    const first = await listen(own.director.client, 'again', 'expenses')
    void own.director.client.removeChannel(first.channel)
    const second = await listen(own.director.client, 'again', 'expenses')
    await expense(own, 0, 40)
    await eventually(() => expect(second.events).toEqual(['INSERT 40']))
    expect(first.events).toEqual([])
  })

  it('refuses what it could never deliver', async () => {
    const { client } = own.director
    expect((await listen(client, 'a', 'no_such_table')).states[0]).toContain('No change feed for table no_such_table')
    expect((await listen(client, 'b', 'expenses', 'miqdor=gt.5')).states[0]).toContain('Filter not supported: miqdor=gt.5')
    expect((await listen(client, 'c', 'expenses', 'summa=eq.5')).states[0]).toContain('has no column summa')
    expect((await listen(await clientOf(backend), 'd', 'expenses')).states[0]).toContain('needs a session')
    const greedy = client.channel('e')
    for (let i = 0; i < 21; i++) greedy.on('postgres_changes', { event: '*', schema: 'public', table: 'expenses' }, () => {})
    const refusal = new Promise((resolve) => greedy.subscribe((_, error) => resolve(error?.message)))
    expect(await refusal).toContain('Too many change feeds')
  })

  it('cuts off who sends a feed of a megabyte, or never reads his answers', async () => {
    const staysOpen = async (size: number, reads: boolean) => {
      const socket = new WebSocket(`${backend.url}/realtime/v1/websocket`).on('error', () => {})
      await new Promise((open) => socket.once('open', open))
      if (!reads) socket.pause()
      for (let sent = 0; sent < 400 && socket.readyState === WebSocket.OPEN; sent++) {
        socket.send(JSON.stringify([null, null, 'x'.repeat(size), 'heartbeat', {}]))
        await wait(1)
      }
      const isOpen = socket.readyState === WebSocket.OPEN
      socket.terminate()
      return isOpen
    }
    expect([await staysOpen(60_000, true), await staysOpen(1_000_000, true), await staysOpen(60_000, false)]).toEqual([true, false, false])
  })

  it('counts the channels of an account on all its sockets', async () => {
    const { manager } = foreign
    const [first, second, early] = [manager.client, await clientOf(backend, manager.session), await clientOf(backend)]
    const unsigned = await listen(early, 'before signing in', '*')
    const [heard] = await Promise.all(Array.from({ length: 200 }, (_, i) => listen(first, `many-${i}`, 'expenses')))
    expect((await listen(second, 'one more', 'expenses')).states[0]).toContain('Too many change feeds')
    await early.realtime.setAuth(manager.session.access_token)
    for (const amount of [71, 72]) {
      await expense(foreign, 0, amount)
      await eventually(() => expect(heard?.events).toContain(`INSERT ${amount}`))
    }
    expect(unsigned.events).toEqual([])
    await first.removeAllChannels()
    expect((await listen(second, 'again', 'expenses')).states).toEqual(['SUBSCRIBED'])
  })

  it('closes the channels of a session that was ended, and lets it join no more', async () => {
    const { client, id } = foreign.employee
    const { events, states } = await listen(client, 'lost', 'expenses')
    await backend.accounts.endSessions(id)
    await eventually(() => expect(states.at(-1)).toBe('CHANNEL_ERROR The session has ended'))
    await expense(foreign, 0, 50)
    expect((await listen(client, 'again', 'expenses')).states[0]).toContain('The session has ended')
    expect(events).toEqual([])
  })

  it('closes a channel whose token has run out, and takes it back with a new one', async () => {
    const { owner } = backend.database
    const hasty = createAccounts(owner, createTokens(await signingKey(owner)), 1)
    const { access_token } = await hasty.openSession(own.director.id)
    const client = createClient(backend.url, backend.anonKey, { accessToken: async () => access_token })
    await client.realtime.setAuth(access_token)
    const { states } = await listen(client, 'short', 'branches')
    await new Promise((done) => setTimeout(done, 1100))
    await owner.exec(`update branches set nom = 'Sergeli'`)
    await eventually(() => expect(states).toContain('CHANNEL_ERROR Token expired'))
    await client.realtime.setAuth(own.director.session.access_token)
    await eventually(() => expect(states.at(-1)).toBe('SUBSCRIBED'))
  })
})
