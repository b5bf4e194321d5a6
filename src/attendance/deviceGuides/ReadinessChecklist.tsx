import { useState } from 'react'
import { Button } from '#/core/ui/Button'
import { Spinner } from '#/core/ui/Spinner'
import { notify } from '#/core/ui/toast'
import { isAndroidApp, isNativeShell } from '#/device/platform'
import { orNoAnswer } from '../nativeTimeout'
import type { BubbleStatus } from '../phonePlugins'
import {
  checkTrackingReadiness,
  confirmAutostart,
  confirmBatteryUnrestricted,
  fixReadinessItem,
  type ReadinessItem,
  type TrackingReadiness,
} from '../tracker/readiness'
import { getBubbleStatus } from '../workShift'
import { BackgroundSettingsGuide } from './BackgroundSettingsGuide'
import { BubbleDiagnosticsItem } from './BubbleDiagnosticsItem'
import { phoneMakerGuide } from './phoneMakers'
import { ReadinessRow } from './ReadinessRow'
import { SettingsSteps } from './SettingsSteps'
import { ShiftServiceJournal } from './ShiftServiceJournal'
import { useReadAtResume } from './useReadAtResume'

/** For a phone that does not answer in time. */
const UNKNOWN: TrackingReadiness = {
  items: [{ key: 'overlay', label: 'Ekran ustida belgi', ok: null, critical: false }],
  full: false,
  criticalMissing: false,
  manufacturer: 'unknown',
}

/** All that a phone needs to follow a shift while it sleeps, with the way to each. */
export function ReadinessChecklist() {
  if (isNativeShell()) return <PhoneChecklist />
  return <p>Veb versiyada fon kuzatuv ishlamaydi va aniqlik past. Android ilovani o‘rnating.</p>
}

function PhoneChecklist() {
  const [report, setReport] = useState<TrackingReadiness>()
  const [bubble, setBubble] = useState<BubbleStatus | null>(null)
  const [isChecking, setIsChecking] = useState(false)

  async function check() {
    setIsChecking(true)
    void getBubbleStatus().then(setBubble)
    setReport((await orNoAnswer(checkTrackingReadiness())) ?? UNKNOWN)
    setIsChecking(false)
  }
  useReadAtResume(() => void check())

  const fix = (key: ReadinessItem['key']) => async () => {
    if (!(await fixReadinessItem(key))) notify.info('Sozlamalarni qo‘lda oching')
    await check()
  }
  const confirm = async (store: () => Promise<void>) => {
    await store()
    await check()
  }

  if (!report) {
    return (
      <p className="flex items-center gap-2">
        <Spinner /> Tekshirilmoqda…
      </p>
    )
  }
  const maker = phoneMakerGuide(report.manufacturer)
  return (
    <div className="grid gap-4">
      {report.items.map(({ key, label, ok, critical }) => {
        if (key === 'overlay' && bubble) {
          return <BubbleDiagnosticsItem key={key} bubble={bubble} onFix={fix(key)} onRefresh={() => void check()} />
        }
        const isFixable = ok !== true && key !== 'internet' && key !== 'autostart'
        return (
          <ReadinessRow
            key={key}
            ok={ok}
            label={critical && ok !== true ? `${label} (muhim)` : label}
            onFix={isFixable ? fix(key) : undefined}
          >
            {key === 'autostart' && !ok && <BackgroundSettingsGuide manufacturer={report.manufacturer} />}
          </ReadinessRow>
        )
      })}
      {isAndroidApp() && <ShiftServiceJournal />}
      {isAndroidApp() && !bubble && (
        <p className="text-sm text-warning">Bu APK doiracha diagnostikasini qo‘llab-quvvatlamaydi — ilovani yangi versiyaga yangilang.</p>
      )}
      <section className="grid gap-2">
        <h3 className="font-semibold">{maker.title} uchun yo‘riqnoma</h3>
        <SettingsSteps steps={maker.steps} />
        <div className="flex flex-wrap gap-2">
          <Button variant="outline" size="small" className="max-w-full" onClick={() => void confirm(confirmAutostart)}>
            Avto-ishga tushirishni yoqdim
          </Button>
          <Button variant="outline" size="small" className="max-w-full" onClick={() => void confirm(confirmBatteryUnrestricted)}>
            Batareyani «Cheklovsiz» qildim
          </Button>
        </div>
      </section>
      <Button variant="quiet" disabled={isChecking} onClick={() => void check()}>
        {isChecking ? 'Tekshirilmoqda…' : 'Qayta tekshirish'}
      </Button>
    </div>
  )
}
