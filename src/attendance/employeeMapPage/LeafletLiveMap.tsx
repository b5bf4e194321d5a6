import { divIcon } from 'leaflet'
import { useState } from 'react'
import { Marker, Popup, useMapEvents } from 'react-leaflet'
import { timeAgo } from '#/core/timeAgo'
import { type Place, placeOf } from '../branchArea'
import { BaseMap, BranchArea } from './BaseMap'
import { LABEL_HEIGHT, type LiveMarker, raiseLabels } from './liveMarkers'
import type { MapBranch } from './mapQueries'

type LeafletLiveMapProps = { center: Place; markers: LiveMarker[]; branches: MapBranch[]; now: number }

export function LeafletLiveMap({ center, markers, branches, now }: LeafletLiveMapProps) {
  const points = [
    ...markers.map(({ latitude, longitude }): Place => [latitude, longitude]),
    ...branches.map(placeOf).filter((place) => place !== undefined),
  ]
  return (
    <BaseMap center={center} zoom={14} points={points} margin={40} maxZoom={16}>
      {branches.map((branch) => (
        <BranchArea key={branch.id} branch={branch} weight={1.5} fillOpacity={0.08} />
      ))}
      <StaffMarkers markers={markers} now={now} />
    </BaseMap>
  )
}

const WIDEST_LABEL = 140
const LETTER_WIDTH = 7
const NEAREST_FIRST = ['found', 'last_seen', 'not_found']

/** Who is there now has his name next to his dot. */
function StaffMarkers({ markers, now }: Pick<LeafletLiveMapProps, 'markers' | 'now'>) {
  const map = useMapEvents({ zoomend: () => setZoom(map.getZoom()) })
  const [zoom, setZoom] = useState(() => map.getZoom())
  const sorted = markers.toSorted((a, b) => NEAREST_FIRST.indexOf(a.status) - NEAREST_FIRST.indexOf(b.status))
  const lines = raiseLabels(
    sorted.map(({ latitude, longitude, ism }) => {
      const { x, y } = map.project([latitude, longitude], zoom)
      return { x, y, width: Math.min(WIDEST_LABEL, 12 + ism.length * LETTER_WIDTH) }
    }),
  )
  return sorted.map((marker, position) => <StaffMarker key={marker.user_id} marker={marker} raisedBy={lines[position] ?? 0} now={now} />)
}

const STATUS_TEXTS = { found: '🟢 Topildi', last_seen: '🟡 Oxirgi joy', not_found: '🔴 Topilmadi' }

function colorOf({ status, is_inside_radius }: LiveMarker): string {
  if (status === 'last_seen') return '#eab308'
  return status === 'found' && is_inside_radius ? '#22c55e' : '#ef4444'
}

function StaffMarker({ marker, raisedBy, now }: { marker: LiveMarker; raisedBy: number; now: number }) {
  const { ism, latitude, longitude, status, is_inside_radius, distance, last_seen } = marker
  const color = colorOf(marker)
  const icon = nameLabelIcon(color, ism, raisedBy * LABEL_HEIGHT)
  return (
    // Colleagues stand side by side: who is there now lies above those who have gone.
    <Marker position={[latitude, longitude]} icon={icon} zIndexOffset={(status === 'not_found' ? 0 : 10_000) - raisedBy * 1000}>
      <Popup closeButton={false}>
        <b>{ism}</b>
        <br />
        {STATUS_TEXTS[status]}
        <br />
        {is_inside_radius ? '✅ Hudud ichida' : '❌ Hudud tashqarida'}
        <br />
        {distance !== null && (
          <>
            📍 {Math.round(distance)}m
            <br />
          </>
        )}
        🕒 {timeAgo(new Date(last_seen), now)}
      </Popup>
    </Marker>
  )
}

const LONGEST_LABEL = 24

/** The name above a dot that sits on the position; a raised one is joined to it by a line. */
function nameLabelIcon(color: string, name: string, raised: number) {
  const picture = document.createElement('div')
  // Larger letters of the phone would cut the names, and cover their neighbours.
  picture.className = 'flex h-full flex-col items-center justify-end gap-0.5 [-webkit-text-size-adjust:100%]'
  const label = document.createElement('span')
  label.className = 'max-w-35 truncate rounded-md px-1.5 font-bold text-[11px]/[16px] text-white'
  label.textContent = name.replace(/[<>"']/g, '').slice(0, LONGEST_LABEL)
  const stem = document.createElement('span')
  stem.className = '-my-0.5 w-0.5 shrink-0'
  stem.style.height = `${raised}px`
  const dot = document.createElement('span')
  dot.className = 'size-3.5 shrink-0 rounded-full border-2 border-white shadow-xs'
  dot.style.backgroundColor = color
  label.style.backgroundColor = color
  label.style.backgroundColor = `color-mix(in srgb, ${color} 58%, black)` // white letters need a darker ground; older iPhones keep the first
  stem.style.backgroundColor = label.style.backgroundColor
  picture.append(label, stem, dot)
  return divIcon({
    html: picture,
    className: '',
    iconSize: [WIDEST_LABEL, 44 + raised],
    iconAnchor: [WIDEST_LABEL / 2, 37 + raised],
    popupAnchor: [0, -28],
  })
}
