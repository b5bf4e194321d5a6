import { RefreshCw } from 'lucide-react'
import { type ReactNode, useRef, useState } from 'react'
import { messageOf } from '#/core/backend/requests'
import { formatDateTime } from '#/core/days'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { Button } from '#/core/ui/Button'
import { Switch } from '#/core/ui/form/Switch'
import { notify } from '#/core/ui/toast'
import { checkForAppUpdate, getLastUpdateCheckAt, type UpdateCheckResult } from './releases'
import { AvailableRelease, CheckDetails } from './update/CheckAnswer'
import { TestServerDialog } from './update/TestServerDialog'
import { withdrawOffer } from './update/updateOffer'
import { isAutoUpdateEnabled, setAutoUpdateEnabled } from './updatePreferences'
import { useVersionName } from './useVersionName'

const PLATFORMS = { android: 'Android ilova', ios: 'iOS ilova', web: 'Brauzer' }

type AppUpdatesPanelProps = {
  /** Taken for who passes it: the panel itself goes by the profile. */
  isDirektor?: boolean
  /** Left out below a page's own heading. */
  hasTitle?: boolean
}

/** Which version runs here, whether there is a newer one, and the way to it. */
export function AppUpdatesPanel({ hasTitle = true }: AppUpdatesPanelProps) {
  const { profile } = useAuth()
  const [result, setResult] = useState<UpdateCheckResult>()
  const [checkedAt, setCheckedAt] = useState(getLastUpdateCheckAt)
  const [isChecking, setIsChecking] = useState(false)
  const [isAutomatic, setIsAutomatic] = useState(isAutoUpdateEnabled)
  const [isChoosingServer, setIsChoosingServer] = useState(false)
  const versionName = useVersionName()
  const countPress = usePresses(() => setIsChoosingServer(true))

  async function check() {
    setIsChecking(true)
    try {
      setResult(await checkForAppUpdate())
      setCheckedAt(getLastUpdateCheckAt())
    } catch (error) {
      console.error('[version-check]', error)
      notify.error("Versiyani tekshirib bo'lmadi", { description: messageOf(error) })
    }
    setIsChecking(false)
  }

  function switchAutomatic(on: boolean) {
    setAutoUpdateEnabled(on)
    setIsAutomatic(on)
    if (!on) withdrawOffer()
  }

  const current = result?.current
  const version = <Row label="Joriy versiya" value={current?.version_name ?? versionName} />
  return (
    <section aria-label="Ilova haqida" className="card grid gap-4">
      {hasTitle && <h2 className="text-lg">Ilova haqida</h2>}
      <div className="divide-y">
        {isDirector(profile?.role) ? (
          <button type="button" className="block w-full text-left" onClick={countPress}>
            {version}
          </button>
        ) : (
          version
        )}
        <Row label="Versiya kodi" value={current?.platform === 'android' ? current.version_code : '—'} />
        <Row label="Platforma" value={current ? PLATFORMS[current.platform] : '—'} />
        <Row label="Oxirgi tekshiruv" value={formatDateTime(checkedAt) || 'Hali tekshirilmagan'} />
        <Switch label="Avtomatik yangilanishni tekshirish" checked={isAutomatic} onChange={switchAutomatic} />
      </div>
      <Button busy={isChecking} onClick={() => void check()}>
        <RefreshCw aria-hidden />
        Versiyani tekshirish
      </Button>
      {result && <CheckDetails result={result} />}
      {result?.latest && result.updateAvailable && <AvailableRelease result={result} release={result.latest} />}
      {isDirector(profile?.role) && <TestServerDialog open={isChoosingServer} onOpenChange={setIsChoosingServer} />}
    </section>
  )
}

function Row({ label, value }: { label: string; value: ReactNode }) {
  return (
    <span className="flex min-h-11 flex-wrap items-center justify-between gap-x-4 py-2">
      <span className="text-ink-2">{label}</span>
      <span className="ml-auto font-semibold wrap-anywhere">{value}</span>
    </span>
  )
}

const PRESSES = 7
const PRESSED_WITHIN_MS = 3000

/** Seven presses in three seconds open what nobody finds by chance. */
function usePresses(open: () => void) {
  const presses = useRef<number[]>([])
  return () => {
    const now = Date.now()
    presses.current = [...presses.current.filter((press) => now - press <= PRESSED_WITHIN_MS), now]
    if (presses.current.length < PRESSES) return
    presses.current = []
    open()
  }
}
