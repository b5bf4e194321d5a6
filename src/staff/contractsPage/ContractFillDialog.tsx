import { useQuery } from '@tanstack/react-query'
import { CircleCheck, Plus, Trash2 } from 'lucide-react'
import { type ChangeEvent, useState } from 'react'
import { toRawNumber } from '#/core/numberFormat'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Button } from '#/core/ui/Button'
import { throwConfetti } from '#/core/ui/confetti'
import { Dialog, DialogClose, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Checkbox } from '#/core/ui/form/Checkbox'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { NativeTimeField } from '#/core/ui/form/NativeTimeField'
import { RequiredMark } from '#/core/ui/form/RequiredMark'
import { SignaturePad } from '#/core/ui/form/SignaturePad'
import { Textarea } from '#/core/ui/form/Textarea'
import { Loaded } from '#/core/ui/Loaded'
import { Notice } from '#/core/ui/Notice'
import { notify, toast } from '#/core/ui/toast'
import type { ContractDialogProps } from './contractDialog'
import { type ContractForm, findContractMistake, toContractForm } from './contractForm'
import { contractQuery, type EmploymentContract } from './contracts'
import { saveContractForm } from './contractWrites'

const RESPONSIBILITY_CLAUSE = 'Xodim ushbu shartnomada keltirilgan barcha bandlarga amal qilish majburiyatini oladi.'
/** The form has slid away by then. */
const CONGRATULATION_DELAY_MS = 200

type Save = (filled: { contract: EmploymentContract; form: ContractForm; submit: boolean }) => void

/** The employee states the terms of his contract, signs it and sends it to the director. */
export function ContractFillDialog({ open, onOpenChange, contract }: ContractDialogProps) {
  const [isCongratulating, setIsCongratulating] = useState(false)
  const { save, isSaving } = useSaveOnce(saveContractForm, { name: 'contract_form', about: 'itself' })

  const saveForm: Save = async (filled) => {
    const mistake = filled.submit && findContractMistake(filled.form)
    if (mistake) return toast({ ...mistake, destructive: true })
    const result = await save(filled)
    if (!result) return
    if (!result.ok) return toast({ title: 'Xato', description: result.error, destructive: true })
    onOpenChange(false)
    if (!filled.submit) return notify.success('Saqlandi')
    setTimeout(() => {
      setIsCongratulating(true)
      celebrateContract()
    }, CONGRATULATION_DELAY_MS)
  }

  return (
    <>
      <Dialog open={open} onOpenChange={(next) => !isSaving && onOpenChange(next)}>
        <DialogContent className="sm:max-w-2xl">
          <DialogHeader>
            <DialogTitle>Shartnomani to'ldirish</DialogTitle>
            <DialogDescription>
              {contract.status === 'rejected'
                ? "Direktor shartnomani rad etdi. Sababini ko'rib, tuzating va qayta yuboring."
                : "Maydonlarni to'ldirib, imzo qo'yib, tasdiqlash uchun yuboring."}
            </DialogDescription>
          </DialogHeader>
          <StoredContract id={contract.id} isSaving={isSaving} onSave={saveForm} />
        </DialogContent>
      </Dialog>
      <Dialog open={isCongratulating} onOpenChange={setIsCongratulating}>
        <DialogContent>
          <DialogHeader>
            <DialogTitle>Tabriklaymiz! 🎉</DialogTitle>
            <DialogDescription>
              Siz shartnomani muvaffaqiyatli imzoladingiz.
              <br />
              Siz bilan ishlashdan mamnunmiz!
            </DialogDescription>
          </DialogHeader>
          <DialogFooter>
            <DialogClose asChild>
              <Button>Yopish</Button>
            </DialogClose>
          </DialogFooter>
        </DialogContent>
      </Dialog>
    </>
  )
}

const celebrateContract = () => throwConfetti(['#D4AF37', '#FFD700', '#22c55e', '#3b82f6', '#ffffff'])

type FormProps = { isSaving: boolean; onSave: Save }

function StoredContract({ id, ...props }: FormProps & { id: string }) {
  return <Loaded query={useQuery(contractQuery(id))}>{(contract) => <Fields {...props} contract={contract} />}</Loaded>
}

function Fields({ contract, isSaving, onSave }: FormProps & { contract: EmploymentContract }) {
  const [form, setForm] = useState(() => toContractForm(contract))
  const change = (part: Partial<ContractForm>) => setForm((current) => ({ ...current, ...part }))
  const text = (name: 'position' | 'workDays' | 'restDays' | 'bonusRules' | 'responsibilities') => ({
    value: form[name],
    onChange: (event: ChangeEvent<HTMLInputElement | HTMLTextAreaElement>) => change({ [name]: event.target.value }),
  })
  const isRejected = contract.status === 'rejected'
  const save = (submit: boolean) => onSave({ contract, form, submit })

  return (
    <>
      {isRejected && contract.rejection_reason && (
        <Notice
          tone="destructive"
          title={<span className="wrap-anywhere">Rad etish sababi: {contract.rejection_reason}</span>}
          className="shrink-0"
        />
      )}
      <div className="grid grid-cols-1 gap-4 sm:grid-cols-2">
        <Field label="Lavozim" required>
          <Input placeholder="Masalan: Sotuv farmatsevti" {...text('position')} />
        </Field>
        <Field label="Fiksal oylik (so'm)" required>
          <MoneyInput placeholder="3000000" value={form.salary} onChange={(salary) => change({ salary })} />
        </Field>
        <Field label="Bonus / ustama (so'm)">
          <MoneyInput placeholder="500000" value={form.bonus} onChange={(bonus) => change({ bonus })} />
        </Field>
        <Field label="KPI jami (ball)">
          <Input
            inputMode="numeric"
            value={form.kpiTotal}
            onChange={(event) => change({ kpiTotal: toRawNumber(event.target.value.replace(',', '.')) })}
          />
        </Field>
        <Field label="Ish kunlari">
          <Input {...text('workDays')} />
        </Field>
        <Field label="Dam olish">
          <Input {...text('restDays')} />
        </Field>
        <Field label="Ish boshlanishi">
          <NativeTimeField value={form.workStart} onChange={(workStart) => change({ workStart })} />
        </Field>
        <Field label="Ish tugashi">
          <NativeTimeField value={form.workEnd} onChange={(workEnd) => change({ workEnd })} />
        </Field>
      </div>
      <Field label="Ustama qoidalari">
        <Textarea rows={3} {...text('bonusRules')} />
      </Field>
      <Field label="Javobgarliklar">
        <Textarea rows={4} {...text('responsibilities')} />
      </Field>
      <KpiRows rows={form.kpiRows} onChange={(kpiRows) => change({ kpiRows })} />
      <section>
        <h3>Javobgarlik bandi</h3>
        <p className="mt-1 text-ink-2">{RESPONSIBILITY_CLAUSE}</p>
        <Checkbox
          checked={form.agrees}
          onChange={(agrees) => change({ agrees })}
          label={
            <>
              Men ushbu shartnomadagi barcha bandlarga rozilik bildiraman va amal qilish majburiyatini olaman.
              <RequiredMark />
            </>
          }
        />
      </section>
      <section>
        <h3>
          Hodim imzosi
          <RequiredMark />
        </h3>
        <p className="mt-1 mb-2 text-ink-3 text-sm">Quyidagi maydonga shaxsiy imzongizni chizing. Imzosiz shartnoma yuborilmaydi.</p>
        <SignaturePad onSignatureChange={(signature) => change({ signature })} />
        {form.signature && (
          <p role="status" className="flex items-center gap-1.5 font-medium text-sm text-success">
            <CircleCheck aria-hidden className="size-4" /> Imzo qabul qilindi
          </p>
        )}
      </section>
      <DialogFooter>
        <Button variant="outline" busy={isSaving} onClick={() => save(false)}>
          Qoralama saqlash
        </Button>
        <Button busy={isSaving} disabled={!form.agrees || !form.signature} onClick={() => save(true)}>
          {isRejected ? 'Qayta yuborish' : 'Imzolab yuborish'}
        </Button>
      </DialogFooter>
    </>
  )
}

type Rows = ContractForm['kpiRows']

function KpiRows({ rows, onChange }: { rows: Rows; onChange: (rows: Rows) => void }) {
  const nextKey = Math.max(-1, ...rows.map(({ key }) => key)) + 1
  const edit = (row: Rows[number]) => onChange(rows.map((other) => (other.key === row.key ? row : other)))
  return (
    <section>
      <div className="flex items-center justify-between gap-3">
        <h3>KPI jadvali</h3>
        <Button variant="quiet" size="small" onClick={() => onChange([...rows, { key: nextKey, task: '', kpi: '' }])}>
          <Plus aria-hidden /> Qo'shish
        </Button>
      </div>
      {rows.map((row) => (
        <div key={row.key} className="flex items-start gap-2 border-b py-3 last:border-b-0">
          <div className="grid min-w-0 flex-1 grid-cols-1 gap-2 sm:grid-cols-[2fr_1fr]">
            <Field label="Vazifa">
              <Textarea rows={2} value={row.task} onChange={(event) => edit({ ...row, task: event.target.value })} />
            </Field>
            <Field label="KPI ball / sharti">
              <Textarea rows={2} value={row.kpi} onChange={(event) => edit({ ...row, kpi: event.target.value })} />
            </Field>
          </div>
          <Button
            variant="link"
            size="icon"
            aria-label="O'chirish"
            className="-mt-2 -mr-3 text-destructive"
            onClick={() => onChange(rows.filter(({ key }) => key !== row.key))}
          >
            <Trash2 aria-hidden />
          </Button>
        </div>
      ))}
    </section>
  )
}
