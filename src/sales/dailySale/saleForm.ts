import { type DayKey, formatYmd, parseYmd } from '#/core/days'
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
  const isRealDay = formatYmd(parseYmd(day)) === day
  return isRealDay ? { day, askedBranch: parameters.get('branch') ?? '' } : {}
}

/**
 * What the device keeps while it is being typed. The day goes along once there are amounts: taken up again after midnight, or
 * after a wrong tap, they are still the takings of that day.
 */
export function toDraft({ amounts, day }: SaleForm): Record<string, unknown> {
  const isTouched = Object.values(amounts).some((text) => text !== '')
  return isTouched ? { ...amounts, day } : amounts
}

export function takeUpDraft(form: SaleForm, draft: Record<string, unknown> | null): Partial<SaleForm> {
  const { day, ...amounts } = draft ?? {}
  return { amounts: { ...form.amounts, ...amounts }, ...(typeof day === 'string' && { day }) }
}

/** The amounts under the names of the stored row. */
export function toSaleValues({ haqiqiy_naxt: naxt, ...others }: SaleAmounts): SaleValues {
  return { naxt, ...others }
}
