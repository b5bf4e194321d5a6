import { ArrowLeft } from 'lucide-react'
import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { type DatePreset, type DateRange, formatYmd, getDateRangePreset, toDateRange } from '#/core/days'
import { Button } from '#/core/ui/Button'
import { DateRangePicker } from '#/core/ui/DateRangePicker'
import { FailedState } from '#/core/ui/FailedState'
import { FilterChips } from '#/core/ui/FilterChips'
import { Field } from '#/core/ui/form/Field'
import { Picker } from '#/core/ui/form/Picker'
import { Spinner } from '#/core/ui/Spinner'
import { BALANCE_EVENT_LABELS, type BalanceEvent, type BranchBalanceLog, summarizeBalanceLogs } from '../branchBalance'
import { useBranchBalanceHistory } from '../useBranchBalanceHistory'
import { type BranchBalanceItem, formatAssetSom } from '../useBranchBalances'
import { BalanceRow } from './BalanceRow'
import { BalanceSourceView } from './BalanceSourceView'

const PRESETS = [
  { value: 'today', label: 'Bugun' },
  { value: 'last7', label: 'Hafta' },
  { value: 'month', label: 'Oy' },
] as const satisfies { value: DatePreset; label: string }[]
type Preset = (typeof PRESETS)[number]['value']

const EVENTS = Object.entries(BALANCE_EVENT_LABELS).map(([value, label]) => ({ value, label }))

/** So far before the end of the list the next page is read. */
const AHEAD = '180px'

type BranchBalanceHistoryProps = { branch: BranchBalanceItem; onBack: () => void }

/** How a branch's reserve came to what it is, and the record behind each change. */
export function BranchBalanceHistory({ branch, onBack }: BranchBalanceHistoryProps) {
  const [preset, setPreset] = useState<Preset | undefined>('month')
  const [days, setDays] = useState<DateRange>(() => getDateRangePreset('month'))
  const [event, setEvent] = useState<BalanceEvent>('all')
  const [opened, setOpened] = useState<BranchBalanceLog>()
  const { period, pages } = useBranchBalanceHistory(branch.id, days.from, days.to, event)
  const summary = period.data && summarizeBalanceLogs(period.data.rows, period.data.priorBalance, branch.asset, event)
  const box = useRef<HTMLDivElement>(null)
  const place = useRef(0)

  // A record takes the place of the list, which comes back where it was.
  useLayoutEffect(() => {
    box.current?.scrollTo({ top: opened ? 0 : place.current })
  }, [opened])

  function change(apply: () => void) {
    apply()
    place.current = 0
    box.current?.scrollTo({ top: 0 })
  }

  const rows = [...new Map(pages.data?.pages.flat().map((row) => [row.id, row])).values()]
  return (
    <div ref={box} className="-mx-5 grid min-h-0 flex-1 auto-rows-max content-start gap-4 overflow-y-auto overscroll-contain px-5 pb-5">
      <div className="sticky top-0 z-10 -mx-5 flex items-center gap-3 border-b bg-surface px-5 pb-3">
        <Button
          variant="outline"
          size="icon"
          aria-label={opened ? 'Tarixga qaytish' : 'Filiallarga qaytish'}
          onClick={opened ? () => setOpened(undefined) : onBack}
        >
          <ArrowLeft aria-hidden />
        </Button>
        <div className="min-w-0 flex-1">
          <h3 className="font-semibold text-lg wrap-anywhere">{branch.nom}</h3>
          <p className="text-ink-3 text-sm">Joriy qoldiq: {formatAssetSom(branch.asset)}</p>
        </div>
      </div>
      {opened ? (
        <BalanceSourceView row={opened} />
      ) : (
        <>
          <FilterChips
            label="Davr"
            value={preset}
            options={PRESETS}
            onChange={(next) =>
              change(() => {
                setPreset(next)
                setDays(getDateRangePreset(next))
              })
            }
          >
            <DateRangePicker
              dateRange={preset ? undefined : toDateRange(days)}
              onConfirm={({ from, to }) =>
                change(() => {
                  setPreset(undefined)
                  setDays({ from: formatYmd(from), to: formatYmd(to) })
                })
              }
            />
          </FilterChips>
          <Field label="Hodisa turi">
            <Picker
              options={EVENTS}
              value={event}
              onChange={(next) => change(() => setEvent(next as BalanceEvent))}
              placeholder="Hodisa turi"
            />
          </Field>
          {summary ? (
            <PeriodSummary {...summary} />
          ) : period.isError ? (
            <FailedState title="Davr xulosasini to‘liq yuklab bo‘lmadi." onRetry={() => void period.refetch()} busy={period.isFetching} />
          ) : (
            <Spinner label="Davr xulosasi yuklanmoqda…" />
          )}
          {pages.data ? (
            rows.length === 0 ? (
              <p className="py-6 text-center text-ink-3">Tanlangan davrda yozuvlar yo‘q.</p>
            ) : (
              <ul>
                {rows.map((row) => (
                  <BalanceRow
                    key={row.id}
                    row={row}
                    step={summary?.details.get(row.id)}
                    onOpen={() => {
                      place.current = box.current?.scrollTop ?? 0
                      setOpened(row)
                    }}
                  />
                ))}
              </ul>
            )
          ) : pages.isError ? (
            <FailedState title="Qoldiq tarixini yuklab bo‘lmadi." onRetry={() => void pages.refetch()} busy={pages.isFetching} />
          ) : (
            <Spinner label="Tarix yuklanmoqda" />
          )}
          {rows.length > 0 && <NextPage pages={pages} box={box} />}
        </>
      )}
    </div>
  )
}

function PeriodSummary({ count, income, outflow, opening, closing, unknown }: ReturnType<typeof summarizeBalanceLogs>) {
  const figures = [
    { label: 'Yozuvlar', value: `${count} ta` },
    { label: 'Jami kirim', value: `+${formatAssetSom(income)}`, ink: 'text-success' },
    { label: 'Jami chiqim', value: `−${formatAssetSom(outflow)}`, ink: 'text-destructive' },
    { label: 'Davr boshida', value: formatAssetSom(opening) },
    { label: 'Davr oxirida', value: formatAssetSom(closing) },
  ]
  return (
    <section aria-label="Davr xulosasi" className="rounded-card bg-sunken px-4 py-3">
      <h4 className="mb-1 font-semibold">Davr xulosasi</h4>
      <dl>
        {figures.map(({ label, value, ink }) => (
          <div key={label} className="flex flex-wrap justify-between gap-x-3 py-1">
            <dt className="text-ink-2">{label}</dt>
            <dd className={`amount ml-auto font-semibold ${ink ?? ''}`}>{value}</dd>
          </div>
        ))}
      </dl>
      {unknown > 0 && (
        <p className="mt-1 text-sm text-warning">
          {unknown} ta eski yozuvda balans oldingi qiymati yo‘q; yo‘nalishi aniqlanmagan summa jamiga qo‘shilmadi.
        </p>
      )}
    </section>
  )
}

type Pages = ReturnType<typeof useBranchBalanceHistory>['pages']

/** The end of the list, which brings the next page when it comes near. */
function NextPage({ pages, box }: { pages: Pages; box: RefObject<HTMLDivElement | null> }) {
  const end = useRef<HTMLDivElement>(null)
  const { hasNextPage, isFetchingNextPage, isFetchNextPageError, fetchNextPage } = pages
  const readOn = useEffectEvent(() => void fetchNextPage())
  const isReady = hasNextPage && !isFetchingNextPage && !isFetchNextPageError
  useEffect(() => {
    if (!end.current || !isReady) return
    // Begun anew after each page: the end may still be in sight.
    const observer = new IntersectionObserver(([entry]) => entry?.isIntersecting && readOn(), { root: box.current, rootMargin: AHEAD })
    observer.observe(end.current)
    return () => observer.disconnect()
  }, [isReady, box])
  return (
    <div ref={end} className="grid min-h-11 place-items-center text-ink-3 text-sm">
      {isFetchingNextPage ? (
        <Spinner label="Keyingi yozuvlar yuklanmoqda" />
      ) : hasNextPage ? (
        <Button variant="outline" size="small" onClick={() => void fetchNextPage()}>
          {isFetchNextPageError ? 'Qayta urinish' : 'Yana yuklash'}
        </Button>
      ) : (
        'Barcha yozuvlar yuklandi'
      )}
    </div>
  )
}
