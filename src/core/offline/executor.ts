import { backendClient } from '#/core/backend/client'
import type { OutboxPayload, OutboxRecord } from './outbox'

/** All that a record may write, whatever stands in it. */
const TABLES = [
  'sales',
  'expenses',
  'client_debts',
  'client_debt_payments',
  'supplier_transactions',
  'requests',
  'employee_bonuses',
  'campaign_transfers',
] as const

const PROCEDURES = [
  'apply_client_debt_payment',
  'record_motivation_sale',
  'record_motivation_return',
  'pay_motivation_bonus',
  'pay_motivation_bonus_to_debt',
  'transfer_branch_asset',
  'transfer_motivation_campaign',
] as const

type Table = (typeof TABLES)[number]

/** What has not left the phone by then must not arrive behind the next attempt, or after its author has corrected it. */
const LIMIT_MS = 20_000

/** Repeats a write that was made on the device. The record's id goes along, so that repeating it twice writes it once. */
export async function executeOutboxOperation(payload: OutboxPayload, record: OutboxRecord): Promise<void> {
  const { error, status } = await send(payload, record.id)
  if (error) throw Object.assign(error, { status })
}

function send(payload: OutboxPayload, id: string) {
  if (payload.mode === 'rpc') {
    const procedure = PROCEDURES.find((name) => name === payload.fn)
    if (!procedure) throw new Error(`RPC ruxsat etilmagan: ${payload.fn}`)
    return callProcedure(procedure, { ...payload.args, p_client_event_id: id })
  }
  if (payload.mode === 'insert') {
    const table = TABLES.find((name) => name === payload.table)
    if (!table) throw new Error(`Jadval ruxsat etilmagan: ${payload.table}`)
    return insertOnce(table, { ...payload.row, client_event_id: id })
  }
  throw new Error('Noto‘g‘ri offline operatsiya formati')
}

// The rows come from the device's database, where no compiler has seen them: the backend checks them.
function insertOnce(table: Table, row: Record<string, unknown>) {
  const write = backendClient.from(table).upsert(row as never, { onConflict: 'client_event_id', ignoreDuplicates: true })
  return write.abortSignal(AbortSignal.timeout(LIMIT_MS))
}

function callProcedure(procedure: string, args: Record<string, unknown>) {
  return backendClient.rpc(procedure as never, args as never).abortSignal(AbortSignal.timeout(LIMIT_MS))
}
