import { useState } from 'react'
import type { Attempt } from '#/core/backend/storeOnce'
import { toAmount } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { DraftRecoveryBanner } from '#/core/ui/form/DraftRecoveryBanner'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { Textarea } from '#/core/ui/form/Textarea'
import { useFormDraft } from '#/core/ui/form/useFormDraft'
import { DEFAULT_USTAMA, parseUstama, priceWithUstama } from '#/sales/ustama'
import { type EntryDialogProps, offeredId } from './entryDialog'
import { BranchField, Check, DayField, SupplierField } from './entryFields'
import { useEntryDay } from './useEntryDay'
import type { GoodsArrivalInput, Outcome } from './useLedgerActions'

type IncomingGoodsDialogProps = EntryDialogProps & { onSave: (input: GoodsArrivalInput, attempt: Attempt) => Promise<Outcome> }

export function IncomingGoodsDialog({ open, onOpenChange, onSave, ...form }: IncomingGoodsDialogProps) {
  const { save, isSaving } = useSaveOnce((input: GoodsArrivalInput, id, isRepeated) => onSave(input, { id, isRepeated }), {
    name: 'incoming_goods',
    open,
    about: null,
    beside: ['sabab'],
  })
  const [supplierId, setSupplierId] = useState('')
  const entryDay = useEntryDay()
  return (
    <Dialog open={open} onOpenChange={(next) => !isSaving && onOpenChange(next)}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Tovar kelishi</DialogTitle>
        </DialogHeader>
        <IncomingGoodsForm
          {...form}
          lastSupplierId={supplierId}
          onSupplier={setSupplierId}
          entryDay={entryDay}
          save={save}
          isSaving={isSaving}
          onSaved={() => onOpenChange(false)}
        />
      </DialogContent>
    </Dialog>
  )
}

const QUICK_USTAMA = [15, 20, 25]

type IncomingGoodsFormProps = Omit<EntryDialogProps, 'open' | 'onOpenChange'> & {
  lastSupplierId: string
  onSupplier: (id: string) => void
  entryDay: ReturnType<typeof useEntryDay>
  save: (input: GoodsArrivalInput) => Promise<Outcome | undefined>
  isSaving: boolean
  onSaved: () => void
}

/** Every opening begins with empty amounts. */
function IncomingGoodsForm(props: IncomingGoodsFormProps) {
  const {
    suppliers,
    preselectedSupplierId,
    isDirector,
    branches,
    ownBranch,
    lastSupplierId,
    onSupplier,
    entryDay,
    save,
    isSaving,
    onSaved,
  } = props
  const [chosenSupplier, setChosenSupplier] = useState(preselectedSupplierId ?? lastSupplierId)
  const [chosenBranch, setChosenBranch] = useState('')
  const [summa, setSumma] = useState('')
  const [sabab, setSabab] = useState('')
  const [invoice, setInvoice] = useState('')
  const [ustamaText, setUstamaText] = useState(String(DEFAULT_USTAMA))

  const supplierId = offeredId(suppliers, chosenSupplier)
  const needsInvoice = suppliers.find(({ id }) => id === supplierId)?.supplier_type === 'debt_only'
  const branchId = isDirector ? offeredId(branches, chosenBranch) : (ownBranch?.id ?? '')
  const amount = toAmount(summa)
  const invoiceNumber = needsInvoice ? invoice.trim().toUpperCase() : ''
  const ustama = parseUstama(ustamaText)
  const entry = {
    supplier_id: supplierId,
    summa: amount,
    sabab,
    branch_id: branchId,
    invoice_number: invoiceNumber || null,
    ustama_foiz: ustama ?? DEFAULT_USTAMA,
  }
  const day = entryDay.dayOf(entry)
  const draft = useFormDraft('incoming_goods', {
    summa,
    sabab,
    invoiceNumber: invoice,
    __supplierId: chosenSupplier,
    __branchId: chosenBranch || branchId,
    __ustama: ustamaText,
    __date: day,
  })
  const canSave = supplierId && amount > 0 && branchId && (!needsInvoice || invoiceNumber) && ustama !== null

  function chooseSupplier(id: string) {
    setChosenSupplier(id)
    onSupplier(id)
  }

  function recoverDraft() {
    const stored = (draft.getDraft() ?? {}) as Record<string, string | undefined>
    chooseSupplier(stored.__supplierId || preselectedSupplierId || '')
    setSumma(stored.summa ?? '')
    setSabab(stored.sabab ?? '')
    setInvoice(stored.invoiceNumber ?? '')
    setUstamaText(stored.__ustama || String(DEFAULT_USTAMA))
    if (stored.__branchId) setChosenBranch(stored.__branchId)
    if (stored.__date) entryDay.choose(stored.__date)
    draft.acceptDraft()
  }

  async function submit() {
    if (!canSave) return
    entryDay.hold(entry)
    const saved = await save({ ...entry, sana: day })
    if (!saved?.ok) return
    entryDay.release()
    draft.clearDraft()
    onSaved()
  }

  return (
    <>
      <DraftRecoveryBanner
        draft={draft}
        onRecover={recoverDraft}
        lost={[chosenBranch !== '' && chosenBranch !== branchId && 'Filial', chosenSupplier !== supplierId && 'Distribyutor']}
      />
      <BranchField
        branches={isDirector ? branches : ownBranch ? [ownBranch] : []}
        isFixed={!isDirector}
        value={branchId}
        onChange={setChosenBranch}
      />
      <SupplierField suppliers={suppliers} value={supplierId} onChange={chooseSupplier} />
      {needsInvoice && (
        <Field
          label="Faktura raqami"
          required
          hint={
            <>
              <Check when={invoice !== ''} ok={invoiceNumber !== ''} text="1-Variant distribyutor uchun faktura raqami majburiy" />
              <span className="block">Bank orqali hisob-kitob uchun faktura raqami majburiy. Bir raqam bir marta ishlatiladi.</span>
            </>
          }
        >
          <Input
            placeholder="INV-2026-001"
            maxLength={64}
            value={invoice}
            onChange={(event) => setInvoice(event.target.value)}
            className="font-mono uppercase"
          />
        </Field>
      )}
      <Field label="Summa (so'm)" required hint={<Check when={summa !== ''} ok={amount > 0} text="Summa kiritilishi shart" />}>
        <MoneyInput value={summa} onChange={setSumma} placeholder="Jami summa kiriting" className="h-14 font-semibold text-xl" />
      </Field>
      <UstamaField text={ustamaText} onChange={setUstamaText} amount={amount} />
      <DayField day={day} onChange={entryDay.choose} />
      <Field label="Izoh">
        <Textarea placeholder="Qo'shimcha ma'lumot" value={sabab} onChange={(event) => setSabab(event.target.value)} />
      </Field>
      <DialogFooter>
        <Button busy={isSaving} disabled={!canSave} onClick={submit}>
          Saqlash
        </Button>
      </DialogFooter>
    </>
  )
}

type UstamaFieldProps = { text: string; onChange: (text: string) => void; amount: number }

/** What the branch will sell the goods for follows from it. */
function UstamaField({ text, onChange, amount }: UstamaFieldProps) {
  const ustama = parseUstama(text)
  const hint =
    amount > 0 ? (
      <>
        Qoldiqqa sotuv narxida qo'shiladi: <b className="amount text-ink">{fmtSom(priceWithUstama(amount, ustama ?? undefined))}</b>
      </>
    ) : (
      `Standart ${DEFAULT_USTAMA}%. Tovar qoldiqqa tannarx + ustama bilan qo'shiladi.`
    )
  return (
    <div className="grid gap-2">
      <p className="label">Ustama (%)</p>
      <div className="grid grid-cols-4 gap-2">
        <Input
          aria-label="Ustama foizi"
          aria-invalid={ustama === null || undefined}
          inputMode="decimal"
          maxLength={6}
          value={text}
          onChange={(event) => onChange(event.target.value.replace(',', '.').replace(/[^\d.]/g, ''))}
        />
        {QUICK_USTAMA.map((percent) => (
          <Button
            key={percent}
            variant="outline"
            aria-pressed={ustama === percent}
            className="px-1 aria-pressed:border-primary aria-pressed:bg-primary-soft aria-pressed:text-primary"
            onClick={() => onChange(String(percent))}
          >
            {percent}%
          </Button>
        ))}
      </div>
      <p role="status" className={ustama === null ? 'font-medium text-destructive text-sm' : 'text-ink-3 text-sm'}>
        {ustama === null ? "Ustama 0 dan 300 foizgacha bo'lishi kerak" : hint}
      </p>
    </div>
  )
}
