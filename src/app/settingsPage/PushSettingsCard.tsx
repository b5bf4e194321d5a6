import { useQuery, useQueryClient } from '@tanstack/react-query'
import { Activity, BatteryCharging, PlugZap, RefreshCw, Send, Smartphone } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { openAppSettings } from '#/attendance/locationAccuracy'
import { formatDateTime } from '#/core/days'
import { onLifecycle } from '#/core/lifecycle/lifecycle'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { Badge, type Tone } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { Switch } from '#/core/ui/form/Switch'
import { Loaded } from '#/core/ui/Loaded'
import { notify } from '#/core/ui/toast'
import { isNativeShell } from '#/device/platform'
import { checkPushRegistration, collectPushDiagnostics, type PushDiagnosticsReport } from '#/device/pushDiagnostics'
import {
  getPushPermissionState,
  getPushStatus,
  onPushStatus,
  type PushPermission,
  type PushStatusMessage,
  setupPushNotifications,
} from '#/device/pushNotifications'
import { DiagnosticsReport } from './pushSettings/DiagnosticsReport'
import { loadPushState, type PushDevice, type PushState, saveShowAmounts, sendTestPush } from './pushSettings/pushState'

const PERMISSIONS: Record<PushPermission, { label: string; tone: Tone }> = {
  granted: { label: 'Yoqilgan', tone: 'success' },
  denied: { label: "Bildirishnomalar o'chiq", tone: 'destructive' },
  prompt: { label: "So'ralmagan", tone: 'warning' },
  unsupported: { label: 'Faqat Android ilovada', tone: 'neutral' },
}

/** Why messages do or don't reach the user's phones, and what can be done about it. */
export function PushSettingsCard() {
  const { user, profile } = useAuth()
  const userId = user?.id ?? ''
  const stateKey = ['push-state', userId]
  const permission = useQuery({ queryKey: ['push-permission'], queryFn: getPushPermissionState, gcTime: 0 })
  const state = useQuery({ queryKey: stateKey, queryFn: () => loadPushState(userId), gcTime: 0, enabled: userId !== '' })
  const reload = () => void Promise.all([permission.refetch(), state.refetch()])

  return (
    <Card className="grid grid-cols-1 gap-4">
      <h2>Mobil push bildirishnomalar</h2>
      <Permission permission={permission.data} onChanged={reload} />
      <Registration onChanged={reload} />
      <Diagnostics />
      {isDirector(profile?.role) && state.data && <DirectorSettings userId={userId} stateKey={stateKey} state={state.data} />}
      <section className="border-t pt-3">
        <div className="flex items-center justify-between gap-3">
          <h3>Mening qurilmalarim</h3>
          <Button variant="link" size="icon" aria-label="Yangilash" busy={state.isFetching} onClick={reload}>
            <RefreshCw aria-hidden />
          </Button>
        </div>
        <Loaded query={state}>{({ devices }) => <Devices devices={devices} />}</Loaded>
      </section>
      <section className="border-t pt-3 text-ink-2">
        <h3 className="flex items-center gap-2 text-ink">
          <BatteryCharging aria-hidden className="size-5 shrink-0" /> Xiaomi / Oppo / Vivo / Samsung
        </h3>
        <p className="mt-1">Xabarlar kechikmasligi uchun: Sozlamalar → Ilovalar → Volmira →</p>
        <ul className="mt-1 list-disc pl-5">
          <li>«Avtoishga tushirish» — yoqilgan</li>
          <li>«Batareya» — cheklovsiz</li>
          <li>«Bildirishnomalar» — barchasi ruxsat</li>
        </ul>
      </section>
    </Card>
  )
}

function Permission({ permission, onChanged }: { permission: PushPermission | undefined; onChanged: () => void }) {
  const [isBusy, setIsBusy] = useState(false)
  const [isInSettings, setIsInSettings] = useState(false)

  async function setUp() {
    setIsBusy(true)
    await setupPushNotifications()
    setIsBusy(false)
    onChanged()
  }

  // Android asks nobody a second time: he allows it in the settings, and then comes back.
  const onReturn = useEffectEvent(() => {
    setIsInSettings(false)
    void setUp()
  })
  useEffect(() => {
    if (isInSettings) return onLifecycle((event) => event === 'resume' && onReturn())
  }, [isInSettings])

  async function openSettings() {
    setIsInSettings(true)
    if (await openAppSettings()) return
    setIsInSettings(false)
    notify.error('Telefon sozlamalari ochilmadi')
  }

  return (
    <div className="grid grid-cols-1 gap-3">
      <div className="flex flex-wrap items-center justify-between gap-x-3 gap-y-1">
        <span>Bu qurilma</span>
        {permission && <Badge tone={PERMISSIONS[permission].tone}>{PERMISSIONS[permission].label}</Badge>}
      </div>
      {permission === 'denied' && (
        <>
          <p className="text-ink-2 text-sm">Bildirishnomalar o'chirilgan. Telefon sozlamalarida Volmira uchun bildirishnomalarni yoqing.</p>
          <Button variant="outline" busy={isBusy} onClick={openSettings}>
            Sozlamalarni ochish
          </Button>
        </>
      )}
      {permission === 'prompt' && isNativeShell() && (
        <Button busy={isBusy} onClick={setUp}>
          Ruxsat berish
        </Button>
      )}
    </div>
  )
}

function Registration({ onChanged }: { onChanged: () => void }) {
  const [status, setStatus] = useState<PushStatusMessage | null>(getPushStatus)
  const [isChecking, setIsChecking] = useState(false)
  const show = useEffectEvent((news: PushStatusMessage) => {
    setStatus(news)
    if (news.ok) onChanged()
  })
  useEffect(() => onPushStatus((news) => show(news)), [])

  async function check() {
    setIsChecking(true)
    setStatus(await checkPushRegistration())
    setIsChecking(false)
    onChanged()
  }

  return (
    <div className="grid grid-cols-1 gap-2">
      <Button variant="outline" busy={isChecking} onClick={check}>
        <PlugZap aria-hidden /> Qurilmani qayta ulash (diagnostika)
      </Button>
      {status && (
        <p role="status" className={classes('text-sm wrap-anywhere', status.ok ? 'text-success' : 'text-destructive')}>
          {status.ok ? '✓' : '✗'} {status.message}
        </p>
      )}
    </div>
  )
}

function Diagnostics() {
  const [report, setReport] = useState<PushDiagnosticsReport>()
  const [isRunning, setIsRunning] = useState(false)

  async function run() {
    setIsRunning(true)
    setReport(await collectPushDiagnostics())
    setIsRunning(false)
  }

  return (
    <div className="grid grid-cols-1 gap-2">
      <Button variant="outline" busy={isRunning} onClick={run}>
        <Activity aria-hidden /> Diagnostika hisoboti
      </Button>
      {isRunning && (
        <p role="status" className="text-ink-2 text-sm">
          Tekshirilmoqda… (30 soniyagacha)
        </p>
      )}
      {report && <DiagnosticsReport report={report} />}
    </div>
  )
}

function DirectorSettings({ userId, stateKey, state }: { userId: string; stateKey: readonly unknown[]; state: PushState }) {
  const client = useQueryClient()
  const { save, isSaving } = useSaveOnce(async (showAmounts: boolean) => {
    client.setQueryData(stateKey, { ...state, showAmounts })
    try {
      await saveShowAmounts(userId, showAmounts)
      notify.success(showAmounts ? 'Summa ko‘rsatiladi' : 'Summa yashiriladi')
      return { ok: true }
    } catch {
      client.setQueryData(stateKey, state)
      notify.error('Saqlab bo‘lmadi')
      return { ok: false }
    }
  })
  const { save: test, isSaving: isTesting } = useSaveOnce(sendTestPush)

  async function sendTest() {
    const result = await test(undefined)
    if (!result) return
    if (!result.ok) notify.error(`Yuborib bo‘lmadi: ${result.error || 'xato'}`)
    else if (state.devices.some(({ is_active }) => is_active)) notify.success('Test bildirishnoma yuborildi')
    else notify.success('Yuborildi, lekin faol qurilma yo‘q — Android ilovaga kiring')
  }

  return (
    <div className="grid grid-cols-1 gap-2 border-t pt-2">
      <Switch
        label="Bildirishnomada summani ko'rsatish"
        detail="Kunlik hisobot xabarida jami savdo summasi chiqadi"
        checked={state.showAmounts}
        disabled={isSaving}
        onChange={(checked) => void save(checked)}
      />
      <Button variant="outline" busy={isTesting} onClick={sendTest}>
        <Send aria-hidden /> Test bildirishnoma yuborish
      </Button>
    </div>
  )
}

function Devices({ devices }: { devices: readonly PushDevice[] }) {
  if (devices.length === 0) return <p className="text-ink-3">Ro'yxatdan o'tgan qurilma yo'q.</p>
  return (
    <ul>
      {devices.map(({ id, device_name, app_version, is_active, last_seen_at }) => (
        <li key={id} className="flex min-h-14 items-center gap-3 border-t py-2 first:border-t-0">
          <Smartphone aria-hidden className="size-5 shrink-0 text-ink-3" />
          <span className="min-w-0 flex-1">
            <span className="block font-semibold wrap-anywhere">{device_name || 'Android qurilma'}</span>
            <span className="block text-ink-3 text-sm">
              v{app_version || '—'} · {formatDateTime(last_seen_at)}
            </span>
          </span>
          <Badge tone={is_active ? 'success' : 'neutral'}>{is_active ? 'Faol' : 'Nofaol'}</Badge>
        </li>
      ))}
    </ul>
  )
}
