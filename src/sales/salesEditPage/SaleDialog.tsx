import { useState } from 'react'
import { toFriendlyError } from '#/core/backend/errors'
import type { DayKey } from '#/core/days'
import { hapticSuccess } from '#/core/haptics'
import { fmtSom } from '#/core/numberFormat'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { useAuth } from '#/core/session/useAuth'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Field } from '#/core/ui/form/Field'
import { FormAttentionMessage } from '#/core/ui/form/FormAttentionMessage'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { Textarea } from '#/core/ui/form/Textarea'
import { notify, showError } from '#/core/ui/toast'
import { SaleBranchField } from '../record/SaleBranchField'
import { SaleDayField } from '../record/SaleDayField'
import { createSale, DAY_TAKEN, describeCorrected, saleBranchScope } from '../record/salesService'
import { SALE_FIELDS, type SaleColumn, saleTotal } from '../saleFields'
import { type Correction, correctSale, type DaySale } from './correctSale'
import { SignedFor } from './SignedFor'

type SaleDialogProps = {
  /** The one to be corrected; without it a new one is entered. */
  sale?: DaySale
  /** Of a new sale, until the user chooses others. */
  day: DayKey
  branchId: string
  onClose: () => void
  /** The backend has the sale, or has one less than the list. */
  onChange: () => void
}

type Stored = { ok: true; offline?: boolean; corrected?: number } | { ok: false; error: string }
type SaleForm = { amounts: Partial<Record<SaleColumn, string>>; branchId: string; day?: DayKey | ''; reason: string }

function formOf(sale: DaySale | undefined, branchId: string): SaleForm {
  if (!sale) return { amounts: {}, branchId, reason: '' }
  const amounts = Object.fromEntries(SALE_FIELDS.map(({ column }) => [column, String(sale[column] || '')]))
  return { amounts, branchId: sale.branch_id, day: sale.sana, reason: '' }
}

export function SaleDialog({ sale, day: shownDay, branchId, onClose, onChange }: SaleDialogProps) {
  const { user, profile } = useAuth()
  const [form, setForm] = useState(() => formOf(sale, branchId))
  const [isChecked, setIsChecked] = useState(false)
  const day = form.day ?? shownDay
  // From the first entry on the day that the user saw stays, also past midnight.
  const change = (entries: Partial<SaleForm>) => setForm({ ...form, day, ...entries })

  const isMoved = sale && (day !== sale.sana || form.branchId !== sale.branch_id)

  const store = (entry: Correction, id: string): Promise<Stored> => (sale ? correctSale(sale, entry) : addSale(entry, id))
  const { save, isSaving } = useSaveOnce(store, {
    name: sale ? `sale_${sale.id}` : 'sale_added',
    about: 'itself',
  })

  async function addSale({ values, branchId: branch_id, day: sana }: Correction, id: string): Promise<Stored> {
    try {
      const result = await createSale({ id, user_id: user?.id, branch_id, sana, values })
      return result.ok && result.duplicate ? { ok: false, error: DAY_TAKEN } : result
    } catch (error) {
      return { ok: false, error: toFriendlyError(error) }
    }
  }

  async function submit() {
    setIsChecked(true)
    const { branch_id } = saleBranchScope(profile?.role, profile?.branch_id, form.branchId)
    if (!branch_id) return showError('Filial tanlang (majburiy)')
    if (!day) return
    const result = await save({ values: form.amounts, branchId: branch_id, day, reason: form.reason })
    if (!result) return
    onChange()
    if (!result.ok) return showError(result.error || 'Xatolik')
    hapticSuccess()
    const done = sale ? 'Savdo yangilandi' : "Savdo qo'shildi"
    const corrected = describeCorrected(result.corrected)
    const description = [result.offline ? `${done} — internet qaytganda yuboriladi` : done, corrected].filter(Boolean).join('. ')
    notify.success('Muvaffaqiyatli', { description })
    onClose()
  }

  return (
    <Dialog open onOpenChange={() => !isSaving && onClose()}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{sale ? 'Savdoni tahrirlash' : "Yangi savdo qo'shish"}</DialogTitle>
        </DialogHeader>
        <form
          id="sale"
          noValidate
          inert={isSaving}
          className="grid gap-4"
          onSubmit={(event) => {
            event.preventDefault()
            void submit()
          }}
        >
          {sale && <SignedFor sale={sale} />}
          <SaleBranchField branchId={form.branchId} onChange={(id) => change({ branchId: id })} isRefused={isChecked && !form.branchId} />
          <SaleDayField
            day={day}
            onChange={(chosen) => change({ day: chosen })}
            isRefused={isChecked && !day}
            hint={`Barcha hisob-kitoblar shu sanaga bog'lanadi${isMoved ? ". Savdo bilan birga kiritilgan qaytarishlar ham ko'chadi" : ''}`}
          />
          <div className="grid grid-cols-2 items-end gap-x-3 gap-y-4">
            {SALE_FIELDS.map(({ column, label }) => (
              <Field key={column} label={label} className={column === 'naxt' ? 'col-span-2' : undefined}>
                <MoneyInput
                  value={form.amounts[column] ?? ''}
                  onChange={(text) => change({ amounts: { ...form.amounts, [column]: text } })}
                  className="font-semibold"
                />
              </Field>
            ))}
          </div>
          {sale && (
            <Field label="Izoh (ixtiyoriy)">
              <Textarea
                rows={2}
                placeholder="Qo'shimcha izoh..."
                value={form.reason}
                onChange={(event) => change({ reason: event.target.value })}
              />
            </Field>
          )}
          <p className="flex flex-wrap items-baseline justify-between gap-x-4 font-semibold">
            Jami: <span className="amount font-bold text-xl">{fmtSom(saleTotal(form.amounts))}</span>
          </p>
          <FormAttentionMessage />
        </form>
        <DialogFooter>
          <Button variant="outline" disabled={isSaving} onClick={onClose}>
            Bekor qilish
          </Button>
          <Button type="submit" form="sale" busy={isSaving}>
            Saqlash
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
