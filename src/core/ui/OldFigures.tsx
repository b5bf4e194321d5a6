import { notifyManager, type Query, type QueryCache, useQueryClient } from '@tanstack/react-query'
import { useCallback, useEffect, useState, useSyncExternalStore } from 'react'
import { formatDateTime } from '#/core/days'
import { useOnlineStatus } from '#/core/offline/useOnlineStatus'
import { Unfolding } from './Unfolding'

/** A read that takes longer is not on its way any more, as far as its reader is concerned. */
const PATIENCE_MS = 4000
/** What is younger while it is read again is no old figure. */
const YOUNG_MS = 5 * 60_000

/** The sums of the business or of its employee. */
const OF_HOMES = ['dashboard', 'my-']

/** Without the problems, which are counted for the menu on every page. */
const isUnder =
  (heads: readonly string[]) =>
  ({ queryKey: [head, name] }: Query): boolean =>
    heads.some((start) => String(head).startsWith(start)) && name !== 'muammolar'

type IsFigure = (query: Query) => boolean
type IsMeant = (state: Query['state']) => boolean

/** When the oldest figure on screen of that state was read; 0 without one. */
function oldestFigure(cache: QueryCache, isFigure: IsFigure, isMeant: IsMeant): number {
  const figures = cache.findAll({ type: 'active', predicate: isFigure }).filter(({ state }) => state.dataUpdatedAt > 0 && isMeant(state))
  return figures.length > 0 ? Math.min(...figures.map(({ state }) => state.dataUpdatedAt)) : 0
}

function useOldestFigure(isFigure: IsFigure, isMeant: IsMeant): number {
  const cache = useQueryClient().getQueryCache()
  const subscribe = useCallback((listener: () => void) => cache.subscribe(notifyManager.batchCalls(listener)), [cache])
  return useSyncExternalStore(subscribe, () => oldestFigure(cache, isFigure, isMeant))
}

const isAny = () => true
const hasFailed = ({ status }: Query['state']) => status === 'error'
const isRead = ({ fetchStatus }: Query['state']) => fetchStatus === 'fetching'

/**
 * Says of when the figures are as soon as they cannot be renewed: a phone with "a network" may still reach nobody. `heads` are those of
 * their queries, or how these begin.
 */
export function OldFigures({ heads = OF_HOMES }: { heads?: readonly string[] }) {
  const client = useQueryClient()
  const online = useOnlineStatus()
  const isFigure = isUnder(heads)
  const oldest = useOldestFigure(isFigure, isAny)
  const failed = useOldestFigure(isFigure, hasFailed)
  const waiting = useOldestFigure(isFigure, isRead)
  const isLate = useIsLate(waiting)
  const [isTrying, setIsTrying] = useState(false)
  const moment = online ? failed || (isLate ? waiting : 0) : oldest

  async function tryAgain() {
    setIsTrying(true)
    await client.refetchQueries({ type: 'active', predicate: isFigure })
    setIsTrying(false)
  }

  return (
    <Unfolding isShown={moment > 0}>
      <div
        role="status"
        className="flex flex-wrap items-center gap-x-3 gap-y-1 rounded-field bg-warning-soft px-3 py-2 text-sm text-warning"
      >
        <p className="min-w-0 flex-1 basis-48">
          {!online && <span className="block font-medium">Offline — oxirgi saqlangan ma'lumotlar ko'rsatilmoqda</span>}
          Raqamlar {dayAndTime(moment)} holatiga ko'ra
        </p>
        <button
          type="button"
          disabled={isTrying}
          onClick={() => void tryAgain()}
          className="relative shrink-0 font-semibold underline after:absolute after:-inset-3 disabled:opacity-50"
        >
          Qayta urinish
        </button>
      </div>
    </Unfolding>
  )
}

/** `readAt` is when the figure was read that is being read again; 0 without one. */
function useIsLate(readAt: number): boolean {
  const [isLate, setIsLate] = useState(false)
  useEffect(() => {
    if (!readAt) return
    const timer = setTimeout(() => setIsLate(Date.now() - readAt > YOUNG_MS), PATIENCE_MS)
    return () => {
      clearTimeout(timer)
      setIsLate(false)
    }
  }, [readAt])
  return isLate
}

/** "31.12 09:05" */
const dayAndTime = (moment: number): string => formatDateTime(new Date(moment)).replace(/\.\d{4}/, '')
