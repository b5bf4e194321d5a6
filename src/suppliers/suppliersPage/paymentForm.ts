import type { DayKey } from '#/core/days'
import { toAmount } from '#/core/money'
import { besideEntries, type DraftValues, splitDraft } from '#/core/ui/form/formDraft'
import type { PaymentSource } from '#/sales/paymentPermissions'
import { offeredId } from './entryDialog'

/** What the user has typed and chosen. */
export type PaymentForm = {
  supplierId: string
  source?: PaymentSource
  branchId: string
  miqdor: string
  sabab: string
}

export const emptyPaymentForm: PaymentForm = { supplierId: '', branchId: '', miqdor: '', sabab: '' }

type Offered = {
  suppliers: readonly { id: string }[]
  sources: readonly PaymentSource[]
  branches: readonly { id: string }[]
  /** Of everybody but the director. */
  ownBranch?: { id: string }
}

/** What the form would pay. Where nothing was chosen, or what is offered no more, it chooses itself as far as only one thing can be meant. */
export function readPayment(form: PaymentForm, { suppliers, sources, branches, ownBranch }: Offered) {
  const payment_source = sources.find((source) => source === form.source) ?? sources[0] ?? 'branch'
  const [only] = branches.length === 1 ? branches : []
  const branchId = only?.id ?? (offeredId(branches, form.branchId) || offeredId(branches, ownBranch?.id))
  return {
    supplier_id: offeredId(suppliers, form.supplierId),
    miqdor: toAmount(form.miqdor),
    sabab: form.sabab,
    branch_id: payment_source === 'director' ? null : branchId || null,
    payment_source,
  }
}

export type Payment = ReturnType<typeof readPayment>

/** What the user had chosen and is offered no more. */
export const lostChoices = ({ source, branchId, supplierId }: PaymentForm, { payment_source, branch_id, supplier_id }: Payment) => [
  source !== undefined && payment_source !== source && "To'lov manbai",
  payment_source !== 'director' && branchId !== '' && branch_id !== branchId && 'Filial',
  supplier_id !== supplierId && 'Distribyutor',
]

/** Click pays no more than it holds, while the till of a branch may fall below 0. Null are funds that nobody knows. */
export const isShortOfClick = (source: PaymentSource, funds: number | null, amount: number): boolean =>
  source === 'click' && funds !== null && amount > 0 && amount > funds

/** With the branch and the day that the form shows: they may be others when it is taken up. */
export const toDraft = ({ supplierId, source, branchId, ...entries }: PaymentForm, { branch_id }: Payment, date: DayKey): DraftValues => ({
  ...entries,
  ...besideEntries({ supplierId, source, branchId: branchId || branch_id || '', date }),
})

export function takeUpDraft(draft: DraftValues): { form: PaymentForm; date?: DayKey } {
  const [entries, { date, ...chosen }] = splitDraft<PaymentForm, PaymentForm & { date: DayKey }>(draft)
  return { form: { ...emptyPaymentForm, ...entries, ...chosen }, date }
}
