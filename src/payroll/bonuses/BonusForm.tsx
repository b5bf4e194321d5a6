import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { type DayKey, formatDateDmy, parseYmd } from '#/core/days'
import { toAmount } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { Button } from '#/core/ui/Button'
import { DialogFooter } from '#/core/ui/Dialog'
import { DayPicker } from '#/core/ui/form/DayPicker'
import { DraftRecoveryBanner } from '#/core/ui/form/DraftRecoveryBanner'
import { Field } from '#/core/ui/form/Field'
import { FormAttentionMessage } from '#/core/ui/form/FormAttentionMessage'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { Textarea } from '#/core/ui/form/Textarea'
import { useFormDraft } from '#/core/ui/form/useFormDraft'
import { Notice } from '#/core/ui/Notice'
import { useToday } from '#/core/useToday'
import { PaidMeanwhile } from '#/sales/PaidMeanwhile'
import { SmenaWarningBanner } from '#/sales/SmenaWarningBanner'
import { SourceBranchSelect } from '#/sales/SourceBranchSelect'
import { parseSourceBranch } from '#/sales/sourceBranch'
import { TillWarning } from '#/sales/TillWarning'
import { useMoneySources } from '#/sales/useMoneySources'
import { useSmenaSanaPreview } from '#/sales/useSmenaSanaPreview'
import type { BonusEmployee, BonusEntry } from './giveBonus'
import { bonusRecordsQuery, findUnpaidQuickSales, QUICK_SALES } from './quickSaleBonus'

type BonusFormProps = { employee: BonusEmployee; isSaving: boolean; onGive: (entry: BonusEntry, onStored: () => void) => void }

/** It lives as long as the dialog is open. */
export function BonusForm({ employee, isSaving, onGive }: BonusFormProps) {
  const { profile } = useAuth()
  const today = useToday()
  const [amountText, setAmountText] = useState('')
  const [note, setNote] = useState('')
  const [chosenDay, setChosenDay] = useState<DayKey | null>(null)
  const [chosenSource, setSource] = useState(employee.branch_id ?? '')
  const day = chosenDay ?? today
  const draft = useFormDraft(`bonus_${employee.user_id}`, { amount: amountText, note, __day: day, __source: chosenSource })
  const recordsQuery = bonusRecordsQuery(employee.user_id)
  const { data: records, isFetching } = useQuery(recordsQuery)
  useRealtimeTable('employee_bonuses', [recordsQuery.queryKey])
  const unpaid = records && findUnpaidQuickSales(records.sales, records.bonuses)
  const isManager = profile?.role === 'menejer'
  const sourceLimits = {
    lockedBranchId: isDirector(profile?.role) ? null : isManager ? profile?.branch_id : employee.branch_id,
    hideDirector: !isManager && !isDirector(profile?.role),
  }
  const source = useMoneySources(sourceLimits).offered(chosenSource)
  const smena = useSmenaSanaPreview(parseSourceBranch(source).branchId ?? employee.branch_id, day)

  function recoverDraft() {
    const stored = (draft.getDraft() ?? {}) as Record<string, string | undefined>
    setAmountText(stored.amount ?? '')
    setNote(stored.note ?? '')
    if (stored.__day) setChosenDay(stored.__day)
    if (stored.__source !== undefined) setSource(stored.__source)
    draft.acceptDraft()
  }

  return (
    <>
      <DraftRecoveryBanner draft={draft} onRecover={recoverDraft} lost={[source !== chosenSource && 'Filial / manba']} />
      {unpaid && (
        <Notice
          title={`${QUICK_SALES}: ${fmtSom(unpaid.amount)} berilmagan`}
          action={
            <Button
              variant="outline"
              size="small"
              onClick={() => {
                setAmountText(String(unpaid.amount))
                setNote(QUICK_SALES)
              }}
            >
              Shu summani kiritish
            </Button>
          }
        >
          {formatDateDmy(unpaid.since)} dan beri.
          {unpaid.others > 0 && ` Shu vaqtda boshqa izoh bilan ${fmtSom(unpaid.others)} bonus berilgan.`}
        </Notice>
      )}
      <Field label="Summa (so'm)">
        <MoneyInput value={amountText} onChange={setAmountText} placeholder="100,000" className="h-14 font-bold text-xl" />
      </Field>
      <TillWarning branchId={parseSourceBranch(source).branchId} amount={toAmount(amountText)} />
      <Field label="Izoh (ixtiyoriy)">
        <Textarea rows={2} placeholder="Bonus sababi..." value={note} onChange={(event) => setNote(event.target.value)} />
      </Field>
      <Field label="Sana *">
        {/* Pressed again, the chosen day stays. */}
        <DayPicker value={day} onChange={(next) => next && setChosenDay(next)} last={parseYmd(today)} />
      </Field>
      <SourceBranchSelect value={source} onChange={setSource} required {...sourceLimits} />
      <FormAttentionMessage />
      <SmenaWarningBanner date={day} previewDate={smena.data} failed={smena.isError} />
      <DialogFooter>
        <Button
          busy={isSaving}
          disabled={!amountText}
          onClick={() => onGive({ userId: employee.user_id, amount: toAmount(amountText), note, day: chosenDay, source }, draft.clearDraft)}
        >
          Bonus berish
        </Button>
        {records && <PaidMeanwhile payments={records.bonuses} isReading={isFetching} isPaying={isSaving} />}
      </DialogFooter>
    </>
  )
}
