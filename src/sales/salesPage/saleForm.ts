import { type DayKey, isValidIsoDate } from '#/core/days'
import type { CustomerReturnValue } from '../CustomerReturnFields'
import type { SALE_FIELDS, SaleValues } from '../saleFields'

export type SaleAmounts = Record<(typeof SALE_FIELDS)[number]['entryKey'], string>

export type SaleForm = {
  amounts: SaleAmounts
  /** Absent until the first amount: an untouched form goes along with the calendar. Empty when the user has cleared it. */
  day?: DayKey | ''
  /** The director's choice. */
  branchId: string
  customerReturn: CustomerReturnValue
  /** The address that the form has followed, and its branch as long as nobody knows whether it exists. */
  address: string
  askedBranch: string
}

export const emptySaleForm: SaleForm = {
  amounts: { haqiqiy_naxt: '', humo: '', uzkard: '', click: '', qora_kassa: '', uyga_pul: '', ortiqcha_summa: '' },
  branchId: '',
  customerReturn: { summa: '', employee_id: '', izoh: '' },
  address: '',
  askedBranch: '',
}

/** What the user enters. From the first amount on the day that he saw stays, also past midnight; looking at a branch is no entry. */
export function changeForm(form: SaleForm, entries: Partial<SaleForm>, today: DayKey): SaleForm {
  const isLook = entries.branchId !== undefined
  return { ...form, day: isLook ? form.day : (form.day ?? today), ...entries }
}

/** After a save the next sale begins, most likely of the same branch. */
export function startNextSale({ address }: SaleForm, branchId: string): SaleForm {
  return { ...emptySaleForm, address, branchId }
}

/**
 * A link to a day without sales names the day and the branch. Each is taken over once: the day at once, the branch when the
 * list is there, unless the user was faster.
 */
export function followAddress(form: SaleForm, address: string, branches?: readonly { id: string }[]): SaleForm {
  const followed = form.address === address ? form : { ...form, address, ...readAddress(address) }
  const { askedBranch } = followed
  if (!askedBranch || !branches) return followed
  const isKnown = branches.some((branch) => branch.id === askedBranch)
  return { ...followed, askedBranch: '', branchId: isKnown ? askedBranch : followed.branchId }
}

function readAddress(address: string): Partial<SaleForm> {
  const parameters = new URLSearchParams(address)
  const day = parameters.get('date') ?? ''
  return isValidIsoDate(day) ? { day, askedBranch: parameters.get('branch') ?? '' } : {}
}

type SaleDraft = Partial<SaleAmounts> & { __day?: DayKey }

export function toDraft({ amounts, day }: SaleForm): SaleDraft {
  return { ...amounts, __day: day }
}

/** The amounts are the takings of the day for which they were typed, whenever they are taken up again. */
export function takeUpDraft(form: SaleForm, { __day: day, ...amounts }: SaleDraft): Partial<SaleForm> {
  return { amounts: { ...form.amounts, ...amounts }, ...(day && { day }) }
}

/** The amounts under the names of the stored row. */
export function toSaleValues({ haqiqiy_naxt: naxt, ...others }: SaleAmounts): SaleValues {
  return { naxt, ...others }
}
