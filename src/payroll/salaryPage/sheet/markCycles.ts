import { backendClient } from '#/core/backend/client'
import { type Outcome, outcomeOf } from '#/core/backend/outcome'

export type Marking = { ids: string[]; paid: boolean; note: string }

/** Says that cycles were paid outside the books, or takes that back. No money moves. */
export const markCyclesPaid = ({ ids, paid, note }: Marking): Promise<Outcome> =>
  outcomeOf(backendClient.rpc('mark_cycles_paid', { _ids: ids, _paid: paid, _note: note.trim() || null }).throwOnError())
