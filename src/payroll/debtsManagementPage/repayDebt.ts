import { isDeleted } from '#/core/auditActions'
import { backendClient } from '#/core/backend/client'
import { NOT_ALLOWED, toFriendlyError } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'
import type { Attempt, Earlier } from '#/core/backend/storeOnce'
import { type DayKey, todayYmd } from '#/core/days'
import { sumMoney } from '#/core/money'
import { formatUz } from '#/core/numberFormat'
import { uuid } from '#/core/uuid'
import { type RepayTarget, splitRepayment } from './employeeDebts'

/** Without a chosen day it is today: the entry stays the same when it is tried again after midnight. */
export type Repayment = { userId: string; amount: number; note: string; day: DayKey | '' }
/** `title` alone for a mistake of the user, with `error` for a failure. */
export type Result = { ok: true } | { ok: false; title: string; error?: string }
type Refusal = Extract<Result, { ok: false }>
/** With `earlier`, an attempt had arrived before: `amount` is what stands. */
type RepaymentResult = { ok: true; amount: number; earlier?: Earlier } | Refusal

const refuse = (title: string, error?: string): Refusal => ({ ok: false, title, error })

/** Books a repayment on the employee's loans, the oldest first. `id` becomes that of the first row. */
export async function repayDebt(
  { amount, note, day }: Repayment,
  target: RepayTarget | undefined,
  userId: string | undefined,
  { id, isRepeated }: Attempt,
): Promise<RepaymentResult> {
  if (!target) return refuse('Xato', 'Faol qarz topilmadi')
  // An earlier attempt may have arrived without an answer. The loans are smaller by it then, and the checks below would refuse it.
  const findArrived = async () => (isRepeated ? withTimeout(readAmount(id)) : 0)
  try {
    const arrived = await findArrived()
    if (arrived) return { ok: true, amount: arrived, earlier: arrived === amount ? 'same' : 'changed' }
    if (amount <= 0) return refuse("Summa noto'g'ri")
    if (amount > target.totalRemaining) return refuse(`Maksimal ${formatUz(target.totalRemaining)} so'm`)

    const rows = splitRepayment(amount, target).map(({ loan, part }, position) => ({
      id: position === 0 ? id : uuid(),
      loan_id: loan.id,
      user_id: target.userId,
      branch_id: target.branchId,
      amount: part,
      note: note || null,
      payment_date: day || todayYmd(),
      created_by: userId,
    }))
    if (rows.length === 0) return refuse('Xato', 'Faol qarz topilmadi')
    await withTimeout(backendClient.from('employee_debt_payments').insert(rows).throwOnError())
    return { ok: true, amount }
  } catch (error) {
    const arrived = await findArrived().catch(() => 0)
    if (arrived) return { ok: true, amount: arrived, earlier: arrived === amount ? undefined : 'changed' }
    return refuse('Xato', toFriendlyError(error))
  }
}

/** The sum of a repayment by its first row: all its rows are of one moment. 0 when it is not there. */
async function readAmount(id: string): Promise<number> {
  const read = () => backendClient.from('employee_debt_payments').select('amount, user_id, created_at')
  const { data: first } = await read().eq('id', id).maybeSingle().throwOnError()
  if (!first) return 0
  const { data } = await read().eq('user_id', first.user_id).eq('created_at', first.created_at).throwOnError()
  return sumMoney(data.map(({ amount }) => amount))
}

/** Takes a loan back. What cash it took returns by itself. */
export async function deleteLoan(
  loanId: string,
  reason: string,
  userId: string | undefined,
  { isRepeated }: Pick<Attempt, 'isRepeated'>,
): Promise<Result> {
  const deletion = { is_deleted: true, deleted_at: new Date().toISOString(), deleted_by: userId, delete_reason: reason }
  try {
    const { data } = await withTimeout(backendClient.from('employee_loans').update(deletion).eq('id', loanId).select('id').throwOnError())
    // Who has no right to it changes no row, and gets no error either. Nor does who has deleted it already.
    if (data.length > 0 || (isRepeated && (await isDeleted('employee_loans', loanId)))) return { ok: true }
    return refuse('Xato', NOT_ALLOWED)
  } catch (error) {
    return refuse('Xato', toFriendlyError(error))
  }
}

/** Takes a repayment back, with all its parts. */
export async function deleteRepayment(id: string, reason: string): Promise<void> {
  const deletion = backendClient.rpc('delete_employee_repayment', { _payment_id: id, _reason: reason })
  await withTimeout(deletion.throwOnError()).catch(async (error) => {
    // An earlier attempt may have arrived without its answer.
    if ((await withTimeout(readAmount(id))) > 0) throw error
  })
}
