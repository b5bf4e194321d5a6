import { useQuery } from '@tanstack/react-query'
import { CalendarDays, TriangleAlert, Undo2 } from 'lucide-react'
import { useState } from 'react'
import type { Attempt } from '#/core/backend/storeOnce'
import { type DayKey, formatDateDmy, formatYmd, parseYmd } from '#/core/days'
import { toAmount } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import { listUnanswered } from '#/core/query/unanswered'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Button } from '#/core/ui/Button'
import { Calendar } from '#/core/ui/Calendar'
import { CalendarContent, CalendarPopover, CalendarTrigger } from '#/core/ui/CalendarPopover'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Field } from '#/core/ui/form/Field'
import { useFieldLinks } from '#/core/ui/form/fieldContext'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { Textarea } from '#/core/ui/form/Textarea'
import { Loaded } from '#/core/ui/Loaded'
import { Sheet } from '#/core/ui/Sheet'
import { useIsMobile } from '#/core/viewport'
import { supplierTxQuery } from '../ledger/ledgerQuery'
import { supplierBalance } from '../supplierDebt'
import { type EntryDialogProps, offeredId } from './entryDialog'
import { BranchField, SupplierField } from './entryFields'
import { useEntryDay } from './useEntryDay'
import type { Outcome, SupplierReturnInput } from './useLedgerActions'

type SupplierReturnSheetProps = EntryDialogProps & { onSave: (input: SupplierReturnInput, attempt: Attempt) => Promise<Outcome> }

/** From the bottom on phones, from the right where there is room. */
export function SupplierReturnSheet({ open, onOpenChange, onSave, ...form }: SupplierReturnSheetProps) {
  const isMobile = useIsMobile()
  const [tried, setTried] = useState<readonly string[]>(() => listUnanswered('supplier_return'))
  const { save, isSaving } = useSaveOnce(
    async (input: SupplierReturnInput, id, isRepeated) => {
      setTried((ids) => [...ids, id])
      const saved = await onSave(input, { id, isRepeated })
      if (saved.ok) setTried([])
      return saved
    },
    { name: 'supplier_return', open, about: null, beside: ['sabab'] },
  )
  const visibility = { open, onOpenChange: (next: boolean) => !isSaving && onOpenChange(next) }
  const title = (
    <>
      <Undo2 aria-hidden className="mr-2 inline size-5 -translate-y-0.5 text-primary" />
      Distribyutorga qaytarish
    </>
  )
  const content = <ReturnForm {...form} tried={tried} save={save} isSaving={isSaving} onClose={() => onOpenChange(false)} />
  if (!isMobile) {
    return (
      <Sheet {...visibility} title={title}>
        <div className="grid gap-4">{content}</div>
      </Sheet>
    )
  }
  return (
    <Dialog {...visibility}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{title}</DialogTitle>
        </DialogHeader>
        {content}
      </DialogContent>
    </Dialog>
  )
}

type ReturnFormProps = Omit<EntryDialogProps, 'open' | 'onOpenChange'> & {
  /** The ids under which returns were sent: one whose answer got lost may stand in the ledger already. */
  tried: readonly string[]
  save: (input: SupplierReturnInput) => Promise<Outcome | undefined>
  isSaving: boolean
  onClose: () => void
}

/** Every opening starts afresh. */
function ReturnForm(props: ReturnFormProps) {
  const { suppliers, preselectedSupplierId, isDirector, branches, ownBranch, tried, save, isSaving, onClose } = props
  const [chosenSupplier, setChosenSupplier] = useState(preselectedSupplierId ?? '')
  const [chosenBranch, setChosenBranch] = useState('')
  const [miqdor, setMiqdor] = useState('')
  const [sabab, setSabab] = useState('')
  const entryDay = useEntryDay()

  const supplierId = offeredId(suppliers, chosenSupplier)
  const supplier = suppliers.find(({ id }) => id === supplierId)
  const branchId = isDirector ? offeredId(branches, chosenBranch) : (ownBranch?.id ?? '')
  const amount = toAmount(miqdor)
  const ledger = useQuery({ ...supplierTxQuery(supplierId), enabled: supplierId !== '' })
  // The same return must not stand in its own way when it is sent again.
  const others = ledger.data?.filter((row) => !(tried.includes(row.id) && toAmount(row.miqdor) === amount))
  const hasLimit = supplier !== undefined && supplier.supplier_type !== 'debt_only'
  const debt = supplierBalance(supplier, others ?? []).debt
  const exceeds = hasLimit && others !== undefined && amount > debt
  const entry = { supplier_id: supplierId, miqdor: amount, sabab: sabab.trim(), branch_id: branchId }
  const day = entryDay.dayOf(entry)
  const hint = describeMissing()

  function describeMissing(): string | undefined {
    if (!supplierId) return 'Distribyutorni tanlang'
    if (!branchId) return 'Filialni tanlang'
    if (amount <= 0) return 'Qaytarish summasini kiriting'
    return exceeds ? 'Summa mavjud qarzdan oshmasligi kerak' : undefined
  }

  async function confirm() {
    if (hint || !others) return
    entryDay.hold(entry)
    const saved = await save({ ...entry, sana: day })
    if (saved?.ok) onClose()
  }

  return (
    <>
      <DialogDescription>
        Qaytarish faqat distribyutor qarzini va filial qoldig‘ini kamaytiradi — savdo, aylanma, foyda va xarajatlarga ta'sir qilmaydi.
      </DialogDescription>
      <SupplierField suppliers={suppliers} value={supplierId} onChange={setChosenSupplier} disabled={preselectedSupplierId !== undefined} />
      <BranchField
        branches={isDirector ? branches : ownBranch ? [ownBranch] : []}
        isFixed={!isDirector}
        value={branchId}
        onChange={setChosenBranch}
      />
      <Field
        label="Qaytarish summasi (so'm)"
        required
        error={exceeds && 'Summa mavjud qarzdan oshmasligi kerak'}
        hint={supplier && !hasLimit && '1-Variant — bank orqali hisob-kitob, qarz shakllanmaydi. Faqat filial qoldig‘i kamayadi.'}
      >
        <MoneyInput value={miqdor} onChange={setMiqdor} className="h-14 font-semibold text-xl" />
      </Field>
      <Loaded query={ledger} failedTitle="Distribyutor hisobi o'qilmadi">
        {() =>
          hasLimit && (
            <p className="-mt-2 text-ink-2 text-sm">
              Mavjud qarz: <b className="amount">{fmtSom(debt)}</b>
              {amount > 0 && !exceeds && (
                <>
                  {' '}
                  → qaytarishdan keyin: <b className="amount">{fmtSom(debt - amount)}</b>
                </>
              )}
            </p>
          )
        }
      </Loaded>
      <Field label="Sana" required>
        <DayButton day={day} onChange={entryDay.choose} />
      </Field>
      <Field label="Izoh (ixtiyoriy)">
        <Textarea placeholder="Qo'shimcha izoh" value={sabab} onChange={(event) => setSabab(event.target.value)} />
      </Field>
      {hint && !isSaving && (
        <p role="status" className="flex items-center gap-2 font-medium text-sm text-warning">
          <TriangleAlert aria-hidden className="size-4 shrink-0" />
          {hint}
        </p>
      )}
      <DialogFooter>
        <Button variant="quiet" disabled={isSaving} onClick={onClose}>
          Bekor qilish
        </Button>
        <Button busy={isSaving} disabled={hint !== undefined || !others} onClick={confirm}>
          Tasdiqlash
        </Button>
      </DialogFooter>
    </>
  )
}

function DayButton({ day, onChange }: { day: DayKey; onChange: (day: DayKey) => void }) {
  const links = useFieldLinks({})
  const [isOpen, setIsOpen] = useState(false)
  const choose = (chosen?: Date) => {
    if (chosen) onChange(formatYmd(chosen))
    setIsOpen(false)
  }
  return (
    <CalendarPopover open={isOpen} onOpenChange={setIsOpen}>
      <CalendarTrigger {...links} role="combobox" aria-expanded={isOpen} className="field flex items-center gap-2.5">
        <CalendarDays aria-hidden className="size-5 shrink-0 text-ink-3" />
        {formatDateDmy(day)}
      </CalendarTrigger>
      <CalendarContent align="start">
        <Calendar mode="single" selected={parseYmd(day)} defaultMonth={parseYmd(day)} onSelect={choose} />
      </CalendarContent>
    </CalendarPopover>
  )
}
