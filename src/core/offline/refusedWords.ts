import { toFriendlyError } from '#/core/backend/errors'
import { logFailure } from '#/core/backend/requests'
import { formatDateDmy } from '#/core/days'
import { readBranchName } from '#/core/query/referenceData'
import type { OutboxOperation, OutboxRecord } from './outbox'

/** What its author reads of a refused record, under the backend's reason. */
export type RefusedWords = {
  text: string
  /** In place of the bare reason. */
  title?: string
  /** What he can do about it. */
  action?: { label: string; run: () => Promise<void> }
}
/** The words may depend on what a reader of this role can do. */
export type DescribeRefused = (record: OutboxRecord, role?: string | null) => RefusedWords | Promise<RefusedWords>

const descriptions = new Map<OutboxOperation, DescribeRefused>()
export const setRefusedWords = (kind: OutboxOperation, describe: DescribeRefused): void => void descriptions.set(kind, describe)

export async function describeRefused(record: OutboxRecord, role?: string | null): Promise<RefusedWords> {
  const unnamed = { text: 'Telefonda kiritilgan yozuv saqlanmadi.' }
  try {
    return (await descriptions.get(record.operation_type)?.(record, role)) ?? unnamed
  } catch (error) {
    logFailure('describeRefused', error)
    return unnamed
  }
}

/** Why the backend does not take the record, as far as it has words for its author. */
export const reasonOf = ({ last_error, error_code }: OutboxRecord): string =>
  toFriendlyError({ message: last_error, code: error_code }, 'Server yozuvni qabul qilmadi')

/** How a refused record's words begin: its author may have covered in another branch that day. */
export async function placeOf({ branch_id, sana }: { branch_id?: string | null; sana?: string | null }): Promise<string> {
  return [await readBranchName(branch_id), formatDateDmy(sana)].filter(Boolean).join(', ')
}

/** How a refused record's words end: what may be in the books already must not be entered once more. */
export const notWritten = (record: OutboxRecord) => (record.may_be_stored ? "yozilmagan bo'lishi mumkin" : 'yozilmadi')
