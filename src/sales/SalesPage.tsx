import { useQuery } from '@tanstack/react-query'
import { CloudOff } from 'lucide-react'
import { type FormEvent, startTransition, useState } from 'react'
import { WrongDateNotice } from '#/attendance/WrongDateNotice'
import { formatDateDmy } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import { useOnlineStatus } from '#/core/offline/useOnlineStatus'
import { useBranchNames } from '#/core/query/referenceData'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import { isManagerOrDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { ActionBar } from '#/core/ui/ActionBar'
import { AlertDialog } from '#/core/ui/AlertDialog'
import { Button } from '#/core/ui/Button'
import { DraftRecoveryBanner } from '#/core/ui/form/DraftRecoveryBanner'
import { FormScrollContainer } from '#/core/ui/form/FormScrollContainer'
import { useFormDraft } from '#/core/ui/form/useFormDraft'
import { Notice } from '#/core/ui/Notice'
import { Spinner } from '#/core/ui/Spinner'
import { SuccessOverlay } from '#/core/ui/SuccessOverlay'
import { showError } from '#/core/ui/toast'
import { useToday } from '#/core/useToday'
import { CountCashCard } from './CountCashCard'
import { findWaitingSale, waitingSalesQuery } from './cash/waitingSales'
import { parseReturnAmount } from './customerReturns'
import { NoBranchNotice } from './NoBranchNotice'
import { NO_TAKINGS } from './record/salesService'
import { SmenaWarningBanner } from './SmenaWarningBanner'
import { saleTotal } from './saleFields'
import { DayWarnings } from './salesPage/DayWarnings'
import { SaleEntryCard } from './salesPage/SaleEntryCard'
import { SalesHeader } from './salesPage/SalesHeader'
import { SalesHistory } from './salesPage/SalesHistory'
import { SaleTotals } from './salesPage/SaleTotals'
import { toDraft, toSaleValues, withReturn } from './salesPage/saleForm'
import { useDayContext } from './salesPage/saleQueries'
import { useSaleForm } from './salesPage/useSaleForm'
import { useSaveSale } from './salesPage/useSaveSale'
import { WaitingSaleNotice } from './salesPage/WaitingSaleNotice'
import { salesMoneyTotal } from './secondCash'
import { needsShiftConfirmation } from './smena'
import { useOpenShift } from './useOpenShift'
import { useSmenaSanaPreview } from './useSmenaSanaPreview'

/** A branch enters its takings of a day, which closes the shift. */
export function SalesPage() {
  const { profile } = useAuth()
  const isLeader = isManagerOrDirector(profile?.role)
  const isOnline = useOnlineStatus()
  const { form: entered, day, branchId, choosesBranch, change, takeUp, startNext } = useSaleForm()
  const draft = useFormDraft('sales_daily', toDraft({ ...entered, branchId: entered.branchId || branchId }))
  const [isAsking, setIsAsking] = useState(false)
  const [isChecked, setIsChecked] = useState(false)
  const [isCelebrating, setIsCelebrating] = useState(false)
  const { save, isSaving } = useSaveSale({
    onKept: draft.setDraftAside,
    onSaved: (sale) => {
      draft.clearDraft()
      setIsChecked(false)
      setIsCelebrating(!sale.offline)
      // What the day has brought stands above the last field.
      window.scrollTo(0, 0)
      // The message comes first.
      startTransition(() => startNext(sale.branchId))
    },
  })

  useRealtimeTable('sales', [])
  const today = useToday()
  const dayContext = { ...useDayContext(branchId, day || today), isToday: !day || day === today }
  const branchNames = useBranchNames()
  const smena = useSmenaSanaPreview(branchId, day)
  const { data: waitingSales = [] } = useQuery(waitingSalesQuery)
  const waiting = findWaitingSale(waitingSales, branchId, day)
  const form = withReturn(entered, waiting)
  const values = toSaleValues(form.amounts)
  const returned = parseReturnAmount(form.customerReturn.summa)
  const isClosed = Boolean(smena.data && smena.data !== day)
  // Its author may enter anew what has not left the phone.
  const unsent = waiting?.isSaleStored ? undefined : waiting
  const isStored = isClosed && !unsent
  const isEmpty = saleTotal(values) === 0
  const owing = useOpenShift(branchId)?.since

  function submit(event: FormEvent) {
    event.preventDefault()
    if (isSaving || isAsking) return
    setIsChecked(true)
    if (isEmpty) return showError(NO_TAKINGS)
    if (needsShiftConfirmation(profile?.role)) setIsAsking(true)
    else void save(form, day)
  }

  function confirm() {
    void save(form, day)
    setIsAsking(false)
  }

  function recoverDraft() {
    takeUp(draft.getDraft() ?? {})
    draft.acceptDraft()
  }

  return (
    <div className="grid gap-3">
      <SuccessOverlay open={isCelebrating} onClose={() => setIsCelebrating(false)} />
      <AlertDialog
        open={isAsking}
        onOpenChange={setIsAsking}
        title="Savdoni saqlash"
        description={
          <>
            <strong className="mb-2 block text-ink">
              {[branchNames.get(branchId), formatDateDmy(day)].filter(Boolean).join(' · ')} ·{' '}
              <span className="whitespace-nowrap">{fmtSom(salesMoneyTotal([values]))}</span>
              {returned > 0 && <span className="block">Qaytarib olingan tovar: −{fmtSom(returned)}</span>}
            </strong>
            Savdo — smenaning oxirgi amali. Saqlangandan keyin kiritilgan xarajatlar ertangi smenaga o'tadi. Barcha xarajatlarni
            kiritdingizmi?
          </>
        }
        cancelLabel="Orqaga"
        confirmLabel="Ha, saqlash"
        busy={isSaving}
        onConfirm={confirm}
      />
      <SalesHeader isLeader={isLeader} />
      {!isOnline && (
        <Notice title="Internet yo‘q" tone="warning" icon={CloudOff}>
          Savdo qurilmada saqlanadi va keyin yuboriladi. Boshqa raqamlar eskirgan bo‘lishi mumkin.
        </Notice>
      )}
      <WrongDateNotice />
      <NoBranchNotice entry="Savdo" />
      {/* The one that is on its way closes the day too: nobody has to enter it again. */}
      {isClosed && unsent && !isSaving && <WaitingSaleNotice total={saleTotal(unsent.row)} />}
      <DraftRecoveryBanner
        draft={draft}
        onRecover={recoverDraft}
        lost={[!choosesBranch && entered.branchId !== '' && entered.branchId !== branchId && 'Filial']}
        bookedOn={branchNames.get(branchId)}
      />
      <div className="grid items-start gap-3 lg:grid-cols-[3fr_2fr]">
        <form onSubmit={submit} noValidate className="grid gap-3">
          <FormScrollContainer scrollMode="page" extraPadding={0} inert={isSaving} className="grid gap-3">
            <SaleEntryCard
              form={form}
              day={day}
              branchId={branchId}
              lastSaved={draft.lastSaved}
              isStored={isStored}
              missingDay={owing && owing < day ? owing : undefined}
              isChecked={isChecked}
              amountsError={isChecked && isEmpty ? NO_TAKINGS : undefined}
              onChange={(entries) => {
                setIsChecked(false)
                change(entries)
              }}
            />
            {/* Without a network nobody knows what the others have entered. */}
            {branchId && !isClosed && isOnline && <DayWarnings {...dayContext} />}
            {isLeader && !isStored && <SaleTotals values={values} returned={returned} {...dayContext} />}
            {returned > 0 && !isClosed && <SmenaWarningBanner date={day} previewDate={smena.data} failed={smena.isError} />}
          </FormScrollContainer>
          {!isStored && (
            <ActionBar label={!isEmpty && 'Jami savdo aylanmasi'} sum={isEmpty ? undefined : salesMoneyTotal([values])}>
              <Button type="submit" disabled={isSaving}>
                {isSaving && <Spinner />}
                {isSaving ? 'Saqlanmoqda...' : 'Saqlash'}
              </Button>
            </ActionBar>
          )}
        </form>
        <CountCashCard
          branchId={branchId}
          date={day || undefined}
          showDetails={isLeader}
          className="lg:sticky lg:top-18"
          // A day takes only one sale: what is typed beside a stored one brings nothing.
          draft={isClosed ? undefined : { ...values, customer_return: returned }}
        />
      </div>
      {isLeader && <SalesHistory />}
    </div>
  )
}
