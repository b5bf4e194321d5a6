import { Circle, CircleCheck, MapPin, RefreshCw, Settings, TriangleAlert } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { hapticTap } from '#/core/haptics'
import { Button } from '#/core/ui/Button'
import { classes } from '#/core/ui/classes'
import { Skeleton } from '#/core/ui/Skeleton'
import { Spinner } from '#/core/ui/Spinner'
import { toast } from '#/core/ui/toast'
import {
  checkLocationPermissions,
  type LocationPermissionStatus,
  openAppSettings,
  requestForegroundPermission,
  requestNotificationPermission,
  SETTINGS_STEPS,
} from '../locationAccuracy'
import { orNoAnswer } from '../nativeTimeout'
import { openNativeNotificationSettings } from '../workShift'
import { ACTION_LABELS, type PermissionAction, type PermissionItem, permissionItems } from './permissionItems'
import { SettingsSteps } from './SettingsSteps'

const PLATFORM_NAMES = { ios: 'iOS', android: 'Android', web: 'Brauzer' }

type PermissionStatusCardProps = { onStatusChange: (status: LocationPermissionStatus) => void; foregroundOnly?: boolean }

/** What the phone allows attendance to know. One line when all is well. */
export function PermissionStatusCard({ onStatusChange, foregroundOnly = false }: PermissionStatusCardProps) {
  // Null from a phone that does not answer.
  const [status, setStatus] = useState<LocationPermissionStatus | null>()
  const [busyKey, setBusyKey] = useState<PermissionItem['key'] | null>(null)

  function keep(next: LocationPermissionStatus | null) {
    setStatus((last) => next ?? last ?? null)
    if (!next) return
    onStatusChange(next)
  }
  const read = async () => keep(await orNoAnswer(checkLocationPermissions()))
  const readNow = useEffectEvent(() => void read())
  useEffect(() => {
    readNow()
    const look = () => document.hidden || readNow()
    document.addEventListener('visibilitychange', look)
    return () => document.removeEventListener('visibilitychange', look)
  }, [])

  async function run({ key, action }: PermissionItem) {
    if (!action || !status) return
    hapticTap()
    setBusyKey(key)
    try {
      keep(await ACTIONS[action](status))
    } catch {
      toast({ title: 'Kutish vaqti tugadi', description: 'Sozlamalarni qo‘lda tekshirib, qayta urinib ko‘ring.' })
    }
    setBusyKey(null)
  }

  if (status === undefined) return <Skeleton className="h-11" />
  if (!status) return null
  const items = permissionItems(status, foregroundOnly)
  const platform = PLATFORM_NAMES[status.platform]
  if (status.state === 'granted' && items.every(({ state }) => state === 'done' || state === 'info')) {
    return (
      <div className="flex items-center gap-2 text-ink-2 text-sm">
        <CircleCheck aria-hidden className="size-5 shrink-0 text-success" />
        <span className="min-w-0 grow">
          {foregroundOnly || status.platform === 'web' ? 'Joylashuvga ruxsat berilgan' : `Ruxsatlar to‘liq — ${platform} fon kuzatuvi faol`}
        </span>
        <Button variant="link" size="icon" aria-label="Qayta tekshirish" onClick={() => void read()}>
          <RefreshCw aria-hidden />
        </Button>
      </div>
    )
  }

  const isAllowed = status.foreground === 'granted'
  const isEnough = foregroundOnly && isAllowed
  return (
    <section className="card grid gap-4">
      <div>
        <h2 className={isAllowed ? 'text-warning' : 'text-destructive'}>{isEnough ? 'Joylashuvga ruxsat berilgan' : status.title}</h2>
        <p>{isEnough ? 'Davomat belgilash uchun ruxsat bor.' : status.description}</p>
        <p className="text-ink-3 text-sm">Platforma: {platform}</p>
      </div>
      {items.map((item) => (
        <PermissionRow key={item.key} item={item} busyKey={busyKey} onAction={() => void run(item)} />
      ))}
      <Button variant="quiet" onClick={() => void read()}>
        Qayta tekshirish
      </Button>
    </section>
  )
}

type PermissionRowProps = { item: PermissionItem; busyKey: PermissionItem['key'] | null; onAction: () => void }

const SIGNS = {
  done: { Icon: CircleCheck, tone: 'text-success' },
  warn: { Icon: TriangleAlert, tone: 'text-warning' },
  todo: { Icon: Circle, tone: 'text-primary' },
  info: { Icon: Circle, tone: 'text-ink-3' },
}

function PermissionRow({ item: { key, title, hint, state, steps, action }, busyKey, onAction }: PermissionRowProps) {
  const { Icon, tone } = SIGNS[state]
  const isBusy = busyKey === key
  const ActionIcon = action === 'openSettings' || action === 'openNotificationSettings' ? Settings : MapPin
  return (
    <div className="flex gap-2.5">
      <Icon aria-hidden className={classes('mt-0.5 size-5 shrink-0', tone)} />
      <div className="grid min-w-0 grow justify-items-start gap-1.5">
        <div>
          <p className="font-semibold">{title}</p>
          <p className="text-ink-3 text-sm">{hint}</p>
        </div>
        {steps && <SettingsSteps steps={steps} />}
        {action && (
          <Button variant={state === 'info' ? 'outline' : 'primary'} size="small" disabled={busyKey !== null} onClick={onAction}>
            {isBusy ? <Spinner /> : <ActionIcon aria-hidden />}
            {isBusy ? 'So‘ralmoqda...' : ACTION_LABELS[action]}
          </Button>
        )}
      </div>
    </div>
  )
}

/** Null leaves the status as it is: the card reads anew when the user is back. What asks him waits for his answer. */
const ACTIONS: Record<PermissionAction, (status: LocationPermissionStatus) => Promise<LocationPermissionStatus | null>> = {
  askForeground: requestForegroundPermission,
  askNotifications: requestNotificationPermission,
  openNotificationSettings: async () =>
    (await openNativeNotificationSettings()) ? checkLocationPermissions() : requestNotificationPermission(),
  openSettings: async ({ platform }) => {
    const [firstStep] = SETTINGS_STEPS[platform].foreground
    if (!(await openAppSettings())) toast({ title: 'Sozlamalarni qo‘lda oching', description: firstStep })
    return null
  },
}
