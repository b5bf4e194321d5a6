import { cancelBranchTransfer, reverseTransfer, softDeleteTransferPair } from '#/core/auditActions'
import { backendClient } from '#/core/backend/client'
import { correctBy } from '#/core/backend/correctRow'
import { toFriendlyError } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'
import { bookOnce, type Earlier } from '#/core/backend/storeOnce'
import { fmtSom } from '#/core/numberFormat'
import { collectDeviceInfo, type TransferLog, type TransferPair } from './transferModel'

/** `done` is what the user is told. With `earlier`, an attempt had arrived before: `done` is the amount that stands. */
export type TransferResult = { ok: true; done: string; earlier?: Earlier } | { ok: false; error: string }

/** What a change leaves in the rows of its transfer when this user has made it. */
type Trace = (userId: string) => Partial<TransferLog & { is_deleted: boolean }>

async function attempt(change: () => PromiseLike<unknown>, done: string, failure: string, trace?: Trace): Promise<TransferResult> {
  try {
    await withTimeout(change())
    return { ok: true, done }
  } catch (error) {
    const reason = toFriendlyError(error, failure)
    // Did only the answer get lost, that of this attempt or of an earlier one, for which this one was refused?
    if (trace && (await isStored(trace))) return { ok: true, done }
    return { ok: false, error: reason }
  }
}

/** Who has waited for the change in vain shall not wait as long again. */
const TRACE_MS = 5000

async function isStored(trace: Trace): Promise<boolean> {
  const { data: signedIn } = await backendClient.auth.getSession()
  const rows = backendClient
    .from('branch_asset_logs')
    .select('id')
    .match(trace(signedIn.session?.user.id ?? ''))
  const { data } = await withTimeout(rows, TRACE_MS).catch(() => ({ data: null }))
  return Boolean(data?.length)
}

export type TransferEntry = { from: string; to: string; amount: number; note: string }

/** The backend takes an id once, also when the entry was changed since. */
export async function askForTransfer(entry: TransferEntry, id: string, isRepeated: boolean): Promise<TransferResult> {
  const { from, to, amount, note } = entry
  const request = { _from_branch: from, _to_branch: to, _amount: amount, _note: note || null, _device_info: collectDeviceInfo() }
  try {
    const call = backendClient.rpc('transfer_branch_asset', { ...request, p_client_event_id: id }).throwOnError()
    const sent = await bookOnce(entry, call, () => readRequest(id), isRepeated)
    if (sent.earlier) return { ok: true, done: fmtSom(sent.stored.amount), earlier: sent.earlier }
    const { from_balance: balance } = (sent.answer.data ?? {}) as { from_balance?: number | null }
    const done = "So'rov yuborildi · Tasdiqlangach balanslar yangilanadi"
    return { ok: true, done: balance == null ? done : `${done}. Balans: ${fmtSom(balance)}` }
  } catch (error) {
    return { ok: false, error: toFriendlyError(error, 'Transfer xatolik') }
  }
}

async function readRequest(groupId: string): Promise<TransferEntry | null> {
  const rows = backendClient.from('branch_asset_logs').select('branch_id, counterparty_branch_id, amount, note')
  const { data } = await rows.eq('transfer_group_id', groupId).eq('type', 'transfer_out').limit(1).throwOnError()
  const [row] = data
  if (!row) return null
  return { from: row.branch_id, to: row.counterparty_branch_id ?? '', amount: row.amount, note: row.note ?? '' }
}

export const approveTransfer = (groupId: string) =>
  attempt(
    () => backendClient.rpc('approve_branch_transfer', { _group_id: groupId, _device_info: collectDeviceInfo() }).throwOnError(),
    'Transfer tasdiqlandi · balanslar yangilandi',
    'Tasdiqlashda xatolik',
    (approved_by) => ({ transfer_group_id: groupId, transfer_status: 'approved', approved_by }),
  )

export const rejectTransfer = (groupId: string, reason: string) =>
  attempt(
    () =>
      backendClient
        .rpc('reject_branch_transfer', { _group_id: groupId, _reason: reason, _device_info: collectDeviceInfo() })
        .throwOnError(),
    'Transfer rad etildi',
    'Rad etishda xatolik',
    () => ({ transfer_group_id: groupId, transfer_status: 'rejected', reject_reason: reason }),
  )

export const cancelTransfer = (groupId: string) =>
  attempt(
    () => cancelBranchTransfer(groupId, collectDeviceInfo()),
    'Transfer bekor qilindi',
    'Bekor qilishda xatolik',
    (cancelled_by) => ({ transfer_group_id: groupId, transfer_status: 'cancelled', cancelled_by }),
  )

export const giveBackTransfer = (groupId: string, reason: string) =>
  attempt(
    () => reverseTransfer(groupId, reason, collectDeviceInfo()),
    'Transfer qaytarildi · kompensatsiya yozuvi yaratildi',
    'Qaytarishda xatolik',
    (reversed_by) => ({ transfer_group_id: groupId, transfer_status: 'reversed', reversed_by }),
  )

export async function correctTransfer(pair: TransferPair, { from, to, amount, note }: TransferEntry): Promise<TransferResult> {
  const rows = { _out_log_id: pair.out_log_id ?? '', _in_log_id: pair.in_log_id ?? '' }
  const changes = { _new_amount: amount, _new_from_branch: from, _new_to_branch: to, _new_note: note || null }
  const _seen = { amount: pair.amount, branch_id: pair.from_branch_id, counterparty_branch_id: pair.to_branch_id, note: pair.note }
  return attempt(
    () => correctBy(backendClient.rpc('edit_transfer_pair', { ...rows, ...changes, _seen }).throwOnError()),
    'Transfer yangilandi',
    'Xatolik yuz berdi',
  )
}

export async function deleteTransfer({ out_log_id, in_log_id }: TransferPair, reason: string): Promise<TransferResult> {
  if (!out_log_id || !in_log_id) return { ok: false, error: "Transfer juftligi to'liq emas" }
  return attempt(
    () => softDeleteTransferPair(out_log_id, in_log_id, reason),
    "Transfer o'chirildi va audit jurnalga yozildi",
    'Xatolik',
    () => ({ id: out_log_id, is_deleted: true }),
  )
}
