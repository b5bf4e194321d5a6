import { useQuery } from '@tanstack/react-query'
import { CloudOff } from 'lucide-react'
import { type FormEvent, useEffect, useState } from 'react'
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
import { parseReturnAmount } from './customerReturns'
import { NoBranchNotice } from './NoBranchNotice'
import { NO_TAKINGS } from './record/salesService'
import { saleTotal } from './saleFields'
import { DayWarnings } from './salesPage/DayWarnings'
import { EnteredSale } from './salesPage/EnteredSale'
import { SaleEntryCard } from './salesPage/SaleEntryCard'
import { SalesHeader } from './salesPage/SalesHeader'
import { SalesHistory } from './salesPage/SalesHistory'
import { SaleTotals } from './salesPage/SaleTotals'
import { reopenSale, takeUpDraft, toDraft, toSaleValues } from './salesPage/saleForm'
import { daySaleQuery, useDayContext, useEnteredSale } from './salesPage/saleQueries'
import { useSaleForm } from './salesPage/useSaleForm'
import { useSaveSale } from './salesPage/useSaveSale'
import { salesMoneyTotal } from './secondCash'
import { needsShiftConfirmation } from './smena'
import { useOpenShift } from './useOpenShift'

/** A branch enters its takings of a day, which closes the shift. */
export function SalesPage() {
  const { profile } = useAuth()
  const isLeader = isManagerOrDirector(profile?.role)
  const isOnline = useOnlineStatus()
  const { form, day, branchId, choosesBranch, change, takeUp, startNext } = useSaleForm()
  const { isFree, unsent, unsentReturn, ...entered } = useEnteredSale(branchId, day)
  const isCorrecting = unsent !== undefined && unsent.row.id === form.corrects
  const sold = isCorrecting ? undefined : entered.sale
  // Who only looks at a day that is sold still has his figures for the one before, also after a restart.
  const place = { day: form.day, branchId: form.branchId || branchId }
  const [lastFree, setLastFree] = useState(place)
  if (isFree && (lastFree.day !== place.day || lastFree.branchId !== place.branchId)) setLastFree(place)
  const draft = useFormDraft('sales_daily', toDraft({ ...form, ...(sold ? lastFree : place) }))
  const [isAsking, setIsAsking] = useState(false)
  const [isChecked, setIsChecked] = useState(false)
  const [isCelebrating, setIsCelebrating] = useState(false)
  const { save, isSaving } = useSaveSale({
    onKept: draft.setDraftAside,
    onSaved: (sale) => {
      draft.clearDraft()
      setIsChecked(false)
      setIsCelebrating(!sale.offline)
      // The day's result, or the form of another day, begins at the top.
      window.scrollTo(0, 0)
      startNext(sale.branchId)
    },
  })

  useRealtimeTable('sales', [])
  const today = useToday()
  const dayContext = { ...useDayContext(branchId, day || today), isToday: !day || day === today }
  const branchNames = useBranchNames()
  const values = toSaleValues(form.amounts)
  const returned = parseReturnAmount(form.customerReturn.summa)
  const typed = saleTotal(values)

  const sale = isSaving ? undefined : sold
  const owing = useOpenShift(branchId)?.since ?? day
  const { sale: enteredThen } = useEnteredSale(branchId, owing) // it may wait on this phone
  // Somebody else may have closed the day for which the draft was typed.
  const offered = takeUpDraft(form, (draft.hasDraft && draft.getDraft()) || {})
  const { data: soldMeanwhile } = useQuery(daySaleQuery(offered.branchId, offered.day ?? ''))
  const isOutdated = Boolean(soldMeanwhile)
  const { discardDraft } = draft
  useEffect(() => {
    if (isOutdated) discardDraft() // it would stand in the way of the next one
  }, [isOutdated, discardDraft])

  function submit(event: FormEvent) {
    event.preventDefault()
    if (isSaving || isAsking) return
    setIsChecked(true)
    if (typed === 0) return showError(NO_TAKINGS)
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
    <div className="wide-page grid gap-3">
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
      {!isOutdated && (
        <DraftRecoveryBanner
          draft={draft}
          onRecover={recoverDraft}
          lost={[!choosesBranch && form.branchId !== '' && form.branchId !== branchId && 'Filial']}
          bookedOn={branchNames.get(branchId)}
        />
      )}
      <div className="grid items-start gap-3 lg:grid-cols-[3fr_2fr]">
        <form onSubmit={submit} noValidate className="grid gap-3">
          <FormScrollContainer scrollMode="page" extraPadding={0} inert={isSaving} className="grid gap-3">
            <SaleEntryCard
              form={form}
              day={day}
              branchId={branchId}
              lastSaved={draft.lastSaved}
              entered={
                sale && (
                  <EnteredSale
                    day={day}
                    branchId={branchId}
                    sale={sale}
                    unsent={unsent}
                    unsentReturn={unsentReturn}
                    onReopen={(waiting) => change(reopenSale(waiting))}
                    form={form}
                  />
                )
              }
              missingDay={owing < day && !enteredThen ? owing : undefined}
              isChecked={isChecked}
              amountsError={isChecked && typed === 0 ? NO_TAKINGS : undefined}
              onChange={(entries) => {
                setIsChecked(false)
                change(entries)
              }}
            />
            {/* Without a network nobody knows what the others have entered. */}
            {branchId && !sale && isOnline && <DayWarnings {...dayContext} />}
            {isLeader && !sale && <SaleTotals values={values} returned={returned} {...dayContext} />}
          </FormScrollContainer>
          {!sale && (
            <ActionBar label={typed > 0 && 'Jami savdo aylanmasi'} sum={typed > 0 ? salesMoneyTotal([values]) : undefined}>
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
          draft={sale ? undefined : { ...values, customer_return: returned }}
        />
      </div>
      {isLeader && <SalesHistory />}
    </div>
  )
}
