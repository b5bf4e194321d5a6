import type { DayKey } from '#/core/days'
import { isDirector, type Role } from '#/core/session/roles'
import { besideEntries, type DraftValues, splitDraft } from '#/core/ui/form/formDraft'
import { isEmployeeLoanExpenseType } from '#/payroll/employeeLoanAccounting'
import { parseSourceBranch, type SourceBranch } from '#/sales/sourceBranch'

export type ExpenseForm = {
  /** The choice in `SourceBranchSelect`; empty as long as nobody has chosen. */
  source: string
  /** For whom the director spends his own money, when he belongs to no branch. */
  branchId: string
  turi: string
  /** A type of the pharmacy's own is typed in place of a choice. */
  isOwnCategory: boolean
  customCategory: string
  /** Digits with at most one decimal point. */
  miqdor: string
  /** Absent until the user chooses one: the form goes along with the calendar. */
  day?: DayKey
  sabab: string
  /** The fields that say whether they are right. */
  checked: readonly ('turi' | 'miqdor')[]
}

export const emptyExpenseForm: ExpenseForm = {
  source: '',
  branchId: '',
  turi: '',
  isOwnCategory: false,
  customCategory: '',
  miqdor: '',
  sabab: '',
  checked: [],
}

const DEFAULT_EXPENSE_CATEGORIES = ['Ijara', 'Oylik', 'Transport', 'Kommunal', 'Boshqa']

/** The usual types, then those that the pharmacy has used. */
export function expenseCategories(used: readonly (string | null)[]): string[] {
  return [...new Set([...DEFAULT_EXPENSE_CATEGORIES, ...used.flatMap((category) => category || [])])]
}

/** The books know "Oylik" and "Bonus" by their capital letter: "oylik" would be no wages to them, and colleagues would read it. */
const capitalized = (type: string) => type.charAt(0).toUpperCase() + type.slice(1)

export type Spender = { id: string | null; role: Role; branchId: string | null }

/** From what the spender may choose the source. */
export const sourceLimitsOf = ({ role, branchId }: Spender) => ({
  lockedBranchId: isDirector(role) ? null : branchId,
  hideDirector: role === 'xodim',
})

/** Only the director has to choose: everybody else begins with the money of his branch. */
export const sourceOf = ({ source }: Pick<ExpenseForm, 'source'>, { role, branchId }: Spender): string =>
  source || (isDirector(role) ? '' : (branchId ?? ''))

/** Whose money it is, and which branch it was spent for. Only the director spends for branches other than his own. */
export function spendingOf(form: Pick<ExpenseForm, 'source' | 'branchId'>, spender: Spender) {
  const chosen = parseSourceBranch(sourceOf(form, spender))
  const ofDirector = chosen.source === 'branch' ? chosen.branchId : spender.branchId || form.branchId || null
  const branchId = isDirector(spender.role) ? ofDirector : spender.branchId
  return { source: chosen.source, branchId, isForeign: chosen.source === 'branch' && chosen.branchId !== branchId }
}

/** His own money says nothing about the branch: who belongs to none has to name it. */
export const namesBranch = (form: Pick<ExpenseForm, 'source'>, { role, branchId }: Spender): boolean =>
  isDirector(role) && !branchId && parseSourceBranch(form.source).source === 'director'

export type NewExpense = {
  branch_id: string
  miqdor: number
  sabab: string | null
  turi: string
  sana: DayKey
  source: SourceBranch['source']
  created_by: string | null
}

export type Refusal = { field: 'source' | 'branch' | 'turi' | 'miqdor' | 'day'; title: string; text: string }

/** What the form would store, or its first mistake. */
export function readExpense(form: ExpenseForm, spender: Spender, today: DayKey): NewExpense | Refusal {
  const { source, branchId, isForeign } = spendingOf(form, spender)
  const turi = form.isOwnCategory ? capitalized(form.customCategory.trim()) : form.turi
  const miqdor = Number(form.miqdor)
  const sana = form.day ?? today

  if (spender.role === 'xodim' && source !== 'branch') return forbid('Xodim "Direktordan" chiqim qila olmaydi')
  if (!branchId) return refuse(namesBranch(form, spender) ? 'branch' : 'source', 'Filialni tanlang yoki "Direktordan"ni tanlang')
  if (isForeign) return forbid("Faqat o'z filialingiz uchun chiqim kirita olasiz")
  if (!turi) return refuse('turi', 'Xarajat turini tanlang')
  // It would pass for the note of a loan, which moves no money and stands in no list.
  if (isEmployeeLoanExpenseType(turi)) return refuse('turi', 'Xodimga qarz «Xodim qarzlari» sahifasida beriladi')
  if (!(miqdor > 0)) return refuse('miqdor', "Miqdor 0 dan katta bo'lishi kerak")
  if (!sana) return refuse('day', 'Sanani tanlang')
  if (sana > today) return refuse('day', 'Kelajak sanasi tanlanmaydi')
  return { branch_id: branchId, miqdor, sabab: form.sabab.trim() || null, turi, sana, source, created_by: spender.id }
}

const refuse = (field: Refusal['field'], text: string): Refusal => ({ field, title: 'Xatolik', text })
const forbid = (text: string): Refusal => ({ field: 'source', title: "Ruxsat yo'q", text })

/** `day`: the one that the form shows, for it may be taken up after midnight. */
export const toDraft = ({ source, branchId, isOwnCategory, checked: _, ...entries }: ExpenseForm, day: DayKey): DraftValues => ({
  ...entries,
  ...besideEntries({ source, branchId, isOwnCategory, day }),
})

export function takeUpDraft(draft: DraftValues, { role }: Pick<Spender, 'role'>): ExpenseForm {
  const [entries, { formBranchId, ...beside }] = splitDraft<ExpenseForm, ExpenseForm & { formBranchId: string }>(draft)
  // Drafts of an earlier release have a branch in place of the source, and nothing for the director's money. A manager is told that his
  // choice has not come back, as of one that is not offered any more.
  const source = formBranchId || (role === 'menejer' ? 'unknown' : '')
  return { ...emptyExpenseForm, source, ...entries, ...beside }
}
