import { useQuery } from '@tanstack/react-query'
import { TriangleAlert } from 'lucide-react'
import { useState } from 'react'
import { toFriendlyError } from '#/core/backend/errors'
import { type DayKey, formatYmd, parseYmd } from '#/core/days'
import { sumMoney, toAmount } from '#/core/money'
import { formatUz } from '#/core/numberFormat'
import { currentProfiles, profilesLiteQuery, useStaffChoices } from '#/core/query/referenceData'
import { isDirector } from '#/core/session/roles'
import { isApplicant } from '#/core/session/staffScope'
import { AmountRow } from '#/core/ui/Amount'
import { Badge } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { DialogFooter } from '#/core/ui/Dialog'
import { DraftRecoveryBanner } from '#/core/ui/form/DraftRecoveryBanner'
import { Field } from '#/core/ui/form/Field'
import { FormAttentionMessage } from '#/core/ui/form/FormAttentionMessage'
import { ListChoice } from '#/core/ui/form/ListChoice'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { NativeDateField } from '#/core/ui/form/NativeDateField'
import { Textarea } from '#/core/ui/form/Textarea'
import { useFormDraft } from '#/core/ui/form/useFormDraft'
import { Notice } from '#/core/ui/Notice'
import { Spinner } from '#/core/ui/Spinner'
import { useToday } from '#/core/useToday'
import { SmenaWarningBanner } from '#/sales/SmenaWarningBanner'
import { SourceBranchSelect } from '#/sales/SourceBranchSelect'
import { parseSourceBranch } from '#/sales/sourceBranch'
import { TillWarning } from '#/sales/TillWarning'
import { useMoneySources } from '#/sales/useMoneySources'
import { useSmenaSanaPreview } from '#/sales/useSmenaSanaPreview'
import { usePayeeChoices } from '../staffQueries'
import { type Employee, fundingBranchOf, type Lender, type LoanEntry, type OpenLoans, openLoansQuery } from './giveLoan'
import { employeeBranchOf, LOAN_SOURCES } from './LoanSourceBadge'

type LoanFormProps = {
  branchFilter: string | null
  initialUserId: string | null
  lender: Lender
  isSaving: boolean
  onGive: (entry: LoanEntry, employee: Employee | undefined, openLoans: OpenLoans, onStored: () => void) => void
  onClose: () => void
}

/** It lives as long as the dialog is open. */
export function LoanForm({ branchFilter, initialUserId, lender, isSaving, onGive, onClose }: LoanFormProps) {
  const [openedFor] = useState(initialUserId)
  const [userId, setUserId] = useState(openedFor ?? '')
  const [amountText, setAmountText] = useState('')
  const [reason, setReason] = useState('')
  const [chosenDay, setChosenDay] = useState<DayKey | null>(null)
  const [chosenSource, setChosenSource] = useState<string | null>(null)
  const today = useToday()

  const people = useQuery({ ...profilesLiteQuery, refetchOnMount: 'always' })
  const staff = currentProfiles(people.data ?? []).filter(
    (person) => person.user_id && !isApplicant(person.status) && (!branchFilter || person.branch_id === branchFilter),
  )
  // Who has left borrows only when somebody opens the dialog for him.
  const invited = people.data?.find((person) => person.user_id === openedFor)
  const employees = invited && !staff.includes(invited) ? [...staff, invited] : staff
  const employee = employees.find((person) => person.user_id === userId)

  const openLoans = useQuery({ ...openLoansQuery(userId), enabled: userId !== '' })
  const isChecking = openLoans.isFetching
  const loans = isChecking ? [] : (openLoans.data ?? [])
  const owed = sumMoney(loans.map(({ qoldiq }) => qoldiq))

  const amount = toAmount(amountText)
  const ownBranch = lender.role === 'menejer' ? (lender.branchId ?? '') : ''
  const sourceLimits = { lockedBranchId: isDirector(lender.role) ? null : lender.branchId }
  const { offered } = useMoneySources(sourceLimits)
  const firstSource = userId ? employeeBranchOf(employees, userId) : ownBranch
  const source = chosenSource === null ? firstSource : offered(chosenSource)
  const day = chosenDay ?? today
  const draft = useFormDraft('loan_new', {
    // Whom the opener has chosen is no entry of the user.
    selectedUser: userId === openedFor ? '' : userId,
    __userId: userId,
    amount: amountText,
    reason,
    __day: day,
    __source: chosenSource ?? source,
  })
  const smena = useSmenaSanaPreview(fundingBranchOf(source, employee?.branch_id ?? null, lender), day)

  function chooseEmployee(id: string) {
    setUserId(id)
    setChosenSource(null)
  }

  function recoverDraft() {
    const stored = (draft.getDraft() ?? {}) as Record<string, string | undefined>
    chooseEmployee(stored.__userId ?? '')
    setAmountText(stored.amount ?? '')
    setReason(stored.reason ?? '')
    if (stored.__day) setChosenDay(stored.__day)
    if (stored.__source !== undefined) setChosenSource(stored.__source)
    draft.acceptDraft()
  }

  return (
    <>
      <DraftRecoveryBanner
        draft={draft}
        onRecover={recoverDraft}
        lost={[
          userId !== '' && people.isSuccess && !employee && 'Xodim',
          chosenSource !== null && source !== chosenSource && 'Filial / manba',
        ]}
      />
      <Field label="Xodim *" error={people.isError && !people.data && `Xodimlar yuklanmadi: ${toFriendlyError(people.error)}`}>
        <ListChoice
          value={userId}
          onChange={chooseEmployee}
          options={usePayeeChoices(useStaffChoices(employees))}
          placeholder={people.isLoading ? 'Yuklanmoqda...' : 'Xodimni tanlang'}
        />
      </Field>
      {isChecking && <Spinner label="Qarz tekshirilmoqda..." />}
      {owed > 0 && (
        <Notice tone="warning" icon={TriangleAlert} title="Mavjud qarz bor">
          Qoldiq:{' '}
          <Badge tone="warning" className="bg-surface">
            {formatUz(owed)} so'm
          </Badge>{' '}
          — yangi summa qo'shiladi
        </Notice>
      )}
      <Field label="Miqdor (so'm) *">
        <MoneyInput value={amountText} onChange={setAmountText} placeholder="1,000,000" className="h-14 font-bold text-xl" />
      </Field>
      <TillWarning branchId={parseSourceBranch(source).branchId} amount={amount} />
      <Field label="Sana *">
        <NativeDateField value={parseYmd(day)} max={parseYmd(today)} onChange={(date) => setChosenDay(formatYmd(date))} />
      </Field>
      <div className="grid gap-2">
        <SourceBranchSelect value={source} onChange={setChosenSource} required {...sourceLimits} />
        {source && (
          <p className="text-ink-3 text-sm">{LOAN_SOURCES.find(({ value }) => value === parseSourceBranch(source).source)?.detail}</p>
        )}
      </div>
      {userId && amount > 0 && (
        <dl className="card">
          <AmountRow label="Yangi qarz:" value={amount} unit="so'm" total={owed === 0} />
          {owed > 0 && <AmountRow label="Jami qoldiq:" value={sumMoney([owed, amount])} unit="so'm" total />}
        </dl>
      )}
      <Field label="Sabab">
        <Textarea rows={2} placeholder="Ixtiyoriy..." value={reason} onChange={(event) => setReason(event.target.value)} />
      </Field>
      <FormAttentionMessage />
      <SmenaWarningBanner date={day} previewDate={smena.data} failed={smena.isError} />
      <DialogFooter>
        <Button variant="outline" disabled={isSaving} onClick={onClose}>
          Bekor qilish
        </Button>
        <Button
          busy={isSaving}
          disabled={!employee || amount <= 0 || isChecking}
          onClick={() => onGive({ userId, amount, reason: reason.trim(), day: chosenDay, source }, employee, loans, draft.clearDraft)}
        >
          Qarz berish
        </Button>
      </DialogFooter>
    </>
  )
}
