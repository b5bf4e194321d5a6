import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { logFailure, withTimeout } from '#/core/backend/requests'
import { formatDateDmy } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import { executeOutboxOperation } from '#/core/offline/executor'
import type { OutboxPayload, OutboxRecord } from '#/core/offline/outbox'
import { notWritten, placeOf, type RefusedWords } from '#/core/offline/refusedWords'
import { isManagerOrDirector } from '#/core/session/roles'
import { notifyUntilRead } from '#/core/ui/toast'

type ExpensePayload = { row: Database['public']['Tables']['expenses']['Insert'] }

/** Sends an expense that waited on the device. Its author hears of it when the day's sale came first, and moved it into another shift. */
export async function sendQueuedExpense(payload: OutboxPayload, record: OutboxRecord): Promise<void> {
  await executeOutboxOperation(payload, record)
  await tellOtherDay((payload as ExpensePayload).row, record.id).catch((error) => logFailure('sendQueuedExpense', error))
}

async function tellOtherDay({ sana, miqdor, turi }: ExpensePayload['row'], id: string): Promise<void> {
  const stored = backendClient.from('expenses').select('sana').eq('client_event_id', id)
  const { data } = await withTimeout(stored.maybeSingle().throwOnError())
  if (!data || data.sana === sana) return
  const day = formatDateDmy(data.sana)
  const reason = `${fmtSom(miqdor)} (${turi}): ${formatDateDmy(sana)} savdosi undan oldin kiritilgan.`
  notifyUntilRead('info', `Xarajat ${day} smenasiga yozildi`, reason) // it comes while its author is at something else
}

/** For an expense whose page was closed before its author had an answer. */
export async function tellKeptExpense(payload: OutboxPayload): Promise<void> {
  const { miqdor, turi } = (payload as ExpensePayload).row
  const text = `Avval kiritilgan xarajat saqlangan: ${fmtSom(miqdor)} (${turi})`
  notifyUntilRead('info', text, 'Sahifa javobdan oldin yopilgan edi. Uni qayta kiritmang')
}

/** With day, sum and type: employees have no history in which they could look them up. */
export async function describeRefusedExpense(record: OutboxRecord, role?: string | null): Promise<RefusedWords> {
  const { row } = record.payload as ExpensePayload
  const entered = `${fmtSom(row.miqdor)} xarajat (${row.turi})`
  const advice = isManagerOrDirector(role) ? 'Xarajatni tekshiring.' : 'Direktorga ayting.'
  return { text: `${await placeOf(row)}: telefonda kiritilgan ${entered} ${notWritten(record)}. ${advice}` }
}
