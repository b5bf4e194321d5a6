import { useState } from 'react'
import { type DayKey, formatYmd, parseYmd } from '#/core/days'
import { hapticSuccess } from '#/core/haptics'
import { fmtSom } from '#/core/numberFormat'
import { type BranchLite, branchChoices, useBranchNames } from '#/core/query/referenceData'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Field } from '#/core/ui/form/Field'
import { NativeDateField } from '#/core/ui/form/NativeDateField'
import { Select } from '#/core/ui/form/Select'
import { Textarea } from '#/core/ui/form/Textarea'
import { Notice } from '#/core/ui/Notice'
import { notify, showError } from '#/core/ui/toast'
import { useToday } from '#/core/useToday'
import { COLLECTION_PAYMENT_TYPES, type CollectionPaymentType, collectionTypeLabel } from './collectionRules'
import { closeOldPeriod, type LegacyCloseGroup, type OldPeriod } from './handOver'

type LegacyCloseDialogProps = {
  branches: readonly BranchLite[]
  onClose: () => void
  /** The backend has closed days, or may have. */
  onChange: () => void
}

/** For a pharmacy that begins to keep account of its hand-overs: everything before counts as handed over. */
export function LegacyCloseDialog({ branches, onClose, onChange }: LegacyCloseDialogProps) {
  const today = useToday()
  const [until, setUntil] = useState<DayKey>()
  const [branchId, setBranchId] = useState('all')
  const [type, setType] = useState<CollectionPaymentType | 'all'>('all')
  const [note, setNote] = useState('')
  const [isRefused, setIsRefused] = useState(false)
  const [closed, setClosed] = useState<LegacyCloseGroup[]>()
  const { save, isSaving } = useSaveOnce(submit)

  async function submit(period: OldPeriod) {
    const result = await closeOldPeriod(period)
    onChange()
    if (!result.ok) {
      showError(result.error)
      return result
    }
    hapticSuccess()
    notify.success('Eski davr yopildi')
    setClosed(result.closed)
    return result
  }

  function confirm() {
    if (!until || until >= today) return setIsRefused(true)
    void save({ until, branchId: branchId === 'all' ? null : branchId, type: type === 'all' ? null : type, note })
  }

  return (
    <Dialog open onOpenChange={() => !isSaving && onClose()}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Eski davrni yopish</DialogTitle>
        </DialogHeader>
        {closed ? (
          <ClosedGroups groups={closed} isSaving={isSaving} onClose={onClose} />
        ) : (
          <>
            <Field label="Sana (shu sanagacha)" error={isRefused && 'Bugundan oldingi sanani tanlang'}>
              <NativeDateField
                value={until ? parseYmd(until) : undefined}
                max={parseYmd(today)}
                onChange={(day) => {
                  setUntil(formatYmd(day))
                  setIsRefused(false)
                }}
              />
            </Field>
            <Select aria-label="Filial" value={branchId} onChange={setBranchId} options={branchChoices(branches)} />
            <Select
              aria-label="Pul turi"
              value={type}
              onChange={setType}
              options={[{ value: 'all', label: 'Barcha pul turlari' }, ...COLLECTION_PAYMENT_TYPES]}
            />
            <Textarea rows={2} aria-label="Izoh" placeholder="Izoh" value={note} onChange={(event) => setNote(event.target.value)} />
            <Notice
              title="Shu sanagacha topshirilmagan barcha kunlar 'pul avval topshirilgan' deb yopiladi, kassa qoldig'i o'zgarmaydi"
              tone="warning"
            />
            <DialogFooter>
              <Button variant="outline" disabled={isSaving} onClick={onClose}>
                Bekor qilish
              </Button>
              <Button variant="destructive" disabled={!until} busy={isSaving} onClick={confirm}>
                Yopish
              </Button>
            </DialogFooter>
          </>
        )}
      </DialogContent>
    </Dialog>
  )
}

type ClosedGroupsProps = { groups: readonly LegacyCloseGroup[]; isSaving: boolean; onClose: () => void }

function ClosedGroups({ groups, isSaving, onClose }: ClosedGroupsProps) {
  const branchNames = useBranchNames()
  return (
    <>
      {groups.length === 0 && <p className="py-4 text-center text-ink-2">Yopiladigan kun topilmadi</p>}
      <ul className="grid gap-2">
        {groups.map((group) => {
          const number = group.raqam ?? group.collection_no
          return (
            <li key={group.branch_id + group.payment_type} className="rounded-field bg-sunken px-3.5 py-2.5">
              <p className="font-semibold">
                {group.branch_nom ?? branchNames.get(group.branch_id) ?? '—'} · {collectionTypeLabel(group.payment_type)}
              </p>
              <p className="text-ink-2 text-sm">
                {group.kunlar} kun · {fmtSom(group.summa)}
                {number && ` · ${number}`}
              </p>
            </li>
          )
        })}
      </ul>
      <DialogFooter>
        {/* It stands where the other one was pressed. */}
        <Button disabled={isSaving} onClick={onClose}>
          Yopish
        </Button>
      </DialogFooter>
    </>
  )
}
