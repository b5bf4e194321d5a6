import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { NO_CONNECTION } from '#/core/backend/errors'
import { hapticSuccess } from '#/core/haptics'
import { toAmount } from '#/core/money'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { RadioGroup } from '#/core/ui/form/RadioGroup'
import { tellEarlier } from '#/core/ui/tellEarlier'
import { notify } from '#/core/ui/toast'
import { useLastShown } from '#/core/ui/useLastShown'
import { TillWarning } from '#/sales/TillWarning'
import { formatBonus } from '../../bonusFigures'
import type { MotivationCampaign } from '../../campaign'
import { useSellers } from '../../campaigns/useSellers'
import { DialogFigures } from '../../transfer/DialogFigures'
import type { EmployeeBonusTally } from './employeeTallies'
import { findMistake, type PayoutEntry, type PayoutMethod, payBonus, payoutLimits } from './payBonus'
import { openLoansQuery } from './payoutQueries'

type BonusPayDialogProps = {
  campaign: MotivationCampaign
  /** Who is paid; nobody closes the dialog. */
  tally: EmployeeBonusTally | undefined
  onClose: () => void
  onPaid: () => void
}

/** Pays an employee what he has earned, in cash or against his loans. */
export function BonusPayDialog({ campaign, tally, onClose, onPaid }: BonusPayDialogProps) {
  const shown = useLastShown(tally)
  const open = tally !== undefined
  const { save, isSaving } = useSaveOnce(payBonus, {
    name: `payout_${campaign.id}`,
    open,
    about: (entry) => entry.employee_id,
    beside: ['note'],
  })

  /** Answers whether the payout may have arrived although its answer got lost. */
  async function pay(entry: PayoutEntry): Promise<boolean> {
    const paid = await save(entry)
    if (!paid) return true
    if (!paid.ok) {
      notify.error(paid.error)
      return paid.error === NO_CONNECTION
    }
    const { amount, payout_method } = paid.stored
    hapticSuccess()
    const done = payout_method === 'debt' ? "bonus qarzni yopishga o'tkazildi" : "to'landi"
    if (paid.earlier) tellEarlier(`${formatBonus(amount)} so'm`, paid.earlier)
    else notify.success(`${formatBonus(amount)} so'm ${done}`)
    onPaid()
    onClose()
    return false
  }

  return (
    <Dialog open={open} onOpenChange={(next) => !next && !isSaving && onClose()}>
      <DialogContent>
        {shown && <PayForm key={shown.employee_id} campaign={campaign} tally={shown} isSaving={isSaving} onCancel={onClose} onPay={pay} />}
      </DialogContent>
    </Dialog>
  )
}

type PayFormProps = {
  campaign: MotivationCampaign
  tally: EmployeeBonusTally
  isSaving: boolean
  onCancel: () => void
  onPay: (entry: PayoutEntry) => Promise<boolean>
}

/** It lives as long as the dialog is open. */
function PayForm({ campaign, tally, isSaving, onCancel, onPay }: PayFormProps) {
  const { profile } = useAuth()
  const { name } = useSellers()(tally.employee_id)
  const loans = useQuery(openLoansQuery(tally.employee_id))
  const limits = payoutLimits(tally.balance, loans.data ?? 0)
  const [method, setMethod] = useState<PayoutMethod>('cash')
  const [amount, setAmount] = useState(String(limits.available))
  const [note, setNote] = useState('')
  // Then the figures may count it already, and only the backend can tell that the next attempt is the same payout.
  const [mayHaveArrived, setMayHaveArrived] = useState(false)
  const isDebt = method === 'debt'

  function chooseMethod(next: PayoutMethod) {
    setMethod(next)
    setAmount(String(next === 'debt' ? limits.debt : limits.available))
  }

  async function submit() {
    const mistake = mayHaveArrived ? '' : findMistake({ method, amount }, limits)
    if (mistake) return notify.error(mistake)
    const target = { campaign_id: campaign.id, branch_id: campaign.branch_id, employee_id: tally.employee_id }
    setMayHaveArrived(await onPay({ ...target, method, amount, note }))
  }

  return (
    <>
      <DialogHeader>
        <DialogTitle>Bonus to'lash</DialogTitle>
        <DialogDescription>
          {name} · {campaign.medicine_name}
        </DialogDescription>
      </DialogHeader>
      <DialogFigures
        figures={[
          { label: 'Topilgan', value: formatBonus(tally.earned) },
          { label: 'Qaytarildi', value: formatBonus(tally.returned), className: 'text-warning' },
          { label: "To'langan", value: formatBonus(tally.paid) },
          { label: 'Mavjud', value: formatBonus(limits.available), className: 'text-success' },
        ]}
      />
      <RadioGroup
        label="To'lov usuli"
        value={method}
        onChange={chooseMethod}
        disabled={isSaving}
        options={[
          { value: 'cash', label: 'Naqd', detail: 'Xodimga naqd beriladi' },
          { value: 'debt', label: 'Qarzni yopish', detail: describeLoans(loans), disabled: !loans.data },
        ]}
      />
      {loans.isError && (
        <Button variant="quiet" size="small" busy={loans.isFetching} onClick={() => void loans.refetch()} className="justify-self-start">
          Qayta urinish
        </Button>
      )}
      {isDebt && (
        <p className="text-ink-2 text-sm">
          Bonus naqd berilmaydi — qarz qoldig'i eng eski qarzdan boshlab kamayadi. Maksimum: {formatBonus(limits.debt)} so'm
        </p>
      )}
      <Field label={isDebt ? "Qarzga o'tkaziladigan summa" : "To'lov miqdori"}>
        <MoneyInput value={amount} onChange={setAmount} disabled={isSaving} className="h-14 font-bold text-xl" />
      </Field>
      {isDebt && limits.debt > 0 && (
        <Button variant="quiet" size="small" disabled={isSaving} onClick={() => setAmount(String(limits.debt))} className="self-start">
          Hammasini yopish ({formatBonus(limits.debt)})
        </Button>
      )}
      <Field label="Izoh (ixtiyoriy)">
        <Input
          placeholder={isDebt ? 'Masalan: Bonus hisobidan qarz yopildi' : "Masalan: Naqd to'landi"}
          value={note}
          disabled={isSaving}
          onChange={(event) => setNote(event.target.value)}
        />
      </Field>
      {/* What the director pays is his own money. */}
      <TillWarning branchId={isDebt || isDirector(profile?.role) ? null : campaign.branch_id} amount={toAmount(amount)} />
      <DialogFooter>
        <Button variant="outline" disabled={isSaving} onClick={onCancel}>
          Bekor
        </Button>
        <Button busy={isSaving} disabled={!mayHaveArrived && (isDebt ? limits.debt : limits.available) <= 0} onClick={submit}>
          {isDebt ? 'Qarzni yopish' : "To'lash"}
        </Button>
      </DialogFooter>
    </>
  )
}

function describeLoans({ data, isError }: { data: number | undefined; isError: boolean }): string {
  if (data === undefined) return isError ? 'Qarz yuklanmadi' : 'Yuklanmoqda...'
  return data > 0 ? `Qarzi: ${formatBonus(data)} so'm` : "Qarzi yo'q"
}
