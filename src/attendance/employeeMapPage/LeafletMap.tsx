import type { ReactNode } from 'react'
import { CircleMarker, Polyline, Popup } from 'react-leaflet'
import type { Place } from '../branchArea'
import { BaseMap, BranchArea } from './BaseMap'
import { clockSeconds, type LocationPath, type PathSegment, SAMPLE_LABELS } from './locationPath'
import type { LocationLog, MapBranch } from './mapQueries'

type LeafletMapProps = Pick<LocationPath, 'validLogs' | 'pathSegments' | 'firstLog' | 'lastLog'> & {
  center: Place
  currentPlaybackLog?: LocationLog
  selectedEmpBranch?: MapBranch
  empName: string
}

const positionOf = ({ latitude, longitude }: LocationLog): Place => [latitude, longitude]

export function LeafletMap(props: LeafletMapProps) {
  const { center, validLogs, pathSegments, firstLog, lastLog, currentPlaybackLog, selectedEmpBranch, empName } = props
  return (
    // A longer way is fitted anew.
    <BaseMap key={validLogs.length} center={center} zoom={16} points={validLogs.map(positionOf)} margin={50} maxZoom={17}>
      {selectedEmpBranch && <BranchArea branch={selectedEmpBranch} weight={2} fillOpacity={0.1} />}
      <Path segments={pathSegments} />
      <PathPoints logs={validLogs.slice(1, -1)} />
      {firstLog && (
        <Dot log={firstLog} color="#3b82f6" size={20} isAbove>
          <b>🔵 Keldi (Boshlash)</b>
          <br />
          {clockSeconds(firstLog.created_at)}
        </Dot>
      )}
      {lastLog && (
        <Dot log={lastLog} color="#ef4444" size={20} isAbove>
          <b>🔴 Ketdi (Yakunlash)</b>
          <br />
          {clockSeconds(lastLog.created_at)}
        </Dot>
      )}
      {currentPlaybackLog && (
        <Dot log={currentPlaybackLog} color="#8b5cf6" size={18} isAbove>
          <b>{empName}</b>
          <br />
          {clockSeconds(currentPlaybackLog.created_at)}
          <br />
          {currentPlaybackLog.distance_from_branch !== null && `${Math.round(currentPlaybackLog.distance_from_branch)}m`}
        </Dot>
      )}
    </BaseMap>
  )
}

// Parts of their own, so that a step of the playback leaves hundreds of lines and points as they are.
function Path({ segments }: { segments: PathSegment[] }) {
  const linesOf = (isInside: boolean) =>
    segments.filter(({ inside }) => inside === isInside).map(({ from, to }) => [positionOf(from), positionOf(to)])
  return (
    <>
      <Polyline positions={linesOf(true)} pathOptions={{ weight: 3, opacity: 0.8, color: '#22c55e' }} />
      <Polyline positions={linesOf(false)} pathOptions={{ weight: 3, opacity: 0.8, color: '#ef4444', dashArray: '8 4' }} />
    </>
  )
}

function PathPoints({ logs }: { logs: LocationLog[] }) {
  return logs.map((log) => (
    <Dot key={log.id} log={log} color="#eab308" size={10}>
      <b>{clockSeconds(log.created_at)}</b>
      <br />
      {log.distance_from_branch === null ? '—' : `${Math.round(log.distance_from_branch)}m filialdan`}
      <br />
      {log.is_inside_radius ? '✅ Ichida' : '❌ Tashqarida'}
      <br />
      <span className="text-ink-3">{SAMPLE_LABELS[log.event_type]}</span>
    </Dot>
  ))
}

type DotProps = { log: LocationLog; color: string; size: number; isAbove?: boolean; children: ReactNode }

function Dot({ log, color, size, isAbove, children }: DotProps) {
  return (
    <CircleMarker
      center={positionOf(log)}
      radius={size / 2 - 1}
      pane={isAbove ? 'markerPane' : 'overlayPane'}
      pathOptions={{ color: '#ffffff', weight: 1.5, fillColor: color, fillOpacity: 1 }}
    >
      <Popup closeButton={false}>{children}</Popup>
    </CircleMarker>
  )
}
