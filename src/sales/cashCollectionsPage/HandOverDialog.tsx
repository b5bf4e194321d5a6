import { useState } from 'react'
import { hapticSuccess } from '#/core/haptics'
import { toAmount } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { SignaturePad } from '#/core/ui/form/SignaturePad'
import { Textarea } from '#/core/ui/form/Textarea'
import { notify, showError } from '#/core/ui/toast'
import type { CollectionReceipt } from './collectionReceipt'
import { type CollectionDay, type CollectionPaymentType, collectionTypeLabel, sumToHandOver } from './collectionRules'
import { type HandOver, type HandOverResult, handOverDays } from './handOver'
import { printCollectionReceipt } from './printCollectionReceipt'

type HandOverDialogProps = {
  branchId: string
  branchName: string
  type: CollectionPaymentType
  /** Those chosen at the opening, with what is left of them now. */
  days: readonly Pick<CollectionDay, 'sana' | 'qoldiq'>[]
  /** What lies there besides. */
  notIncluded?: string | false | undefined
  submitter: { name: string; position: string }
  onClose: () => void
  /** The backend has booked it, or may have. */
  onChange: () => void
}

export function HandOverDialog({ branchId, branchName, type, days, notIncluded, submitter, onClose, onChange }: HandOverDialogProps) {
  const total = sumToHandOver(days)
  const [signature, setSignature] = useState<string | null>(null)
  const [signedTotal, setSignedTotal] = useState(total)
  const [note, setNote] = useState('')
  const { save, isSaving } = useSaveOnce(submit)

  // Nobody has signed the new amount. Nothing left means that the days are handed over, and there is nothing to sign.
  if (total > 0 && total !== signedTotal) {
    setSignedTotal(total)
    setSignature(null)
  }

  async function submit(handOver: HandOver) {
    const result = await handOverDays(handOver)
    onChange()
    if (!result.ok) {
      showError(result.error)
      return result
    }
    hapticSuccess()
    notify.success('Inkassatsiya qabul qilindi')
    try {
      await printCollectionReceipt(toReceipt(result.booked, handOver))
    } catch (error) {
      showError((error instanceof Error && error.message) || 'Chek chiqarilmadi')
    }
    onClose()
    return result
  }

  const toReceipt = (booked: HandOverResult, handOver: HandOver): CollectionReceipt => ({
    collectionNo: booked.collection_no ?? '—',
    branchName,
    paymentTypeLabel: collectionTypeLabel(type),
    periodStart: booked.period_start ?? days[0]?.sana ?? '',
    periodEnd: booked.period_end ?? days.at(-1)?.sana ?? '',
    amount: toAmount(booked.amount ?? total),
    submitterName: booked.submitter_name ?? submitter.name,
    submitterPosition: booked.submitter_position ?? submitter.position,
    createdAt: booked.created_at ?? new Date().toISOString(),
    note: booked.note ?? (handOver.note.trim() || null),
    signature: booked.signature ?? handOver.signature,
    days: (booked.kunlar?.length ? booked.kunlar : days.map(({ sana, qoldiq }) => ({ sana, summa: qoldiq }))).map(({ sana, summa }) => ({
      sana,
      summa: toAmount(summa),
    })),
  })

  function confirm() {
    if (!signature) return showError('Imzo qo‘ying')
    void save({ branchId, type, days: days.map(({ sana }) => sana), signature, note })
  }

  return (
    <Dialog open onOpenChange={() => !isSaving && onClose()}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Inkassatsiya · {collectionTypeLabel(type)}</DialogTitle>
          <DialogDescription>{branchName}</DialogDescription>
        </DialogHeader>
        <div className="rounded-field bg-sunken p-3.5">
          <p className="flex flex-wrap items-baseline justify-between gap-x-3">
            <span className="text-ink-2">Jami · {days.length} kun</span>
            <strong className="text-xl">{fmtSom(total)}</strong>
          </p>
          <ul className="mt-2 grid max-h-[min(8rem,15dvh)] gap-1 overflow-y-auto border-t pt-2 text-sm">
            {days.map(({ sana, qoldiq }) => (
              <li key={sana} className="flex justify-between gap-3">
                <span className="text-ink-2">{sana}</span>
                <span className="amount">{fmtSom(qoldiq)}</span>
              </li>
            ))}
          </ul>
          {notIncluded && <p className="mt-2 text-sm text-warning">{notIncluded}</p>}
        </div>
        <div className="grid gap-2" inert={isSaving}>
          <p className="label">
            Imzo <span className="text-destructive">*</span>
          </p>
          <SignaturePad key={signedTotal} width={320} height={160} onSignatureChange={setSignature} />
        </div>
        <Textarea
          rows={2}
          aria-label="Izoh (ixtiyoriy)"
          placeholder="Izoh (ixtiyoriy)"
          value={note}
          disabled={isSaving}
          onChange={(event) => setNote(event.target.value)}
        />
        {/* Side by side: on a small phone the pad needs the room. */}
        <DialogFooter>
          <Button variant="outline" disabled={isSaving} onClick={onClose}>
            Bekor qilish
          </Button>
          <Button disabled={!signature} busy={isSaving} onClick={confirm}>
            Topshirish
          </Button>
          {!signature && <p className="text-center text-ink-3 text-sm sm:w-full">Topshirish uchun yuqoridagi maydonga imzo qo‘ying</p>}
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
