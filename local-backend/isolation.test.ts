import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { type RunningBackend, startBackend } from './server.ts'
import { openEmptyData } from './testDatabase.ts'
import { addPharmacy, type Pharmacy } from './testPeople.ts'

let backend: RunningBackend
let own: Pharmacy
let stranger: Pharmacy
let expense: string

beforeAll(async () => {
  backend = await startBackend({ store: await openEmptyData() })
  own = await addPharmacy(backend)
  stranger = await addPharmacy(backend)
  const { client, id } = own.director
  const day = { sana: '2026-05-05', branch_id: own.branches[0] }
  const spent = await client
    .from('expenses')
    .insert({ ...day, miqdor: 5, turi: 'Ijara', created_by: id })
    .select('id')
    .single()
  const sold = await client.from('sales').insert({ ...day, user_id: id, naxt: 900, uyga_pul: 100 })
  const set = await client.from('app_settings').insert({ key: 'modules', value: { doctors: true } })
  expect([spent.error, sold.error, set.error]).toEqual([null, null, null])
  expense = spent.data?.id
})
afterAll(() => backend.close())

// Feeds and files have the same cases in their own tests.
describe('a caller of another pharmacy', () => {
  it('reads, changes and deletes nothing in any table', async () => {
    const { owner } = backend.database
    const { rows: tables } = await owner.query<{ name: string; rows: string }>(
      `select table_name as name, (xpath('/row/n/text()', query_to_xml(format(
         'select count(*) as n from %I where pharmacy_id = %L', table_name, $1::text), false, true, '')))[1]::text as rows
       from information_schema.columns join information_schema.tables using (table_schema, table_name)
       where table_schema = 'public' and column_name = 'pharmacy_id' and table_type = 'BASE TABLE'`,
      [own.id],
    )
    const filled = tables.filter(({ rows }) => Number(rows) > 0).map(({ name }) => name)
    expect(filled).toEqual(expect.arrayContaining(['branches', 'profiles', 'expenses', 'sales', 'cash_ledger', 'app_settings']))

    const { client } = stranger.director
    for (const { name, rows } of tables) {
      const read = await client.from(name).select().eq('pharmacy_id', own.id)
      expect(read.data ?? [], name).toEqual([])
      await client.from(name).update({ pharmacy_id: stranger.id }).eq('pharmacy_id', own.id)
      await client.from(name).delete().eq('pharmacy_id', own.id)
      const left = await owner.query(`select from ${name} where pharmacy_id = $1`, [own.id])
      expect(left.rows, name).toHaveLength(Number(rows))
    }
  })

  it('gets in through no embed and no procedure', async () => {
    const { client } = stranger.director
    const embedded = await client.from('branches').select('nom, expenses(miqdor), sales(naxt)')
    expect(embedded.data).toHaveLength(2)
    expect(JSON.stringify(embedded.data)).not.toMatch(/900|"miqdor"/)

    const removed = await client.rpc('audit_soft_delete', { _table_name: 'expenses', _record_id: expense, _reason: 'begona yozuv' })
    expect(removed.error).toMatchObject({ code: 'P0001', message: 'Yozuv topilmadi' })
  })
})
