import { type UseQueryResult, useQuery } from '@tanstack/react-query'
import { CircleAlert, LogOut, MapPin, MapPinCheck, MapPinOff, UserSearch } from 'lucide-react'
import { useDeferredValue, useState } from 'react'
import { toFriendlyError } from '#/core/backend/errors'
import { clockTime, formatDateTime } from '#/core/days'
import { Card } from '#/core/ui/Card'
import { EmptyState } from '#/core/ui/EmptyState'
import { FailedState } from '#/core/ui/FailedState'
import { ListRow } from '#/core/ui/ListRow'
import { Loaded } from '#/core/ui/Loaded'
import { StatCard } from '#/core/ui/StatCard'
import { TileSkeletons } from '#/core/ui/TileSkeletons'
import { useToday } from '#/core/useToday'
import { placeOf } from '../branchArea'
import type { Period } from '../control/periods'
import { HistoryFilter, historyDays } from './HistoryFilter'
import { LateMap, MapSkeleton } from './LateMap'
import { followPath } from './locationPath'
import {
  HISTORY_LOG_LIMIT,
  type LocationLog,
  locationHistoryQuery,
  type MapBranch,
  type MapPerson,
  type MapStaff,
  mapStaffQuery,
  signalGapsQuery,
} from './mapQueries'
import { PlaybackCard } from './PlaybackCard'
import { DEFAULT_MAP_CENTER } from './places'
import { usePlayback } from './usePlayback'

const FIGURES = 'tiles lg:tiles-4'

/** The way of one employee over some days. */
export function LocationHistory({ scopedBranchId }: { scopedBranchId?: string }) {
  const staff = useQuery(mapStaffQuery)
  return <Loaded query={staff}>{(data) => <History staff={data} scope={scopedBranchId} />}</Loaded>
}

function History({ staff: { people, branches }, scope }: { staff: MapStaff; scope?: string }) {
  const today = useToday()
  const [userId, setUserId] = useState('')
  const [period, setPeriod] = useState<Period>('bugun')
  const [round, setRound] = useState(0)
  const range = historyDays(period, today)
  const logs = useQuery(locationHistoryQuery(userId, range))
  const gaps = useQuery(signalGapsQuery(userId, range))
  const employee = people.find((person) => person.user_id === userId)
  const wanted = `${userId} ${range.from} ${range.to} ${round}`
  // A way of hundreds of points takes its time to draw: the tap is answered before.
  const isDrawn = useDeferredValue(wanted, '') === wanted

  function show() {
    setRound(round + 1)
    void logs.refetch()
    void gaps.refetch()
  }

  return (
    <div className="grid gap-3">
      <HistoryFilter
        people={people.filter(({ branch_id }) => scope === undefined || branch_id === scope)}
        userId={userId}
        onPerson={setUserId}
        period={period}
        range={range}
        onPeriod={setPeriod}
        isLoading={logs.isFetching}
        onShow={show}
      />
      {logs.error && (
        <Card>
          <FailedState title={toFriendlyError(logs.error, "Ma'lumotlarni yuklashda xatolik")} onRetry={show} busy={logs.isFetching} />
        </Card>
      )}
      {(logs.isLoading || (!isDrawn && !logs.error)) && (
        <>
          {userId && <TileSkeletons count={4} className={FIGURES} />}
          <MapSkeleton />
        </>
      )}
      {isDrawn && (logs.data || !userId) && (
        <Replay
          key={wanted}
          logs={logs.data ?? []}
          gaps={gaps}
          employee={employee}
          branch={branches.find(({ id }) => id === employee?.branch_id)}
        />
      )}
    </div>
  )
}

type Gaps = UseQueryResult<{ id: string; started_at: string; ended_at: string; minutes: number }[]>
type ReplayProps = { logs: LocationLog[]; gaps: Gaps; employee?: MapPerson; branch?: MapBranch }

function Replay({ logs, gaps, employee, branch }: ReplayProps) {
  const path = followPath(logs)
  const { validLogs, firstLog } = path
  const playback = usePlayback(validLogs.length)
  const last = logs.at(-1)
  return (
    <>
      {validLogs.length > 0 && (
        <div className={FIGURES}>
          <StatCard title="Nuqtalar" value={validLogs.length} icon={MapPin} />
          <StatCard title="Hudud ichida" value={path.inside} icon={MapPinCheck} color="success" />
          <StatCard title="Hudud tashqarida" value={path.outside} icon={LogOut} color="destructive" />
          <StatCard title="GPS xato" value={path.failed} icon={MapPinOff} color="warning" />
        </div>
      )}
      {last && logs.length >= HISTORY_LOG_LIMIT && (
        <p className="flex items-center gap-2 text-sm text-warning">
          <CircleAlert aria-hidden className="size-5 shrink-0" />
          Faqat {shortMoment(last.created_at)} gacha ko'rsatildi
        </p>
      )}
      <SignalGaps query={gaps} />
      <LateMap>
        {({ LeafletMap }) => (
          <LeafletMap
            {...path}
            center={firstLog ? [firstLog.latitude, firstLog.longitude] : (placeOf(branch) ?? DEFAULT_MAP_CENTER)}
            currentPlaybackLog={playback.index === null ? undefined : validLogs[playback.index]}
            selectedEmpBranch={branch}
            empName={employee?.ism ?? ''}
          />
        )}
      </LateMap>
      <Legend />
      {validLogs.length > 1 && <PlaybackCard points={validLogs} playback={playback} />}
      {!employee ? (
        <Card>
          <EmptyState icon={UserSearch} title="Xodimni tanlang" text="Joylashuv ma'lumotlarini ko'rish uchun xodim va sanani tanlang." />
        </Card>
      ) : (
        logs.length === 0 && (
          <Card>
            <EmptyState icon={MapPinOff} title="Ma'lumot topilmadi" text="Bu sana uchun xodimning joylashuv ma'lumotlari mavjud emas." />
          </Card>
        )
      )}
    </>
  )
}

/** "31.12 09:05" */
const shortMoment = (moment: string) => formatDateTime(moment).replace(/\.\d{4}/, '')

function SignalGaps({ query }: { query: Gaps }) {
  if (query.data ? query.data.length === 0 : !query.isError) return null
  return (
    <Card className="py-1">
      <h2 className="pt-3">Signalsiz oraliqlar</h2>
      <Loaded query={query}>
        {(gaps) =>
          gaps.map(({ id, started_at, ended_at, minutes }) => (
            <ListRow key={id} title={`${shortMoment(started_at)} – ${clockTime(ended_at)}`} end={`${minutes} daqiqa uzilish`} />
          ))
        }
      </Loaded>
    </Card>
  )
}

const DOTS = [
  ['bg-[#3b82f6]', 'Keldi (boshlash)'],
  ['bg-[#ef4444]', 'Ketdi (yakunlash)'],
  ['bg-[#eab308]', 'Harakat nuqtasi'],
] as const
const LINES = [
  ['border-[#22c55e]', 'Radius ichida'],
  ['border-dashed border-[#ef4444]', 'Radius tashqarida'],
] as const

function Legend() {
  return (
    <ul className="flex flex-wrap gap-x-4 gap-y-1 text-ink-2 text-sm">
      {DOTS.map(([look, text]) => (
        <li key={text} className="flex items-center gap-1.5">
          <span aria-hidden className={`size-3 rounded-full ${look}`} />
          {text}
        </li>
      ))}
      {LINES.map(([look, text]) => (
        <li key={text} className="flex items-center gap-1.5">
          <span aria-hidden className={`w-5 border-t-3 ${look}`} />
          {text}
        </li>
      ))}
    </ul>
  )
}
