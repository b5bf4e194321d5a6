import { CloudOff, FileSpreadsheet, Undo2 } from 'lucide-react'
import { type FormEvent, Suspense, useState } from 'react'
import { WrongDateNotice } from '#/attendance/WrongDateNotice'
import { useExport } from '#/core/files/useExport'
import { ModuleGuideButton } from '#/core/moduleGuide/ModuleGuideButton'
import { useOnlineStatus } from '#/core/offline/useOnlineStatus'
import { useBranchNames } from '#/core/query/referenceData'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import { isManagerOrDirector, toRole } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { ActionBar } from '#/core/ui/ActionBar'
import { ActionRow } from '#/core/ui/ActionRow'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { DraftRecoveryBanner } from '#/core/ui/form/DraftRecoveryBanner'
import { FormAttentionMessage } from '#/core/ui/form/FormAttentionMessage'
import { FormScrollContainer } from '#/core/ui/form/FormScrollContainer'
import { useFormDraft } from '#/core/ui/form/useFormDraft'
import { Loaded } from '#/core/ui/Loaded'
import { lazyDialog } from '#/core/ui/lazyDialog'
import { Notice } from '#/core/ui/Notice'
import { OldFigures } from '#/core/ui/OldFigures'
import { PageHeader } from '#/core/ui/PageHeader'
import { Spinner } from '#/core/ui/Spinner'
import { notify, showError } from '#/core/ui/toast'
import { useToday } from '#/core/useToday'
import { NoBranchNotice } from '#/sales/NoBranchNotice'
import { SmenaWarningBanner } from '#/sales/SmenaWarningBanner'
import { useMoneySources } from '#/sales/useMoneySources'
import { useSmenaSanaPreview } from '#/sales/useSmenaSanaPreview'
import { ExpenseFields } from './expensesPage/ExpenseFields'
import { ExpenseFilterFields } from './expensesPage/ExpenseFilterFields'
import { ExpenseHistory } from './expensesPage/ExpenseHistory'
import {
  emptyExpenseForm,
  expenseCategories,
  readExpense,
  type Spender,
  sourceLimitsOf,
  sourceOf,
  spendingOf,
  takeUpDraft,
  toDraft,
} from './expensesPage/expenseForm'
import { useExpenseList } from './expensesPage/useExpenseList'
import { useSaveExpense } from './expensesPage/useSaveExpense'

const CustomerReturnDialog = lazyDialog(async () => (await import('./expensesPage/CustomerReturnDialog')).CustomerReturnDialog)
const loadExport = async () => (await import('./expensesPage/exportExpenses')).exportExpenses

/** A copy tells the form that a stored expense has left empty from a new one: a tap too many must not hide that it is stored. */
const emptiedForm = { ...emptyExpenseForm }

/** What a branch spends. Managers and the director also see what was spent before. */
export function ExpensesPage() {
  const { user, profile } = useAuth()
  const seesHistory = isManagerOrDirector(profile?.role)
  const spender: Spender = { id: user?.id ?? null, role: toRole(profile?.role), branchId: profile?.branch_id ?? null }
  const isOnline = useOnlineStatus()
  const today = useToday()
  const [entered, setForm] = useState(emptyExpenseForm)
  const form = { ...entered, source: useMoneySources(sourceLimitsOf(spender)).offered(entered.source) }
  const [isChecked, setIsChecked] = useState(false)
  const [isReturning, setIsReturning] = useState(false)
  const draft = useFormDraft('expense_new', toDraft({ ...entered, source: sourceOf(entered, spender) }, entered.day ?? today))
  const { save, isSaving, isUnderWay } = useSaveExpense(draft.setDraftAside)
  const list = useExpenseList(seesHistory)
  const excel = useExport(loadExport)
  useRealtimeTable('expenses', [])

  const expense = readExpense(form, spender, today)
  const refusal = 'field' in expense ? expense : undefined
  const day = form.day ?? today
  const { branchId } = spendingOf(form, spender)
  const branchNames = useBranchNames()
  const smena = useSmenaSanaPreview(branchId, day)

  async function submit(event: FormEvent) {
    event.preventDefault()
    setIsChecked(true)
    if ('field' in expense) {
      if (entered !== emptiedForm) notify.error(expense.title, { description: expense.text })
      return
    }
    if (!(await save(expense, smena.data))) return
    draft.clearDraft()
    setIsChecked(false)
    setForm(emptiedForm)
  }

  function recoverDraft() {
    setForm(takeUpDraft(draft.getDraft() ?? {}, spender))
    draft.acceptDraft()
  }

  function exportFound() {
    if (list.found.length === 0) return showError("Export qilish uchun ma'lumot yo'q")
    void excel.run({
      expenses: list.found,
      days: { from: list.filters.from, to: list.filters.to },
      exportedBy: profile?.ism,
      note: list.note,
    })
  }

  const returned = 'Qaytarib olingan tovar'
  const openReturn = () => setIsReturning(true)
  return (
    <div className="grid gap-3">
      {seesHistory ? (
        <>
          <PageHeader
            title="Xarajatlar"
            beside={<ModuleGuideButton moduleKey="expenses" />}
            detail="Xarajatlarni boshqarish va nazorat qilish"
          />
          <ActionRow
            actions={[
              { label: returned, icon: Undo2, onClick: openReturn, destructive: true },
              { label: 'Excel', icon: FileSpreadsheet, onClick: exportFound, busy: excel.isRunning, disabled: !list.query.data },
            ]}
          />
        </>
      ) : (
        <PageHeader
          title="Xarajatlar"
          beside={<ModuleGuideButton moduleKey="expenses" />}
          detail="Xarajat kiritish va tarix"
          action={
            <Button variant="outline" size="small" className="text-destructive" onClick={openReturn}>
              {returned}
            </Button>
          }
        />
      )}
      <Suspense>
        <CustomerReturnDialog open={isReturning} onOpenChange={setIsReturning} branchId={branchId ?? spender.branchId} />
      </Suspense>
      {!isOnline && (
        <Notice title="Internet yo‘q" tone="warning" icon={CloudOff}>
          Xarajat qurilmada saqlanadi va keyin yuboriladi.
        </Notice>
      )}
      <WrongDateNotice />
      <NoBranchNotice entry="Xarajat" />
      <DraftRecoveryBanner
        draft={draft}
        onRecover={recoverDraft}
        lost={[form.source !== entered.source && 'Filial / manba']}
        bookedOn={branchNames.get(branchId ?? '')}
      />
      <form onSubmit={submit} noValidate className="grid gap-3">
        <FormScrollContainer scrollMode="page" extraPadding={0} inert={isUnderWay} className="grid gap-3">
          <Card className="grid gap-4">
            <h2>Yangi xarajat</h2>
            <ExpenseFields
              form={form}
              spender={spender}
              day={day}
              categories={expenseCategories([...list.categories, form.turi])}
              refusal={isChecked ? refusal : undefined}
              onChange={(entries) => setForm((current) => ({ ...current, ...entries }))}
            />
          </Card>
          <FormAttentionMessage />
          <SmenaWarningBanner date={day} previewDate={smena.data} failed={smena.isError} />
        </FormScrollContainer>
        <ActionBar>
          <Button type="submit" disabled={isSaving}>
            {isUnderWay && <Spinner />}
            {isUnderWay ? 'Saqlanmoqda...' : 'Saqlash'}
          </Button>
        </ActionBar>
      </form>
      {seesHistory && (
        <>
          <OldFigures heads={['expenses']} />
          <ExpenseFilterFields
            filters={list.filters}
            onChange={list.setFilters}
            categories={list.categories}
            authors={list.authors}
            found={list.query.data && { count: list.found.length, sum: list.sum }}
          />
          <Loaded query={list.query} failedTitle="Xarajatlar yuklanmadi">
            {() => <ExpenseHistory expenses={list.shown} sum={list.sum} note={list.note} />}
          </Loaded>
        </>
      )}
    </div>
  )
}
