import leafletStyles from 'leaflet/dist/leaflet.css?inline'
import { type ReactNode, useEffect, useEffectEvent } from 'react'
import { AttributionControl, Circle, MapContainer, Popup, TileLayer, useMap, ZoomControl } from 'react-leaflet'
import { ATTENDANCE_RADIUS_M, type Place, placeOf } from '../branchArea'
import type { MapBranch } from './mapQueries'

/** Buttons for a thumb, and names without a blank that stay in their popup. */
const OWN_STYLES =
  '.leaflet-touch .leaflet-bar a { width: 44px; height: 44px; line-height: 42px } .leaflet-popup-content { overflow-wrap: anywhere }'

type BaseMapProps = {
  /** Where the map stands until its points are fitted. */
  center: Place
  zoom: number
  points: Place[]
  /** Around the points, in pixels. */
  margin: number
  maxZoom: number
  children: ReactNode
}

export function BaseMap({ center, zoom, children, ...fit }: BaseMapProps) {
  return (
    <div className="isolate overflow-hidden rounded-card border">
      <style href="leaflet" precedence="default">
        {leafletStyles + OWN_STYLES}
      </style>
      <MapContainer
        center={center}
        zoom={zoom}
        zoomControl={false}
        // One finger scrolls the page, on which the map may fill the screen; two move and zoom the map.
        dragging={!window.matchMedia('(pointer: coarse)').matches}
        attributionControl={false}
        className="h-[min(500px,70dvh)]"
        style={{ font: 'inherit' }}
      >
        <ZoomControl zoomInTitle="Yaqinlashtirish" zoomOutTitle="Uzoqlashtirish" />
        <AttributionControl prefix={false} />
        <TileLayer
          url="https://tile.openstreetmap.org/{z}/{x}/{y}.png"
          attribution='&copy; <a href="https://www.openstreetmap.org/copyright" target="_blank" rel="noreferrer">OSM</a>'
          maxZoom={19}
        />
        <FitPoints {...fit} />
        {children}
      </MapContainer>
    </div>
  )
}

/** Brings the first points into view. What comes later leaves the view to the user, who may be looking at something. */
function FitPoints({ points, margin, maxZoom }: Pick<BaseMapProps, 'points' | 'margin' | 'maxZoom'>) {
  const map = useMap()
  const showPoints = useEffectEvent(() => map.fitBounds(points, { padding: [margin, margin], maxZoom, animate: false }))
  const hasPoints = points.length > 0
  useEffect(() => {
    if (hasPoints) showPoints()
  }, [hasPoints])
  return null
}

/** The area in which the branch's staff can come. */
export function BranchArea({ branch, weight, fillOpacity }: { branch: MapBranch; weight: number; fillOpacity: number }) {
  const place = placeOf(branch)
  if (!place) return null
  return (
    <Circle
      center={place}
      radius={ATTENDANCE_RADIUS_M}
      pathOptions={{ color: '#3b82f6', weight, dashArray: '6 3', fillColor: '#3b82f6', fillOpacity }}
    >
      <Popup closeButton={false}>
        <b>{branch.nom}</b>
        <br />
        100m radius
      </Popup>
    </Circle>
  )
}
