import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { NO_CONNECTION } from '#/core/backend/errors'
import type { Attempt } from '#/core/backend/storeOnce'
import { toAmount } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import { listUnanswered } from '#/core/query/unanswered'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { DraftRecoveryBanner } from '#/core/ui/form/DraftRecoveryBanner'
import { Field } from '#/core/ui/form/Field'
import { FormAttentionMessage } from '#/core/ui/form/FormAttentionMessage'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { SignaturePad } from '#/core/ui/form/SignaturePad'
import { Textarea } from '#/core/ui/form/Textarea'
import { useFormDraft } from '#/core/ui/form/useFormDraft'
import { ValidationIcon } from '#/core/ui/form/ValidationIcon'
import { validatePositiveAmount } from '#/core/ui/form/validators'
import { Loaded } from '#/core/ui/Loaded'
import { notify, showError } from '#/core/ui/toast'
import { PaidMeanwhile } from '#/sales/PaidMeanwhile'
import { SmenaWarningBanner } from '#/sales/SmenaWarningBanner'
import { Overdraft } from '#/sales/TillWarning'
import { useSmenaSanaPreview } from '#/sales/useSmenaSanaPreview'
import { supplierTxQuery } from '../ledger/ledgerQuery'
import type { EntryDialogProps } from './entryDialog'
import { BranchField, DayField, SupplierField } from './entryFields'
import { PaymentSourcePicker, SUPPLIER_PAYMENT_SOURCE_CARDS } from './PaymentSourcePicker'
import { fundsOf, paymentBalancesQuery } from './paymentBalances'
import { emptyPaymentForm, isShortOfClick, lostChoices, type PaymentForm, readPayment, takeUpDraft, toDraft } from './paymentForm'
import { useEntryDay } from './useEntryDay'
import type { PaymentOutcome, PaymentPaper, SupplierPaymentInput } from './useLedgerActions'
import { useSupplierPaymentPermission } from './useSupplierPaymentPermission'

type SupplierPaymentDialogProps = EntryDialogProps & {
  onSave: (input: SupplierPaymentInput, paper: PaymentPaper, attempt: Attempt) => Promise<PaymentOutcome>
}

const NO_RIGHT = "Sizga bu manba/filial uchun to'lov qilish huquqi berilmagan. Direktorga murojaat qiling."

/** What was typed stays until a payment is stored; only the signature is given anew at each opening. */
export function SupplierPaymentDialog(props: SupplierPaymentDialogProps) {
  const { open, onOpenChange, onSave, suppliers, preselectedSupplierId, isDirector, branches, ownBranch } = props
  const [form, setForm] = useState(emptyPaymentForm)
  const change = (entries: Partial<PaymentForm>) => setForm((current) => ({ ...current, ...entries }))
  const [signature, setSignature] = useState<string | null>(null)
  const [isVerifying, setIsVerifying] = useState(false)
  /** The ids under which it was sent. */
  const [tried, setTried] = useState<readonly string[]>(() => listUnanswered('payment'))
  const entryDay = useEntryDay()

  // Another page was opened, or the dialog on the same one.
  const opening = open ? (preselectedSupplierId ?? '') : null
  const [followedOpening, setFollowedOpening] = useState<string | null>(null)
  if (opening !== followedOpening) {
    setFollowedOpening(opening)
    if (opening) change({ supplierId: opening })
    if (!open) setSignature(null)
  }

  const right = useSupplierPaymentPermission({ isDirector, ownBranchId: ownBranch?.id ?? null, enabled: open })
  const { allowedSources, allowedBranchIds } = right
  const offeredBranches = allowedBranchIds ? branches.filter(({ id }) => allowedBranchIds.includes(id)) : branches
  const payment = readPayment(form, { suppliers, sources: allowedSources, branches: offeredBranches, ownBranch })
  const { supplier_id, payment_source: source, miqdor } = payment
  const branchId = payment.branch_id ?? ''
  const supplier = suppliers.find(({ id }) => id === supplier_id)

  const ledger = useQuery({ ...supplierTxQuery(supplier_id), enabled: open && supplier_id !== '' })
  const { data: balances } = useQuery({ ...paymentBalancesQuery(branchId), enabled: open && branchId !== '' })
  const day = entryDay.dayOf(payment)
  const draft = useFormDraft('payment', toDraft(form, payment, day))
  const smena = useSmenaSanaPreview(branchId, day, open)
  // A payment whose answer got lost has lowered the balance itself.
  const isStored = ledger.data?.some(({ id, miqdor: paid }) => tried.includes(id) && toAmount(paid) === miqdor)
  const spent = isStored ? 0 : miqdor
  const othersPayments = ledger.data?.filter(({ id, tur }) => tur === 'tolov' && !tried.includes(id))
  const funds = fundsOf(source, balances)
  const isShort = isShortOfClick(source, funds, spent)
  const canPay = miqdor > 0 && signature && (source === 'director' || branchId) && !isShort && supplier && ledger.data

  const { save, isSaving } = useSaveOnce(
    async (input: SupplierPaymentInput, id, isRepeated) => {
      if (!supplier || !signature) return { ok: false }
      setTried((ids) => [...ids, id])
      // The paper is not part of the entry: signed anew, it is still the same payment.
      const saved = await onSave(input, { signature, supplier, rows: ledger.data ?? [] }, { id, isRepeated })
      if (!saved.ok) return saved
      setTried([])
      // Whoever leaves while the printer works must not be offered the same payment again.
      draft.clearDraft()
      await saved.receipt
      return saved
    },
    // Opened for another distributor, it is another payment, whatever the fields still hold.
    { name: 'payment', about: () => preselectedSupplierId ?? '', beside: ['sabab'] },
  )
  const isBusy = isSaving || isVerifying

  function recoverDraft() {
    const stored = takeUpDraft(draft.getDraft() ?? {})
    setForm(stored.form)
    if (stored.date) entryDay.choose(stored.date)
    draft.acceptDraft()
  }

  async function pay() {
    if (!canPay || isBusy) return
    setIsVerifying(true)
    const isAllowed = await right.verify(source, payment.branch_id).catch(() => undefined)
    setIsVerifying(false)
    if (isAllowed === undefined) return showError(NO_CONNECTION)
    if (!isAllowed) return notify.error(NO_RIGHT)
    entryDay.hold(payment)
    const saved = await save({ ...payment, sana: day })
    if (!saved?.ok) return
    entryDay.release()
    change({ miqdor: '', sabab: '' })
    onOpenChange(false)
  }

  const fields = (
    <>
      <div className="grid gap-2">
        <PaymentSourcePicker
          value={source}
          onChange={(chosen) => change({ source: chosen, ...(chosen === 'director' && { branchId: '' }) })}
          allowed={allowedSources}
          balances={branchId ? balances : undefined}
        />
        <p className="text-ink-3 text-sm">{SUPPLIER_PAYMENT_SOURCE_CARDS.find((card) => card.source === source)?.help}</p>
        {isShort && (
          <p role="status" className="font-medium text-destructive text-sm">
            Click qoldig'i yetarli emas (mavjud: {fmtSom(funds)})
          </p>
        )}
        {source !== 'click' && <Overdraft till={funds} amount={spent} />}
      </div>
      {source !== 'director' && (
        <BranchField
          branches={offeredBranches}
          isFixed={offeredBranches.length <= 1}
          value={branchId}
          onChange={(id) => change({ branchId: id })}
        />
      )}
      <SupplierField suppliers={suppliers} value={supplier_id} onChange={(id) => change({ supplierId: id })} />
      <Loaded query={ledger} waiting={null} failedTitle="Distribyutor hisobi o'qilmadi">
        {() => null}
      </Loaded>
      <AmountField value={form.miqdor} onChange={(typed) => change({ miqdor: typed })} />
      <DayField day={day} onChange={entryDay.choose} />
      <Field label="Izoh">
        <Textarea placeholder="To'lov haqida izoh" value={form.sabab} onChange={(event) => change({ sabab: event.target.value })} />
      </Field>
      <div className="grid gap-2">
        <p className="label">
          Tasdiqlash imzosi <span className="text-destructive">*</span>
        </p>
        <SignaturePad onSignatureChange={setSignature} height={160} />
      </div>
      <FormAttentionMessage />
      <SmenaWarningBanner date={day} previewDate={smena.data} failed={smena.isError} />
      <DialogFooter>
        <Button busy={isBusy} disabled={!canPay} onClick={pay}>
          To'lovni tasdiqlash
        </Button>
        {othersPayments && (
          <PaidMeanwhile
            key={supplier_id}
            payments={othersPayments.map(({ id, miqdor: paid }) => ({ id, amount: paid }))}
            isReading={ledger.isFetching}
            isPaying={isBusy}
          />
        )}
      </DialogFooter>
    </>
  )

  return (
    <Dialog open={open} onOpenChange={(next) => !isBusy && onOpenChange(next)}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>To'lov qilish</DialogTitle>
        </DialogHeader>
        <DraftRecoveryBanner draft={draft} onRecover={recoverDraft} lost={right.isKnown ? lostChoices(form, payment) : []} />
        {isDirector ? fields : <Loaded query={right.query}>{() => (allowedSources.length > 0 ? fields : <NoRight />)}</Loaded>}
      </DialogContent>
    </Dialog>
  )
}

/** Checked once the user has left it. */
function AmountField({ value, onChange }: { value: string; onChange: (amount: string) => void }) {
  const [wasLeft, setWasLeft] = useState(false)
  return (
    <Field label="To'lov summasi (so'm)" required check={wasLeft && value && <ValidationIcon validation={validatePositiveAmount(value)} />}>
      <MoneyInput value={value} onChange={onChange} onBlur={() => setWasLeft(true)} className="h-14 font-semibold text-xl" />
    </Field>
  )
}

function NoRight() {
  return (
    <div className="grid justify-items-center gap-1 px-5 py-8 text-center">
      <p className="text-4xl">🔒</p>
      <p className="font-semibold">Sizda distribyutorga to'lov qilish huquqi yo'q</p>
      <p className="text-ink-3 text-sm">Iltimos, direktorga murojaat qiling.</p>
    </div>
  )
}
