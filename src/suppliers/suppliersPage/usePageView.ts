import { type UseQueryResult, useQuery } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useLocation, useNavigate } from 'react-router'
import { notify } from '#/core/ui/toast'
import { useHighlight } from '#/core/ui/useHighlight'
import { supplierTxQuery } from '../ledger/ledgerQuery'
import type { Supplier } from '../ledger/supplierWrites'
import type { SupplierTxKind } from '../supplierDebt'
import { followAddress, followHighlight, type LedgerTab, type PagePlace, placeAbove } from './pageView'

const NOT_FOUND = 'Distribyutor topilmadi'

/** Kept with the step of the history. `isBelow`: the place above it lies one step back. */
type StepState = { place?: PagePlace; isBelow?: boolean } | null

/**
 * Where the user is on the page, led there by himself or by the address (`onLed`), and the ledger rows that belong there. Every place is a
 * step of the history: the phone's back button leads from a distributor to the list.
 */
export function usePageView(suppliersRead: UseQueryResult<Supplier[]>, onLed: () => void) {
  const { data: suppliers, isSuccess, isFetching } = suppliersRead
  const { pathname, search: address, state, key } = useLocation()
  const navigate = useNavigate()
  const step = state as StepState
  // The router takes its time: until it has come along, a quick second tap must not meet the buttons of the place before.
  const [next, setNext] = useState<{ place: PagePlace; after: string }>()
  if (next && next.after !== key) setNext(undefined)
  const { mode, supplierId } = next?.place ?? step?.place ?? followAddress(address, suppliers ?? [])
  const ledger = useQuery(supplierTxQuery(supplierId))

  const highlight = useHighlight()
  const [open, setOpen] = useState<LedgerTab>({ tab: 'qarz', highlight: null })
  const followed = supplierId ? followHighlight(open, highlight, ledger.data ?? []) : open
  if (followed !== open) setOpen(followed)

  // The row that the address has led to is soon taken out of it.
  const isLed = !next && !step?.place && mode !== 'entry'
  const keepPlace = useEffectEvent(() => {
    onLed()
    navigate(pathname + address, { replace: true, state: { ...step, place: { mode, supplierId } } })
  })
  useEffect(() => {
    if (isLed) keepPlace()
  }, [isLed])

  function goBack() {
    const place = placeAbove({ mode, supplierId })
    setNext({ place, after: key })
    if (step?.isBelow) navigate(-1)
    else navigate(pathname, { replace: true, state: { place } })
  }

  // The open one now belongs to another branch: its rows alone must not pass for the whole ledger.
  const isGone = supplierId !== null && isSuccess && !isFetching && !suppliers?.some(({ id }) => id === supplierId)
  const leave = useEffectEvent(() => {
    notify.info(NOT_FOUND)
    goBack()
  })
  useEffect(() => {
    if (isGone) leave()
  }, [isGone])

  // The list may have been an old one, in which he was not archived yet: then the link has led to a list that no longer shows him.
  const isSomebodyShown = supplierId !== null || next !== undefined
  useAnswerToLink(address, suppliersRead, (linked) => {
    if (isSomebodyShown || (linked && !linked.archived_at)) return
    if (linked) navigate(pathname, { replace: true, state: { ...step, place: { mode, supplierId: linked.id } } })
    else notify.info(NOT_FOUND)
  })

  const listPosition = useRef(0)
  function go(place: PagePlace) {
    listPosition.current = place.supplierId ? window.scrollY : 0
    setNext({ place, after: key })
    navigate(pathname, { state: { place, isBelow: true } })
  }
  // Back in the list, he finds the place where he left it.
  useEffect(() => {
    const position = mode !== 'entry' && !supplierId ? listPosition.current : 0
    const frame = requestAnimationFrame(() => window.scrollTo(0, position))
    return () => cancelAnimationFrame(frame)
  }, [mode, supplierId])

  return {
    mode,
    supplierId,
    tab: followed.tab,
    ledger,
    go,
    goBack,
    showKind: (tab: SupplierTxKind) => setOpen((current) => ({ ...current, tab })),
  }
}

/** Tells once whom a link has named, if anybody. The list may be an old one at first: only its next read knows. */
function useAnswerToLink(
  address: string,
  { data: suppliers, isSuccess, isFetching }: UseQueryResult<Supplier[]>,
  onAnswer: (linked: Supplier | undefined) => void,
) {
  const parameters = new URLSearchParams(address)
  const named = parameters.get('supplier') ?? parameters.get('highlight')
  // Kept, because the name is soon taken out of the address.
  const [asked, setAsked] = useState({ id: named, isAnswered: named === null })
  if (named && named !== asked.id) setAsked({ id: named, isAnswered: false })
  const canAnswer = !asked.isAnswered && isSuccess && !isFetching
  const answer = useEffectEvent(() => {
    onAnswer(suppliers?.find(({ id }) => id === asked.id))
    setAsked({ ...asked, isAnswered: true })
  })
  useEffect(() => {
    if (canAnswer) answer()
  }, [canAnswer])
}
