import { type DayKey, isValidIsoDate } from '#/core/days'
import type { SalePayload } from '#/core/offline/pendingSales'
import { besideEntries, type DraftValues, splitDraft } from '#/core/ui/form/formDraft'
import type { CustomerReturnValue } from '../CustomerReturnFields'
import type { SALE_FIELDS, SaleValues } from '../saleFields'

export type SaleAmounts = Record<(typeof SALE_FIELDS)[number]['entryKey'], string>

export type SaleForm = {
  amounts: SaleAmounts
  /** Absent until the first amount: an untouched form goes along with the calendar. Empty when the user has cleared it. */
  day?: DayKey | ''
  /** The director's choice. */
  branchId: string
  /** Absent until the user enters one, or empties that of a sale which he enters anew. */
  customerReturn?: CustomerReturnValue
  /** The address that the form has followed, and its branch as long as nobody knows whether it exists. */
  address: string
  askedBranch: string
}

export const emptySaleForm: SaleForm = {
  amounts: { haqiqiy_naxt: '', humo: '', uzkard: '', click: '', qora_kassa: '', uyga_pul: '', ortiqcha_summa: '' },
  branchId: '',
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

export type ShownSale = SaleForm & { customerReturn: CustomerReturnValue }

/**
 * The form with what customers got back. Who enters a sale anew that still waits on the phone finds its return again with the first amount:
 * it would go with the sale that is replaced.
 */
export function withReturn(form: SaleForm, waiting?: SalePayload): ShownSale {
  const hasAmount = Object.values(form.amounts).some(Boolean)
  const { summa = '', employee_id, izoh } = (hasAmount && !waiting?.isSaleStored && waiting?.customerReturn) || {}
  return { ...form, customerReturn: form.customerReturn ?? { summa: String(summa), employee_id: employee_id ?? '', izoh: izoh ?? '' } }
}

/** All but the address, which is the page's own. What was paid back stands among the amounts too: alone it is worth a draft. */
export const toDraft = ({ amounts, address: _, askedBranch: __, ...others }: SaleForm): DraftValues => ({
  ...amounts,
  returned: others.customerReturn?.summa,
  ...besideEntries(others),
})

/** The amounts are the takings of the branch and the day for which they were typed, whenever they are taken up again. */
export function takeUpDraft({ address }: SaleForm, draft: DraftValues): SaleForm {
  const [{ returned: _, ...amounts }, others] = splitDraft<SaleAmounts & { returned: string }, SaleForm>(draft)
  return { ...emptySaleForm, address, ...others, amounts: { ...emptySaleForm.amounts, ...amounts } }
}

/** The amounts under the names of the stored row. */
export function toSaleValues({ haqiqiy_naxt: naxt, ...others }: SaleAmounts): SaleValues {
  return { naxt, ...others }
}
