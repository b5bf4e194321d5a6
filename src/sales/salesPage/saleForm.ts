import { type DayKey, isValidIsoDate } from '#/core/days'
import { toAmount } from '#/core/money'
import type { SalePayload } from '#/core/offline/pendingSales'
import { besideEntries, type DraftValues, splitDraft } from '#/core/ui/form/formDraft'
import type { CustomerReturnValue } from '../CustomerReturnFields'
import { SALE_FIELDS, type SaleValues } from '../saleFields'

export type SaleAmounts = Record<(typeof SALE_FIELDS)[number]['entryKey'], string>

export type SaleForm = {
  amounts: SaleAmounts
  /** Absent until the first amount: an untouched form goes along with the calendar. Empty when the user has cleared it. */
  day?: DayKey | ''
  /** The director's choice. */
  branchId: string
  customerReturn: CustomerReturnValue
  /** The id of a sale that still waits on this phone and is being put right. */
  corrects: string
  /** The address that the form has followed, and its branch as long as nobody knows whether it exists. */
  address: string
  askedBranch: string
}

export const emptySaleForm: SaleForm = {
  amounts: { haqiqiy_naxt: '', humo: '', uzkard: '', click: '', qora_kassa: '', uyga_pul: '', ortiqcha_summa: '' },
  branchId: '',
  customerReturn: { summa: '', employee_id: '', izoh: '' },
  corrects: '',
  address: '',
  askedBranch: '',
}

/**
 * What the user enters. From the first amount on the day that he saw stays, also past midnight; looking at a branch is no entry. A sale that is
 * put right stays in its place: with its amounts under another day, both would be sent.
 */
export function changeForm(form: SaleForm, entries: Partial<SaleForm>, today: DayKey): SaleForm {
  const { day = form.day, branchId = form.branchId } = entries
  const isElsewhere = form.corrects !== '' && (day !== form.day || branchId !== form.branchId)
  const kept = isElsewhere ? { ...startNextSale(form, branchId), day } : form
  const isLook = entries.branchId !== undefined
  return { ...kept, day: isLook ? kept.day : (kept.day ?? today), ...entries }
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

/** A sale that has not left the phone comes back into the fields. The one that is saved then takes its place. */
export function reopenSale({ row, customerReturn }: SalePayload): Partial<SaleForm> {
  const toText = (amount: unknown) => String(toAmount(amount) || '')
  const amounts = SALE_FIELDS.map(({ column, entryKey }) => [entryKey, toText(row[column])])
  const { summa, employee_id, izoh } = customerReturn ?? {}
  return {
    amounts: Object.fromEntries(amounts),
    day: row.sana,
    customerReturn: { summa: toText(summa), employee_id: employee_id ?? '', izoh: izoh ?? '' },
    corrects: row.id,
  }
}

/** What was typed and the day's sale does not hold. Only who corrects a sale has emptied the fields that are empty. */
export function listUnsaved({ amounts, corrects }: SaleForm, sale: SaleValues): { label: string; amount: number }[] {
  return SALE_FIELDS.filter(({ entryKey }) => amounts[entryKey] !== '' || corrects !== '')
    .map(({ column, label, entryKey }) => ({ label, amount: toAmount(amounts[entryKey]), stored: toAmount(sale[column]) }))
    .filter(({ amount, stored }) => amount !== stored)
}

/** All but the address, which is the page's own. What was paid back stands among the amounts too: alone it is worth a draft. */
export const toDraft = ({ amounts, address: _, askedBranch: __, ...others }: SaleForm): DraftValues => ({
  ...amounts,
  returned: others.customerReturn.summa,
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
