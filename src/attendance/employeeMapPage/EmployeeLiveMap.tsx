import { useQuery } from '@tanstack/react-query'
import { Clock, MapPin, MapPinOff, Users } from 'lucide-react'
import { toFriendlyError } from '#/core/backend/errors'
import { timeAgo } from '#/core/timeAgo'
import { Badge } from '#/core/ui/Badge'
import { Card } from '#/core/ui/Card'
import { EmptyState } from '#/core/ui/EmptyState'
import { FailedState } from '#/core/ui/FailedState'
import { Records } from '#/core/ui/Records'
import { StatCard } from '#/core/ui/StatCard'
import { TileSkeletons } from '#/core/ui/TileSkeletons'
import { clockAheadMs } from '../capture/phoneClock'
import { useMinuteClock } from '../useMinuteClock'
import { LateMap, MapSkeleton } from './LateMap'
import { type LiveMarker, placeStaff } from './liveMarkers'
import { type LiveMapData, liveMapQuery } from './mapQueries'

const FIGURES = 'tiles lg:tiles-4'

/** Where the staff of a branch, or of all, was last seen. A branch without a name has nobody. */
export function EmployeeLiveMap({ scopedBranchId }: { scopedBranchId?: string }) {
  const { data, error, dataUpdatedAt, isFetching, refetch } = useQuery(liveMapQuery)
  // Ages go on also while nothing new comes.
  const now = Math.max(useMinuteClock(), dataUpdatedAt - clockAheadMs())
  return (
    <div className="grid gap-3">
      {error && (
        <Card>
          <FailedState text={toFriendlyError(error)} onRetry={() => void refetch()} busy={isFetching} />
        </Card>
      )}
      {data && <LiveStaff data={data} scope={scopedBranchId} now={now} />}
      {!data && !error && (
        <>
          <TileSkeletons count={4} className={FIGURES} />
          <MapSkeleton />
        </>
      )}
    </div>
  )
}

function LiveStaff({ data, scope, now }: { data: LiveMapData; scope?: string; now: number }) {
  const { markers, found, lastSeen, missing, branches, center } = placeStaff(data, scope, now)
  return (
    <>
      <div className={FIGURES}>
        <StatCard title="Topildi (<5d)" value={found} icon={MapPin} color="success" />
        <StatCard title="Oxirgi joy (<30d)" value={lastSeen} icon={Clock} color="warning" />
        <StatCard title="Topilmadi" value={missing} icon={MapPinOff} color="destructive" />
        <StatCard title="Jami markerlar" value={markers.length} icon={Users} />
      </div>
      <LateMap>{({ LeafletLiveMap }) => <LeafletLiveMap center={center} markers={markers} branches={branches} now={now} />}</LateMap>
      {markers.length > 0 ? (
        <StaffList markers={markers} now={now} />
      ) : (
        <Card>
          <EmptyState
            icon={MapPinOff}
            title="Hozircha faol xodim yo'q"
            text={`Oxirgi 24 soatda joylashuv signali kelgan xodim aniqlanmadi. Xodim ishga kelganida (Davomat → "Keldim") xarita avtomatik yangilanadi.`}
          />
        </Card>
      )}
    </>
  )
}

const STATUS_BADGES = {
  found: <Badge tone="success">Topildi</Badge>,
  last_seen: <Badge tone="warning">Oxirgi joy</Badge>,
  not_found: <Badge tone="destructive">Topilmadi</Badge>,
}

function StaffList({ markers, now }: { markers: LiveMarker[]; now: number }) {
  const rows = markers.map((marker) => ({ ...marker, id: marker.user_id })).sort((a, b) => a.ism.localeCompare(b.ism))
  return (
    <Records
      rows={rows}
      card={({ ism, status, is_inside_radius, last_seen }) => (
        <div className="flex flex-wrap items-center justify-between gap-x-3 gap-y-1">
          <p className="min-w-0">
            <span className="block font-semibold wrap-anywhere">{ism}</span>
            <span className="block text-ink-3 text-sm">{timeAgo(new Date(last_seen), now)}</span>
          </p>
          <span className="flex flex-wrap gap-1.5">
            {STATUS_BADGES[status]}
            {status !== 'not_found' && !is_inside_radius && <Badge tone="destructive">Tashqarida</Badge>}
          </span>
        </div>
      )}
    />
  )
}
