import { backendClient } from '#/core/backend/client'
import { correctBy } from '#/core/backend/correctRow'
import type { Database, Json } from '#/core/backend/database'
import { logFailure, withTimeout } from '#/core/backend/requests'

/*
 * Corrections and deletions of money records. The backend checks the right, changes the rows and writes the journal in one
 * step; its refusal is thrown as it is worded there.
 */

type Changes = Record<string, Json>

/** So many letters at least has the reason that somebody gives. */
export const MIN_REASON = 5

export async function softDeleteWithReason(table: string, recordId: string, reason: string): Promise<void> {
  await backendClient.rpc('audit_soft_delete', { _table_name: table, _record_id: recordId, _reason: reason }).throwOnError()
}

/** The same for whoever may have to press twice: a record that an earlier attempt has deleted is no failure. */
export async function softDeleteOnce(
  table: SoftDeleted,
  recordId: string,
  reason: string,
  remove = (id: string, why: string) => softDeleteWithReason(table, id, why),
): Promise<void> {
  try {
    await withTimeout(remove(recordId, reason))
  } catch (error) {
    if (!(await isDeleted(table, recordId).catch(() => false))) throw error
  }
}

/** `seen` is what the form has shown. Answers what the backend tells of the changed record. */
export async function editWithReason(table: string, recordId: string, changes: Changes, reason: string, seen: Changes): Promise<Json> {
  const edit = { _table_name: table, _record_id: recordId, _changes: changes, _reason: reason, _seen: seen }
  return (await correctBy(backendClient.rpc('audit_edit', edit).throwOnError())).data
}

export async function softDeleteCommitment(commitmentId: string, reason: string): Promise<void> {
  await backendClient.rpc('audit_soft_delete_commitment', { _commitment_id: commitmentId, _reason: reason }).throwOnError()
}

/** The two sides of a transfer between branches go together. */
export async function softDeleteTransferPair(outLogId: string, inLogId: string, reason: string): Promise<void> {
  await backendClient.rpc('delete_transfer_pair', { _out_log_id: outLogId, _in_log_id: inLogId, _reason: reason }).throwOnError()
}

export async function softDeleteSalaryPayment(paymentId: string, reason: string): Promise<void> {
  await backendClient.rpc('audit_soft_delete_salary', { _payment_id: paymentId, _reason: reason }).throwOnError()
}

export async function editSalaryPayment(paymentId: string, changes: Changes, reason: string, seen: Changes): Promise<void> {
  const edit = { _payment_id: paymentId, _changes: changes, _reason: reason, _seen: seen }
  await correctBy(backendClient.rpc('audit_edit_salary', edit).throwOnError())
}

export async function cancelBranchTransfer(groupId: string, deviceInfo: Json = null): Promise<void> {
  await backendClient.rpc('cancel_branch_transfer', { _group_id: groupId, _device_info: deviceInfo }).throwOnError()
}

export async function reverseTransfer(groupId: string, reason: string, deviceInfo: Json = null): Promise<void> {
  await backendClient.rpc('reverse_branch_transfer', { _group_id: groupId, _reason: reason, _device_info: deviceInfo }).throwOnError()
}

export type SoftDeleted =
  | 'customer_returns'
  | 'doctor_bonus_commitments'
  | 'doctor_bonus_payments'
  | 'employee_loans'
  | 'expenses'
  | 'salary_payments'
  | 'srog_sales'
  | 'supplier_transactions'

/** A deletion that got no answer may have arrived, and the next one is refused for that reason. */
export async function isDeleted(table: SoftDeleted, recordId: string): Promise<boolean> {
  const { data } = await withTimeout(backendClient.from(table).select('is_deleted').eq('id', recordId).maybeSingle().throwOnError())
  return data?.is_deleted === true
}

type AuditEntry = Pick<Database['public']['Tables']['audit_log']['Insert'], 'action' | 'table_name' | 'record_id' | 'details'>

/** Notes in the journal what the signed-in user has done. The deed itself stands already, so a failure only goes to the log. */
export async function writeAudit(entry: AuditEntry): Promise<void> {
  try {
    const { data } = await backendClient.auth.getSession()
    const row = { ...entry, user_id: data.session?.user.id }
    await withTimeout(backendClient.from('audit_log').insert(row).throwOnError())
  } catch (error) {
    logFailure('writeAudit', error)
  }
}
