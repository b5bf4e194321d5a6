import { CircleCheck } from 'lucide-react'
import { useEffect, useState } from 'react'
import { deviceStore } from '#/core/deviceStore'
import { getDeviceInfo } from '#/core/lifecycle/deviceInfo'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { Disclosure } from '#/core/ui/Disclosure'
import { Skeleton } from '#/core/ui/Skeleton'
import { notify } from '#/core/ui/toast'
import { isAndroidApp } from '#/device/platform'
import { checkLocationPermissions, openAppSettings } from '../locationAccuracy'
import { orNoAnswer } from '../nativeTimeout'
import { confirmAutostart, isAutostartConfirmed } from '../tracker/readiness'
import {
  batteryOptimizationIgnored,
  nativeNotificationState,
  openNativeNotificationSettings,
  requestBatteryOptimizationExemption,
} from '../workShift'
import { BackgroundSettingsGuide, CHECK_BY_HAND } from './BackgroundSettingsGuide'
import { ReadinessRow } from './ReadinessRow'
import { useReadAtResume } from './useReadAtResume'

/** How it was the last time, so that the page does not jump when the phone has answered. */
const READY_KEY = 'strong_mode_ready'

async function readSettings() {
  const [status, battery, notifications, hasAutostart, device] = await Promise.all([
    orNoAnswer(checkLocationPermissions()),
    batteryOptimizationIgnored(),
    nativeNotificationState(false),
    isAutostartConfirmed(),
    getDeviceInfo(),
  ])
  return {
    location: status && status.background === 'granted' && status.precise === true,
    battery,
    notifications: notifications && notifications === 'granted',
    hasAutostart,
    manufacturer: device.manufacturer,
  }
}

/** What an Android phone needs where leaving the area ends the shift. */
export function StrongModeSettingsCard() {
  return isAndroidApp() ? <SettingsCard /> : null
}

function SettingsCard() {
  const [settings, setSettings] = useState<Awaited<ReturnType<typeof readSettings>>>()
  useReadAtResume(() => void readSettings().then(setSettings))
  const isReady = settings && [settings.location, settings.battery, settings.hasAutostart, settings.notifications].every(Boolean)
  useEffect(() => {
    if (isReady !== undefined) deviceStore.set(READY_KEY, isReady ? '1' : '')
  }, [isReady])
  if (!settings) return <Skeleton className={deviceStore.get(READY_KEY) ? 'h-13 rounded-field' : 'h-95 rounded-card'} />

  const open = (fix: () => Promise<boolean>) => async () => {
    if (!(await fix())) notify.info(CHECK_BY_HAND)
  }
  const detail = (ok: boolean | null) => (ok === null ? 'Tekshiring' : undefined)
  const { location, battery, notifications, hasAutostart, manufacturer } = settings
  async function confirm() {
    await confirmAutostart()
    if (await isAutostartConfirmed()) setSettings((now) => now && { ...now, hasAutostart: true })
    else notify.error('Tasdiqlash saqlanmadi')
  }
  const rows = (
    <>
      <ReadinessRow ok={location} label="Joylashuv: «Har doim» va «Aniq»" detail={detail(location)} onFix={open(openAppSettings)} />
      <ReadinessRow
        ok={battery}
        label="Batareya cheklovi olib tashlangan"
        detail={detail(battery)}
        onFix={open(requestBatteryOptimizationExemption)}
      />
      <ReadinessRow ok={hasAutostart || null} label="Avtozapusk / fonda ishlash" detail={detail(hasAutostart || null)}>
        <span className="flex flex-wrap gap-2">
          <BackgroundSettingsGuide manufacturer={manufacturer} />
          {!hasAutostart && (
            <Button size="small" onClick={() => void confirm()}>
              Bajardim
            </Button>
          )}
        </span>
      </ReadinessRow>
      <ReadinessRow
        ok={notifications}
        label="Bildirishnomalar ruxsati"
        detail={detail(notifications)}
        onFix={open(openNativeNotificationSettings)}
      />
    </>
  )
  const title = 'Kuchli rejim sozlamalari'
  if (isReady) {
    return (
      <Disclosure title={title} end={<CircleCheck aria-label="Tayyor" className="size-5 text-success" />}>
        <div className="grid gap-3">{rows}</div>
      </Disclosure>
    )
  }
  return (
    <Card className="grid gap-3">
      <h2>{title}</h2>
      {rows}
    </Card>
  )
}
