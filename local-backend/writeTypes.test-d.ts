import type { SupabaseClient } from '@supabase/supabase-js'
import type { Database } from '#/core/backend/database'

// Never run: compiling it is the test. A `@ts-expect-error` fails when its line compiles.

export async function rightQueries(client: SupabaseClient<Database>) {
  const expenses = await client.from('expenses').select('miqdor, branches(nom)').eq('source', 'director').throwOnError()
  expenses.data satisfies { miqdor: number; branches: { nom: string } }[]

  const leave = await client.from('leave_requests').select('status, profiles!user_id(ism), decider:profiles!decided_by(ism)').throwOnError()
  leave.data satisfies {
    status: 'kutilmoqda' | 'tasdiqlangan' | 'bekor' | 'auto_rejected'
    profiles: { ism: string }
    decider: { ism: string } | null
  }[]

  const assets = await client.from('branches').select('branch_assets(current_balance)').single().throwOnError()
  assets.data.branch_assets satisfies { current_balance: number } | null

  await client.rpc('avg_ustama', { _from: '2026-05-01', _to: '2026-05-31', _branch: null })
  const shiftDay = await client.rpc('smena_sana_preview', { _branch_id: '', _sana: '' }).throwOnError()
  shiftDay.data satisfies string
}

export async function wrongQueries(client: SupabaseClient<Database>) {
  const { data } = await client.from('expenses').select('miqdor, summa').throwOnError()
  // @ts-expect-error no such column
  data[0]?.miqdor satisfies number | undefined

  // @ts-expect-error no such column
  client.from('expenses').update({ summa: 1 })
  // @ts-expect-error a required column is missing
  client.from('expenses').insert({ miqdor: 1, sana: '2026-05-01' })
  // @ts-expect-error the backend sets this column itself
  client.from('expenses').insert({ branch_id: '', miqdor: 1, sana: '2026-05-01', is_deleted: true })
  // @ts-expect-error nobody writes the ledger
  client.from('cash_ledger').insert({})
  // @ts-expect-error no such role
  client.from('profiles').select().eq('role', 'director')
  // @ts-expect-error no such argument
  client.rpc('smena_sana_preview', { _branch: '', _sana: '' })
  // @ts-expect-error a trigger's helper is no procedure
  client.rpc('shift_day', {})
}
