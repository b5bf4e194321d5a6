import { CircleCheck, CircleDashed, type LucideIcon, MapPin, MapPinOff, TriangleAlert, Wifi, WifiOff } from 'lucide-react'
import { classes } from '#/core/ui/classes'

type AttendanceStatusTilesProps = {
  isOnline: boolean
  /** Null while it is not known. */
  gpsAvailable: boolean | null
  gpsError: string | null
  isInsideRadius: boolean | null
  distance: number | null
  radiusMeters: number
}

/** The three things on which "Keldim" depends. */
export function AttendanceStatusTiles(props: AttendanceStatusTilesProps) {
  const { isOnline, gpsAvailable, gpsError, isInsideRadius, distance, radiusMeters } = props
  const gpsText = { true: 'Joylashuv aniq', false: 'GPS yoqilmagan', null: 'Tekshirilmoqda' }[String(gpsAvailable)]
  return (
    <div className="grid gap-2 sm:grid-cols-3">
      <Tile
        state={isOnline}
        icons={[Wifi, WifiOff, Wifi]}
        titles={['Internet ✓', 'Internet ✗', '']}
        text={isOnline ? 'Ulanish mavjud' : 'Internet mavjud emas'}
      />
      <Tile
        state={gpsAvailable}
        icons={[MapPin, MapPinOff, MapPin]}
        titles={['GPS ✓', 'GPS ✗', 'GPS...']}
        text={gpsError ?? gpsText}
        pulses
      />
      <Tile
        state={isInsideRadius}
        icons={[CircleCheck, TriangleAlert, CircleDashed]}
        titles={['Hudud ichida ✓', 'Hudud tashqarida ✗', 'Hudud...']}
        text={distance === null ? 'Aniqlanmoqda' : `${distance}m / ${radiusMeters}m`}
      />
    </div>
  )
}

type TileProps = {
  state: boolean | null
  /** For yes, no and not known. */
  icons: [LucideIcon, LucideIcon, LucideIcon]
  titles: [string, string, string]
  text?: string
  pulses?: boolean
}

function Tile({ state, icons, titles, text, pulses }: TileProps) {
  const place = state === null ? 2 : state ? 0 : 1
  const Icon = icons[place]
  const isBad = state === false
  const look = ['border-success/40 text-success', 'border-destructive/40 text-destructive', 'text-ink-3'][place]
  return (
    <div className={classes('card flex items-center gap-3 px-4', isBad ? 'py-2.5' : 'py-1 text-sm', look)}>
      <Icon aria-hidden className={classes('shrink-0', isBad ? 'size-5' : 'size-4', pulses && state === null && 'animate-breathe')} />
      <p className="flex min-w-0 flex-1 flex-wrap items-baseline justify-between gap-x-3">
        <span className="block font-semibold">{titles[place]}</span>
        <span className="block text-ink-3 text-sm">{text}</span>
      </p>
    </div>
  )
}
