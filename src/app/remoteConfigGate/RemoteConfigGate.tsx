import { Suspense, useEffect, useState } from 'react'
import { activeRemoteConfig, isTestServerActive, loadUsableRemoteConfig, type RemoteConfig } from '#/core/backend/remoteConfig'
import { useAuth } from '#/core/session/useAuth'
import { lazyDialog } from '#/core/ui/lazyDialog'
import { getInstalledVersion, type InstalledVersion } from '#/device/installedVersion'
import { followRemoteConfig } from './followRemoteConfig'
import { MaintenanceScreen } from './MaintenanceScreen'
import { reportClient } from './reportClient'

// Only a phone shows it, which has its code on board.
const UpdateRequiredScreen = lazyDialog(async () => (await import('./UpdateRequiredScreen')).UpdateRequiredScreen)

function isTooOld(installed: InstalledVersion, { min_version_code }: RemoteConfig): boolean {
  const { platform, version_code } = installed
  // A phone that does not tell its version is not locked out.
  return platform === 'android' && version_code > 0 && version_code < min_version_code
}

/** Covers the application during maintenance and when it is too old, and moves it to another backend when the operators say so. */
export function RemoteConfigGate() {
  const [config, setConfig] = useState(loadUsableRemoteConfig)
  const [installed, setInstalled] = useState<InstalledVersion>()
  const userId = useAuth().user?.id

  useEffect(() => followRemoteConfig(setConfig), [])
  useEffect(() => {
    getInstalledVersion().then(setInstalled, () => {})
  }, [])
  useEffect(() => {
    if (userId && installed) void reportClient(userId, installed, activeRemoteConfig.backend_url)
  }, [userId, installed])

  if (config.maintenance.enabled) return <MaintenanceScreen {...config.maintenance} />
  if (installed && isTooOld(installed, config)) {
    return (
      <Suspense>
        <UpdateRequiredScreen installed={installed} />
      </Suspense>
    )
  }
  return isTestServerActive() ? <TestServerBadge /> : null
}

function TestServerBadge() {
  return (
    <p
      className="-translate-x-1/2 pointer-events-none fixed left-1/2 z-[200] rounded-full bg-destructive px-2.5 py-0.5 font-bold text-white text-xs"
      style={{ top: 'calc(env(safe-area-inset-top) + 4px)' }}
    >
      SINOV SERVERI
    </p>
  )
}
