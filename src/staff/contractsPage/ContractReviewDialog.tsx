import { useQuery } from '@tanstack/react-query'
import { CircleCheck } from 'lucide-react'
import { useEffect, useState } from 'react'
import { formatUz } from '#/core/numberFormat'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { useAuth } from '#/core/session/useAuth'
import { Button } from '#/core/ui/Button'
import { classes } from '#/core/ui/classes'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Field } from '#/core/ui/form/Field'
import { SignaturePad } from '#/core/ui/form/SignaturePad'
import { Textarea } from '#/core/ui/form/Textarea'
import { Loaded } from '#/core/ui/Loaded'
import { Notice } from '#/core/ui/Notice'
import { StatCard } from '#/core/ui/StatCard'
import { notify, toast } from '#/core/ui/toast'
import type { ContractDialogProps } from './contractDialog'
import { resolveStampUrl } from './contractDocument'
import { contractQuery, type EmploymentContract } from './contracts'
import { type ContractDecision, decideContract } from './contractWrites'

/** The director signs what an employee has sent, or sends it back with a reason. */
export function ContractReviewDialog({ open, onOpenChange, contract }: ContractDialogProps) {
  const { save, isSaving } = useSaveOnce(decideContract, { name: 'contract_review', about: 'itself' })

  async function decide(decision: ContractDecision) {
    const result = await save(decision)
    if (!result) return
    if (!result.ok) return toast({ title: 'Xato', description: result.error, destructive: true })
    if ('signature' in decision) notify.success('Tasdiqlandi ✅', { description: 'PDF va JPG yaratildi' })
    else notify.success('Rad etildi', { description: 'Hodimga xabar yuborildi' })
    onOpenChange(false)
  }

  return (
    <Dialog open={open} onOpenChange={(next) => !isSaving && onOpenChange(next)}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle className="wrap-anywhere">Shartnoma — {contract.employee_name}</DialogTitle>
        </DialogHeader>
        <Review id={contract.id} isSaving={isSaving} onDecide={decide} />
      </DialogContent>
    </Dialog>
  )
}

type ReviewProps = { isSaving: boolean; onDecide: (decision: ContractDecision) => void }

function Review({ id, ...props }: ReviewProps & { id: string }) {
  return <Loaded query={useQuery(contractQuery(id))}>{(contract) => <Decision {...props} contract={contract} />}</Loaded>
}

function Decision({ contract, isSaving, onDecide }: ReviewProps & { contract: EmploymentContract }) {
  const { user } = useAuth()
  const [mode, setMode] = useState<'choose' | 'approve' | 'reject'>('choose')
  const [signature, setSignature] = useState<string | null>(null)
  const [reason, setReason] = useState('')
  // It is there by the time that the director has signed.
  useEffect(() => void resolveStampUrl(), [])
  if (!user) return null
  const seen = { contract, directorId: user.id }

  function approve() {
    if (signature) return onDecide({ ...seen, signature })
    toast({ title: "Imzo qo'yilmadi", description: 'Iltimos, imzoni chizing', destructive: true })
  }

  const back = (
    <Button variant="outline" disabled={isSaving} onClick={() => setMode('choose')}>
      Orqaga
    </Button>
  )
  return (
    <>
      {mode === 'choose' && (
        <>
          <Terms contract={contract} />
          <DialogFooter>
            <Button variant="outline" className="text-destructive" onClick={() => setMode('reject')}>
              Rad etish
            </Button>
            <Button onClick={() => setMode('approve')}>Tasdiqlash</Button>
          </DialogFooter>
        </>
      )}
      {/* Only hidden: who goes back to the terms finds his signature again. */}
      <div hidden={mode !== 'approve'}>
        <h3 className="mb-2">Direktor imzosi</h3>
        <SignaturePad onSignatureChange={setSignature} />
        <p className="mt-2 text-ink-3 text-sm">Muhr avtomatik qo'shiladi. PDF + JPG yaratiladi.</p>
      </div>
      {mode === 'approve' && (
        <DialogFooter>
          {back}
          <Button busy={isSaving} onClick={approve}>
            Saqlash va yaratish
          </Button>
        </DialogFooter>
      )}
      {mode === 'reject' && (
        <>
          <Field label="Rad etish sababi (ixtiyoriy, lekin tavsiya etiladi)">
            <Textarea
              rows={4}
              placeholder="Hodimga ko'rinadigan sabab..."
              value={reason}
              disabled={isSaving}
              onChange={(event) => setReason(event.target.value)}
            />
          </Field>
          <DialogFooter>
            {back}
            <Button variant="destructive" busy={isSaving} onClick={() => onDecide({ ...seen, reason })}>
              Rad etish
            </Button>
          </DialogFooter>
        </>
      )}
    </>
  )
}

function Terms({ contract }: { contract: EmploymentContract }) {
  const { bonus_amount, work_start, work_end } = contract
  // Nobody signs a rounded sum: a whole row has room for all its digits.
  const wholeRow = 'max-sm:basis-full'
  const hours = `${work_start?.slice(0, 5) ?? '09:00'}–${work_end?.slice(0, 5) ?? '18:00'}`
  return (
    <>
      <div className="tiles">
        <StatCard title="Oylik" value={`${formatUz(contract.fixed_salary)} so'm`} className={wholeRow} />
        <StatCard
          title="Bonus"
          value={bonus_amount > 0 ? `${formatUz(bonus_amount)} so'm` : "Yo'q"}
          className={classes(wholeRow, bonus_amount > 0 && 'tone-gold')}
        />
        <StatCard title="KPI" value={`${contract.kpi_total || 100} ball`} />
        <StatCard title="Ish vaqti" value={hours} />
      </div>
      <p className="wrap-anywhere">
        Lavozim: {contract.position || '—'} · {contract.work_days || '—'}
      </p>
      {contract.agreed_to_terms && <Notice tone="success" icon={CircleCheck} title="Hodim javobgarlik bandiga rozi bo'lgan" />}
    </>
  )
}
