import { queryOptions, useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { backendClient } from '#/core/backend/client'
import type { Attempt } from '#/core/backend/storeOnce'
import { toAmount } from '#/core/money'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Checkbox } from '#/core/ui/form/Checkbox'
import { DraftRecoveryBanner } from '#/core/ui/form/DraftRecoveryBanner'
import { Field } from '#/core/ui/form/Field'
import { FormAttentionMessage } from '#/core/ui/form/FormAttentionMessage'
import { Input } from '#/core/ui/form/Input'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { PhoneInput } from '#/core/ui/form/PhoneInput'
import { Select } from '#/core/ui/form/Select'
import { Textarea } from '#/core/ui/form/Textarea'
import { useFormDraft } from '#/core/ui/form/useFormDraft'
import { ValidationIcon } from '#/core/ui/form/ValidationIcon'
import { validatePositiveAmount, validateRequired } from '#/core/ui/form/validators'
import { Loaded } from '#/core/ui/Loaded'
import { Notice } from '#/core/ui/Notice'
import type { Supplier, SupplierSaveInput } from '../ledger/supplierWrites'
import type { SupplierType } from '../supplierDebt'
import type { Outcome } from './useLedgerActions'

type Branches = readonly { id: string; nom: string }[]

type SupplierFormDialogProps = {
  open: boolean
  onOpenChange: (open: boolean) => void
  onSave: (input: SupplierSaveInput, edited: Supplier | undefined, attempt: Attempt) => Promise<Outcome>
  /** The one to correct. */
  supplierId?: string
  branches?: Branches
  showBranchSelect?: boolean
  defaultSupplierType?: SupplierType
  lockType?: boolean
}

/** The list may be the kept one: a correction starts from what is stored now. */
const storedSupplierQuery = (id: string) =>
  queryOptions({
    queryKey: ['storedSupplier', id],
    queryFn: async () => (await backendClient.from('suppliers').select('*').eq('id', id).single().throwOnError()).data,
    staleTime: 0,
    gcTime: 0,
  })

export function SupplierFormDialog({ open, onOpenChange, onSave, supplierId, ...form }: SupplierFormDialogProps) {
  const { save, isSaving } = useSaveOnce(
    ({ edited, ...input }: SupplierSaveInput & { edited?: Supplier }, id, isRepeated) => onSave(input, edited, { id, isRepeated }),
    { name: supplierId ? `supplier_edit_${supplierId}` : 'supplier_new', about: null, beside: ['telefon', 'izoh'], open },
  )
  const shared = { ...form, save, isSaving, onSaved: () => onOpenChange(false) }
  return (
    <Dialog open={open} onOpenChange={(next) => !isSaving && onOpenChange(next)}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{supplierId ? 'Distribyutorni tahrirlash' : 'Yangi distribyutor'}</DialogTitle>
        </DialogHeader>
        {supplierId ? <StoredSupplierForm {...shared} supplierId={supplierId} /> : <SupplierForm {...shared} />}
      </DialogContent>
    </Dialog>
  )
}

type SupplierFormProps = Pick<SupplierFormDialogProps, 'branches' | 'showBranchSelect' | 'defaultSupplierType' | 'lockType'> & {
  save: (entry: SupplierSaveInput & { edited?: Supplier }) => Promise<Outcome | undefined>
  isSaving: boolean
  onSaved: () => void
  edited?: Supplier
}

function StoredSupplierForm({ supplierId, ...form }: SupplierFormProps & { supplierId: string }) {
  return <Loaded query={useQuery(storedSupplierQuery(supplierId))}>{(supplier) => <SupplierForm {...form} edited={supplier} />}</Loaded>
}

const TYPES = {
  debt_only: {
    label: "1-Variant (Ro'yxatga olish)",
    detail: "Tovar va fakturalar ro'yxati. Xarajat/aylanmaga ta'siri YO'Q.",
    description: "Tovar va fakturalar faqat ro'yxatga olinadi. Qarz hisoblanmaydi, xarajat va foydaga ta'siri YO'Q.",
  },
  expense_based: {
    label: '2-Variant (Eski rejim)',
    chosenLabel: '2-Variant (Xarajat)',
    detail: 'Eskiriган. Yangi yozuvlarda ham faqat asset + qarz (turnoverga TEGMAYDI).',
    description:
      "Tovar kelishi (qarz) faqat asset balansini oshiradi va distribyutor qarziga yoziladi. Turnover, xarajat va foydaga ta'siri YO'Q. Faqat to'lov (tolov) turnoverga kiradi.",
  },
}
const TYPE_OPTIONS = (['debt_only', 'expense_based'] as const).map((value) => ({ ...TYPES[value], value }))

/** The field puts the country code there by itself. */
const typedPhone = (phone: string) => (phone.trim() === '+998' ? '' : phone)

function SupplierForm({
  branches = [],
  showBranchSelect = false,
  defaultSupplierType,
  lockType = false,
  save,
  isSaving,
  onSaved,
  edited: stored,
}: SupplierFormProps) {
  const [edited] = useState(stored) // read anew it would no longer be what the fields have begun with
  const [nom, setNom] = useState(edited?.nom ?? '')
  const [telefon, setTelefon] = useState(edited?.telefon ?? '')
  const [izoh, setIzoh] = useState(edited?.izoh ?? '')
  const [initialDebt, setInitialDebt] = useState(String(edited?.initial_debt ?? 0))
  const [branchId, setBranchId] = useState(edited?.branch_id ?? '')
  const [type, setType] = useState(edited?.supplier_type ?? defaultSupplierType)
  const [appliesToPast, setAppliesToPast] = useState(false)
  const [wasNameLeft, setWasNameLeft] = useState(false)
  const [wasDebtLeft, setWasDebtLeft] = useState(false)
  const draft = useFormDraft(edited ? `supplier_edit_${edited.id}` : 'supplier_new', {
    nom,
    telefon: typedPhone(telefon),
    izoh,
    initialDebt: initialDebt === '0' ? '' : initialDebt,
    __branchId: branchId,
    __supplierType: type,
  })
  // A list makes distributors of its own variant alone.
  const isTypeLost = lockType && draft.isTakenUp && draft.getDraft()?.__supplierType !== type
  const changesType = edited !== undefined && type !== (edited.supplier_type ?? undefined)
  const nameCheck = validateRequired(nom)

  function recoverDraft() {
    const stored = draft.getDraft() as Record<string, string | undefined> | null
    setNom(stored?.nom ?? '')
    setTelefon(stored?.telefon ?? '')
    setIzoh(stored?.izoh ?? '')
    setInitialDebt(stored?.initialDebt || '0')
    setBranchId(stored?.__branchId ?? '')
    if (!lockType && stored?.__supplierType) setType(stored.__supplierType as SupplierType)
    draft.acceptDraft()
  }

  async function submit() {
    if (!nom.trim() || !type) return
    const saved = await save({
      nom: nom.trim(),
      telefon,
      izoh,
      initial_debt: toAmount(initialDebt),
      branch_id: branchId || undefined,
      supplier_type: type,
      apply_type_to_past: changesType && appliesToPast,
      edited,
    })
    if (!saved?.ok) return
    draft.clearDraft()
    onSaved()
  }

  return (
    <>
      {!edited && <DraftRecoveryBanner draft={draft} onRecover={recoverDraft} lost={[isTypeLost && 'Distribyutor turi']} />}
      <Field label="Nomi" required check={wasNameLeft && <ValidationIcon validation={nameCheck} />}>
        <Input
          placeholder="Distribyutor nomi"
          value={nom}
          onChange={(event) => setNom(event.target.value)}
          onBlur={() => setWasNameLeft(true)}
          aria-invalid={(wasNameLeft && nameCheck.status === 'invalid') || undefined}
          className={wasNameLeft && nameCheck.status === 'valid' ? 'border-success' : undefined}
        />
      </Field>
      <Field label="Telefon">
        <PhoneInput value={telefon} onChange={setTelefon} />
      </Field>
      {showBranchSelect && branches.length > 0 && (
        <Field label="Filial">
          <Select
            value={branchId}
            onChange={setBranchId}
            options={branches.map((branch) => ({ value: branch.id, label: branch.nom }))}
            placeholder="Filial tanlang"
          />
        </Field>
      )}
      <Field
        label={lockType ? "Distribyutor turi (o'zgartirilmaydi)" : 'Distribyutor turi'}
        required
        hint={type && TYPES[type].description}
      >
        <Select value={type} onChange={setType} options={TYPE_OPTIONS} placeholder="Turini tanlang (majburiy)" disabled={lockType} />
      </Field>
      {changesType && (
        <Notice title="Diqqat: Tur o'zgarishi hisob-kitobga ta'sir qiladi" tone="warning">
          Default holatda <b>faqat keyingi</b> tovar kelishlari yangi turga amal qiladi. Eski yozuvlar tegmaydi.
          <Checkbox
            checked={appliesToPast}
            onChange={setAppliesToPast}
            label="O'tgan barcha tranzaksiyalarga ham qo'llash"
            detail={
              edited.supplier_type === 'debt_only' && type === 'expense_based'
                ? "Har bir eski tovar kelishi uchun 'supplier_expense' xarajati QO'SHILADI"
                : "Eski 'supplier_expense' xarajatlar OLIB TASHLANADI"
            }
          />
        </Notice>
      )}
      <Field label="Boshlang'ich qarz" check={wasDebtLeft && toAmount(initialDebt) !== 0 && <DebtCheck text={initialDebt} />}>
        <MoneyInput value={initialDebt} onChange={setInitialDebt} onBlur={() => setWasDebtLeft(true)} end="so'm" />
      </Field>
      <Field label="Izoh">
        <Textarea placeholder="Qo'shimcha ma'lumot" value={izoh} onChange={(event) => setIzoh(event.target.value)} />
      </Field>
      <FormAttentionMessage />
      <DialogFooter>
        <Button busy={isSaving} disabled={!nom.trim() || !type} onClick={submit}>
          {edited ? 'Saqlash' : "Qo'shish"}
        </Button>
      </DialogFooter>
    </>
  )
}

const DebtCheck = ({ text }: { text: string }) => <ValidationIcon validation={validatePositiveAmount(text)} />
