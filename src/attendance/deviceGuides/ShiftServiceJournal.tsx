import { useEffect, useState } from 'react'
import { Button } from '#/core/ui/Button'
import { notify } from '#/core/ui/toast'
import type { ShiftDiagnostics } from '../phonePlugins'
import { getActiveTrackingSession, recoverNativeTracking } from '../tracker/nativeRecovery'
import { requestBatteryOptimizationExemption, shiftDiagnostics } from '../workShift'
import { copyReport } from './copyReport'
import { currentShiftLine, deviceLine, formatLogTime, heartbeatLine, logLines, shiftDetails, shiftJournalText } from './phoneReports'

const READ_AGAIN_MS = 1500
const NO_NETWORK = -1

/** What the phone's shift service has done, and the way to start it again. */
export function ShiftServiceJournal() {
  const [state, setState] = useState<ShiftDiagnostics | null>()
  const [isRestarting, setIsRestarting] = useState(false)
  const read = () => void shiftDiagnostics().then(setState)
  const readSoon = () => setTimeout(read, READ_AGAIN_MS)
  useEffect(read, [])

  async function restart() {
    const session = getActiveTrackingSession()
    if (!session) return notify.error('Ochiq smena topilmadi — avval Keldim belgilang')
    setIsRestarting(true)
    await recoverNativeTracking(session, true)
    setIsRestarting(false)
    notify.success('Smena xizmati qayta ishga tushirildi')
    readSoon()
  }
  async function freeBattery() {
    if (!(await requestBatteryOptimizationExemption())) notify.error('Batareya sozlamalarini ochib bo‘lmadi')
    readSoon()
  }

  if (state === undefined) return null
  if (!state) return <p className="text-sm text-warning">Smena xizmati jurnali bu APK'da yo‘q — ilovani yangilang.</p>
  const log = logLines(state)
  return (
    <section className="grid gap-2 rounded-field border p-3 text-sm wrap-anywhere">
      <h3 className="font-semibold text-base">Smena xizmati jurnali</h3>
      <div>
        <p>{deviceLine(state)}</p>
        <p>
          Xizmat: {state.running ? 'ishlayapti' : 'to‘xtagan'} · Smena: {state.shiftOpen ? 'ochiq' : 'yopiq'}
        </p>
        <p>{heartbeatLine(state)}</p>
        {state.tokenInvalid && <p className="text-warning">Token yaroqsiz — yangisi olinmoqda</p>}
      </div>
      {state.lastHeartbeatCode === NO_NETWORK && (
        <div className="grid justify-items-start gap-2">
          <p className="text-destructive">Internet yo'q (fon cheklovi bo'lishi mumkin)</p>
          {state.batteryOptimizationIgnored === false && (
            <Button variant="outline" size="small" onClick={() => void freeBattery()}>
              Batareya: Cheklovsiz qilish
            </Button>
          )}
        </div>
      )}
      <div className="text-ink-2">
        {[currentShiftLine(state), ...shiftDetails(state)].map((line) => (
          <p key={line}>{line}</p>
        ))}
        {state.lastHeartbeats?.map(({ at, code, source }) => (
          <p key={`${at} ${source}`}>
            {formatLogTime(at)} · HTTP {code} · {source}
          </p>
        ))}
      </div>
      <pre className="max-h-48 overflow-y-auto whitespace-pre-wrap rounded-field bg-sunken p-3 text-xs">
        {log.length > 0 ? log.join('\n') : 'Yozuv yo‘q'}
      </pre>
      <div className="flex flex-wrap gap-2">
        <Button variant="outline" size="small" onClick={() => void copyReport(shiftJournalText(state), 'Jurnal nusxalandi')}>
          Nusxalash
        </Button>
        <Button size="small" className="max-w-full" busy={isRestarting} onClick={() => void restart()}>
          Smena xizmatini qayta ishga tushirish
        </Button>
      </div>
    </section>
  )
}
