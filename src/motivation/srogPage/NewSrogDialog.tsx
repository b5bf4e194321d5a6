import { Sparkles } from 'lucide-react'
import { useState } from 'react'
import { toAmount } from '#/core/money'
import { toRawNumber } from '#/core/numberFormat'
import type { BranchLite } from '#/core/query/referenceData'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { ListChoice } from '#/core/ui/form/ListChoice'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { Textarea } from '#/core/ui/form/Textarea'
import { Notice } from '#/core/ui/Notice'
import { tellEarlier } from '#/core/ui/tellEarlier'
import { toast } from '#/core/ui/toast'
import { formatBonus } from '../bonusFigures'
import { srogBonus } from './srogCampaign'
import type { SrogViewer } from './srogFigures'
import { createSrogCampaign, emptySrogCampaign } from './srogWrites'

const MOST_PERCENT = 100
const MOST_DAY_DIGITS = 4

type NewSrogDialogProps = {
  open: boolean
  onOpenChange: (open: boolean) => void
  viewer: SrogViewer
  branches: readonly BranchLite[]
  onCreated: () => void
}

/** Begins a quick sale. What was typed stays until the campaign is created. */
export function NewSrogDialog({ open, onOpenChange, viewer, branches, onCreated }: NewSrogDialogProps) {
  const [typed, setTyped] = useState(emptySrogCampaign)
  const { save, isSaving } = useSaveOnce(createSrogCampaign, {
    name: 'srog_new',
    about: null,
    beside: ['note'],
    formerly: ({ userId, ownBranchId, ...form }) => ({ form, userId, ownBranchId }),
    open,
  })
  const ownBranchId = viewer.role === 'menejer' ? viewer.branchId : null
  const isManager = viewer.role === 'menejer'
  const form = isManager ? { ...typed, branchId: ownBranchId ?? '' } : typed
  const change = (part: Partial<typeof typed>) => setTyped({ ...typed, ...part })
  const percent = toAmount(form.percent)
  const fund = srogBonus(toAmount(form.total), percent)

  async function create() {
    const result = await save({ ...form, userId: viewer.userId, ownBranchId })
    if (!result) return
    if (!result.ok) return toast({ title: result.title, description: result.description, destructive: true })
    if (result.earlier) tellEarlier(result.stands, result.earlier)
    else toast({ title: 'Kampaniya yaratildi' })
    setTyped(emptySrogCampaign)
    onOpenChange(false)
    onCreated()
  }

  function changePercent(text: string) {
    const next = toRawNumber(text.replace(',', '.'))
    if (toAmount(next) <= MOST_PERCENT) change({ percent: next })
  }

  return (
    <Dialog open={open} onOpenChange={(next) => !isSaving && onOpenChange(next)}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Yangi kampaniya</DialogTitle>
        </DialogHeader>
        <Field label="Nom">
          <Input
            placeholder="Masalan: Yanvar aksiyasi"
            value={form.title}
            disabled={isSaving}
            enterKeyHint="next"
            onChange={(event) => change({ title: event.target.value })}
          />
        </Field>
        <Field label={<>Filial {isManager && <span className="font-normal text-ink-3">(o'zingiznikiga biriktirilgan)</span>}</>}>
          {isManager ? (
            <Input disabled value={branches.find(({ id }) => id === ownBranchId)?.nom ?? '—'} />
          ) : (
            <ListChoice
              value={form.branchId}
              onChange={(branchId) => change({ branchId })}
              disabled={isSaving}
              placeholder="Filial tanlang"
              options={branches.map(({ id, nom }) => ({ value: id, label: nom }))}
            />
          )}
        </Field>
        <Field label="Umumiy summa (so'm)">
          <MoneyInput
            placeholder="5 000 000"
            value={form.total}
            disabled={isSaving}
            onChange={(total) => change({ total })}
            className="h-14 font-bold text-xl"
          />
        </Field>
        <div className="grid grid-cols-2 gap-3">
          <Field label="Bonus (%)">
            <Input
              inputMode="decimal"
              enterKeyHint="next"
              value={form.percent}
              disabled={isSaving}
              onChange={(event) => changePercent(event.target.value)}
            />
          </Field>
          <Field label="Muddat (kun)">
            <Input
              inputMode="numeric"
              enterKeyHint="next"
              value={form.days}
              disabled={isSaving}
              onChange={(event) => change({ days: event.target.value.replace(/\D/g, '').slice(0, MOST_DAY_DIGITS) })}
            />
          </Field>
        </div>
        {toAmount(form.total) > 0 && percent > 0 && (
          <Notice title={`Avtomatik bonus fondi: ${formatBonus(fund)} so'm`} icon={Sparkles} className="py-3" />
        )}
        <Field label="Izoh">
          <Textarea rows={2} value={form.note} disabled={isSaving} onChange={(event) => change({ note: event.target.value })} />
        </Field>
        <DialogFooter>
          <Button variant="outline" disabled={isSaving} onClick={() => onOpenChange(false)}>
            Bekor
          </Button>
          <Button disabled={isSaving} onClick={create}>
            {isSaving ? 'Yaratilmoqda...' : 'Yaratish'}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
