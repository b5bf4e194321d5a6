import type { Database } from '#/core/backend/database'
import { formatDateDmy } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import type { OutboxRecord } from '#/core/offline/outbox'
import { notWritten, type RefusedWords } from '#/core/offline/refusedWords'
import { isManagerOrDirector } from '#/core/session/roles'

type ExpensePayload = { row: Database['public']['Tables']['expenses']['Insert'] }

/** Employees have no history in which they could look it up. */
export async function describeRefusedExpense(record: OutboxRecord, role?: string | null): Promise<RefusedWords> {
  const { sana, miqdor, turi } = (record.payload as ExpensePayload).row
  const advice = isManagerOrDirector(role) ? 'Xarajatni tekshiring.' : 'Direktorga ayting.'
  return { text: `${formatDateDmy(sana)}: telefonda kiritilgan ${fmtSom(miqdor)} xarajat (${turi}) ${notWritten(record)}. ${advice}` }
}
