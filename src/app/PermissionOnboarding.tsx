import { X } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import {
  checkLocationPermissions,
  ensureHighAccuracy,
  type LocationPermissionStatus,
  openAppSettings,
  requestForegroundPermission,
  requestNotificationPermission,
} from '#/attendance/locationAccuracy'
import { orNoAnswer, withNativeTimeout } from '#/attendance/nativeTimeout'
import { ensurePreciseLocation, PRECISE_LOCATION_GUIDANCE_EVENT } from '#/attendance/preciseLocation'
import { deviceStore } from '#/core/deviceStore'
import { AlertDialog } from '#/core/ui/AlertDialog'
import { Button } from '#/core/ui/Button'
import { InFrame } from '#/core/ui/FramePlace'
import { toast } from '#/core/ui/toast'
import { askUser, wasAsked } from '#/device/askUser'
import { isNativeShell } from '#/device/platform'

const DONE_KEY = 'perm_onboarding_done_v1'
const DISMISSED_KEY = 'perm_banner_dismissed_v1'
const ACCURACY_LIMIT_MS = 4000

/** Asks for what attendance and notices need, and reminds of what stays refused. */
export function PermissionOnboarding() {
  const [isDue, setIsDue] = useState(false)
  const [isDismissed, setIsDismissed] = useState(() => deviceStore.get(DISMISSED_KEY) === '1')
  const [isAsking, setIsAsking] = useState(false)

  useEffect(() => {
    const ended = new AbortController()
    askForPermissions(ended.signal).then(
      (isMissing) => ended.signal.aborted || setIsDue(isMissing),
      () => {}, // then nobody knows what is missing
    )
    return () => ended.abort()
  }, [])

  async function askAgain() {
    setIsAsking(true)
    const status = await askForLocation()
    await orNoAnswer(requestNotificationPermission())
    setIsAsking(false)
    if (status?.foreground === 'granted') setIsDue(false)
    else await openAppSettings()
  }

  function dismiss() {
    deviceStore.set(DISMISSED_KEY, '1')
    setIsDismissed(true)
  }

  return (
    <>
      <PreciseLocationDialog />
      {isDue && !isDismissed && (
        <InFrame place="bottom">
          <Reminder isAsking={isAsking} onAsk={() => void askAgain()} onDismiss={dismiss} />
        </InFrame>
      )}
    </>
  )
}

/** The phone may take long to find itself after the answer; what it allows is known before. */
const askForLocation = async (): Promise<LocationPermissionStatus | null> =>
  (await orNoAnswer(requestForegroundPermission())) ?? (await orNoAnswer(checkLocationPermissions()))

/** Answers whether something is missing afterwards. Fails when the phone does not tell. */
async function askForPermissions(ended: AbortSignal): Promise<boolean> {
  const isFirstStart = deviceStore.get(DONE_KEY) !== '1'
  // Before the first question: who closes the application over it is not asked this way again.
  if (isFirstStart) deviceStore.set(DONE_KEY, '1')
  // The registration for pushes may have asked by now.
  if (!wasAsked('notifications')) await orNoAnswer(requestNotificationPermission())
  ended.throwIfAborted()
  const known = isFirstStart ? null : await orNoAnswer(checkLocationPermissions())
  if (known?.foreground !== 'granted' && !wasAsked('location')) await askForLocation()
  ended.throwIfAborted()
  await ensurePreciseLocation()
  ended.throwIfAborted()

  const { foreground, notifications } = await withNativeTimeout(checkLocationPermissions())
  if (isNativeShell() && foreground === 'granted') await askUser('accuracy', () => ensureHighAccuracy(ACCURACY_LIMIT_MS))
  return foreground !== 'granted' || notifications === 'denied'
}

type ReminderProps = { isAsking: boolean; onAsk: () => void; onDismiss: () => void }

function Reminder({ isAsking, onAsk, onDismiss }: ReminderProps) {
  return (
    <section aria-label="Ruxsatlar" className="card mx-3 mb-2 flex animate-arrive items-center py-0.5 pr-0 pl-3 shadow-raised md:mx-0">
      <div className="min-w-0 flex-1 wrap-anywhere text-[11px]/4">
        <p className="font-semibold text-xs">GPS va bildirishnomalarga ruxsat bering</p>
        <div className="flex flex-wrap items-center justify-between gap-x-2">
          <p className="text-ink-3">Davomat to'g'ri ishlashi uchun kerak.</p>
          {/* A finger gets the whole height of the reminder. */}
          <Button variant="link" size="small" busy={isAsking} onClick={onAsk} className="-my-3.5 px-0 text-xs">
            Ruxsat berish
          </Button>
        </div>
      </div>
      <Button variant="link" size="icon" aria-label="Yopish" className="text-ink-3" onClick={onDismiss}>
        <X aria-hidden />
      </Button>
    </section>
  )
}

/** Opens whenever a part of the application finds that the phone tells only roughly where it is. */
function PreciseLocationDialog() {
  const [isOpen, setIsOpen] = useState(false)
  const open = useEffectEvent(() => setIsOpen(true))
  useEffect(() => {
    const onGuidance = () => open()
    window.addEventListener(PRECISE_LOCATION_GUIDANCE_EVENT, onGuidance)
    return () => window.removeEventListener(PRECISE_LOCATION_GUIDANCE_EVENT, onGuidance)
  }, [])

  async function openSettings() {
    setIsOpen(false)
    if (await openAppSettings()) return
    toast({ title: 'Sozlamalarni qo‘lda oching', description: 'Sozlamalar → Ilovalar → Volmira → Ruxsatlar → Joylashuv' })
  }

  return (
    <AlertDialog
      open={isOpen}
      onOpenChange={setIsOpen}
      title="Aniq joylashuv kerak"
      description="Davomat uchun aniq joylashuv kerak: Sozlamalar → Ilovalar → Volmira → Ruxsatlar → Joylashuv → «Aniq joylashuvdan foydalanish»ni yoqing"
      cancelLabel="Keyinroq"
      confirmLabel="Sozlamalarni ochish"
      onConfirm={() => void openSettings()}
    />
  )
}
