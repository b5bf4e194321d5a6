import { createClient } from '@supabase/supabase-js'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { openTestDatabase } from '../../testDatabase.ts'
import { restHandler } from '../rest.ts'

// What the application asks of the real tables. They are empty here: a missing or a second key between two tables shows all the same.

let close: () => Promise<void>
let handle: ReturnType<typeof restHandler>
const client = createClient('http://backend.test', 'key', {
  auth: { persistSession: false, autoRefreshToken: false },
  global: { fetch: (input, init) => handle(new Request(input, init), { role: 'service_role' }) },
})

beforeAll(async () => {
  const opened = await openTestDatabase()
  close = opened.close
  handle = restHandler(opened.database)
})
afterAll(() => close())

describe('embeds', () => {
  test.each([
    ['expenses', 'id, branches(nom)'],
    ['expenses', 'id, branches!expenses_branch_id_fkey(nom)'],
    ['client_debts', '*, branches(nom)'],
    ['doctors', '*, branches(nom)'],
    ['client_debt_payments', '*, client_debts(client_name)'],
    ['supplier_transactions', '*, suppliers(nom)'],
    ['supplier_transactions', 'id, suppliers:supplier_id(nom)'],
    ['motivation_payouts', '*, motivation_campaigns(medicine_name)'],
    ['profiles', '*, branches:branch_id(nom)'],
    ['profiles', 'ism, branches:branch_id(nom,off_days)'],
    ['leave_requests', '*, profiles!user_id(ism), decider:profiles!decided_by(ism)'],
    ['leave_requests', '*, profiles:user_id(ism), decider:decided_by(ism)'],
  ])('%s: %s', async (table, columns) => {
    expect(await client.from(table).select(columns)).toMatchObject({ data: [], error: null })
  })
})

describe('conflict targets', () => {
  test.each([
    ['app_settings', 'pharmacy_id,key'],
    ['app_clients', 'user_id,device_id'],
    ['notification_preferences', 'user_id'],
    ['printer_devices', 'user_id,device_id,branch_id'],
    ['user_permissions', 'user_id,permission_key'],
    ['expired_products', 'branch_id,year,month'],
    ['sales', 'id'],
    ['attendance_gps_consents', 'user_id,version'],
    ['sales', 'client_event_id'],
    ['expenses', 'client_event_id'],
    ['client_debts', 'client_event_id'],
    ['client_debt_payments', 'client_event_id'],
    ['supplier_transactions', 'client_event_id'],
    ['requests', 'client_event_id'],
    ['employee_bonuses', 'client_event_id'],
    ['campaign_transfers', 'client_event_id'],
  ])('%s: %s', async (table, onConflict) => {
    expect((await client.from(table).upsert([], { onConflict, ignoreDuplicates: true })).error).toBeNull()
  })
})
