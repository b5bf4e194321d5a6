import { backendClient } from '#/core/backend/client'
import { NO_CONNECTION, toFriendlyError } from '#/core/backend/errors'
import { logFailure, withTimeout } from '#/core/backend/requests'
import { type Attempt, type Earlier, isChanged, refuseDeleted, storeOnce } from '#/core/backend/storeOnce'
import { type DayKey, todayYmd } from '#/core/days'
import { sendNotices } from '#/core/notices'
import { formatUz } from '#/core/numberFormat'
import { rememberHalfDone } from '#/core/rememberHalfDone'
import { sendSaleFirst } from '#/sales/sendSaleFirst'
import { parseSourceBranch } from '#/sales/sourceBranch'

/** Who gets a bonus, and his branch. */
export type BonusEmployee = { user_id: string; ism: string; branch_id: string | null }

export type BonusEntry = {
  userId: string
  amount: number
  note: string
  /** None when the user has chosen none: it is today then, and the entry stays the same when it is tried again after midnight. */
  day: DayKey | null
  /** Of `SourceBranchSelect`. */
  source: string
}

type Bonus = { amount: number; note: string | null }
/** With `earlier`, an attempt had arrived before: that one stands. */
type Result = { ok: true; amount: number; earlier?: Earlier } | { ok: false; error: string }

/** The first mistake of an entry, or ''. */
function findMistake({ amount }: BonusEntry, employee: BonusEmployee, giverId: string | undefined): string {
  if (!(amount > 0)) return "Summani to'g'ri kiriting"
  if (!employee.branch_id) return 'Filial topilmadi'
  return giverId ? '' : 'Foydalanuvchi topilmadi'
}

/**
 * A bonus without an expense is taken back: its giver was told of no success, and the form still offers him what he has typed. The backend
 * keeps one that has an expense.
 */
const halfGiven = rememberHalfDone<{ ism: string; giverId: string | undefined }>('employee_bonuses', async (id, { ism, giverId }) => {
  await takeBackBonus(id)
  const bonus = await withTimeout(findBonus(id))
  if (!bonus) return
  // Else he would give it anew.
  await sendNotices([giverId], {
    title: `Bonus berilgan — ${ism}`,
    message: `Aloqa uzilganda yuborilgan ${formatUz(bonus.amount)} so'm bonus saqlangan. Uni qayta bermang.`,
    type: 'salary',
    link: '/salary',
  })
})
export const takeBackBonuses = halfGiven.settleAll

async function takeBackBonus(id: string): Promise<void> {
  await withTimeout(backendClient.from('employee_bonuses').delete().eq('id', id).throwOnError())
}

/** A bonus is two records: itself, and the expense that pays it. Both carry the entry's id, so another try completes them. */
export async function giveBonus(
  entry: BonusEntry,
  employee: BonusEmployee,
  giverId: string | undefined,
  { id, isRepeated }: Attempt,
): Promise<Result> {
  const mistake = findMistake(entry, employee, giverId)
  const { user_id, branch_id } = employee
  if (mistake || !branch_id) return { ok: false, error: mistake }

  const { source, branchId } = parseSourceBranch(entry.source)
  await halfGiven.begin(id, { ism: employee.ism, giverId })
  const typed = { amount: entry.amount, note: entry.note || null }
  const row = { id, client_event_id: id, user_id, branch_id, given_by: giverId, ...typed }
  try {
    if (source === 'branch') await sendSaleFirst(branchId ?? branch_id)
    const bonus = await storeOnce(insertBonus(row), () => findBonus(id), isRepeated)
    const expense = {
      branch_id: branchId ?? branch_id,
      miqdor: bonus.amount,
      turi: 'Bonus',
      sabab: `Bonus: ${employee.ism}${bonus.note ? ` — ${bonus.note}` : ''}`,
      sana: entry.day ?? todayYmd(),
      source,
      created_by: giverId,
      client_event_id: id,
    }
    const { wasThere, ...stored } = await payBonus(expense, id, isRepeated)
    halfGiven.end(id)
    if (isChanged(typed, bonus) || isChanged(expense, stored)) return { ok: true, amount: bonus.amount, earlier: 'changed' }
    return { ok: true, amount: bonus.amount, earlier: wasThere ? 'same' : undefined }
  } catch (error) {
    halfGiven.letGo(id)
    return { ok: false, error: toFriendlyError(error, 'Xatolik yuz berdi') }
  }
}

async function insertBonus(row: Bonus & { id: string; user_id: string; branch_id: string; given_by?: string; client_event_id: string }) {
  return (await backendClient.from('employee_bonuses').insert(row).select('amount, note').single().throwOnError()).data
}

async function findBonus(id: string): Promise<Bonus | null> {
  return (await backendClient.from('employee_bonuses').select('amount, note').eq('id', id).maybeSingle().throwOnError()).data
}

type Expense = { branch_id: string; miqdor: number; turi: string; sabab: string; sana: DayKey; source: 'branch' | 'director' }

/** A bonus that nobody pays must not stand: when its expense is refused, it is taken back. */
async function payBonus(expense: Expense & { created_by?: string; client_event_id: string }, id: string, isRepeated: boolean) {
  try {
    return await storeOnce(insertExpense(expense), () => findExpense(id), isRepeated)
  } catch (error) {
    // Without an answer it may have been paid, and the next try finds out.
    if (toFriendlyError(error) !== NO_CONNECTION) {
      await takeBackBonus(id).catch((failure) => logFailure('giveBonus: take back', failure))
    }
    throw error
  }
}

async function insertExpense(expense: Expense & { created_by?: string; client_event_id: string }) {
  const { data } = await backendClient.from('expenses').insert(expense).select('branch_id, source').single().throwOnError()
  return { ...data, wasThere: false }
}

async function findExpense(id: string) {
  const expenses = backendClient.from('expenses').select('branch_id, source, is_deleted')
  const { data } = await expenses.eq('client_event_id', id).maybeSingle().throwOnError()
  if (!data) return null
  const { is_deleted, ...expense } = data
  refuseDeleted({ is_deleted }, id)
  return { ...expense, wasThere: true }
}
