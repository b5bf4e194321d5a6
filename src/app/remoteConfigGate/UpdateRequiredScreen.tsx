/*
 * Blocks an application that is too old and offers the installer as soon as a newer release is
 * known. Until then a spinner stands in its place. The release comes from a hook that keeps asking
 * by timer and by lifecycle events.
 */
import { Download } from 'lucide-react'
import { useEffect, useState } from 'react'
import { onLifecycle } from '#/core/lifecycle/lifecycle'
import { BlockingScreen } from '#/core/ui/BlockingScreen'
import { Spinner } from '#/core/ui/Spinner'
import type { InstalledVersion } from '#/device/installedVersion'
import { type AppRelease, loadUpdateManifest } from '#/device/releases'
import { UpdateInstaller } from '#/device/UpdateInstaller'
import { ON_TOP } from './MaintenanceScreen'

export function UpdateRequiredScreen({ installed }: { installed: InstalledVersion }) {
  const release = useLatestRelease(installed)
  return (
    <BlockingScreen icon={Download} title="Yangilash kerak" className={ON_TOP}>
      <p>Ilovaning bu versiyasi endi ishlamaydi. Davom etish uchun yangi versiyani o'rnating.</p>
      {release ? <UpdateInstaller release={release} current={installed} /> : <Spinner />}
    </BlockingScreen>
  )
}

const ASK_AGAIN_MS = 60_000

/** Goes on asking: this screen is the only way on, and the newest release may not be out yet, or come anew because its file was faulty. */
function useLatestRelease({ version_code }: InstalledVersion): AppRelease | null {
  const [release, setRelease] = useState<AppRelease | null>(null)
  useEffect(() => {
    // Only a higher code counts: with 41 installed, a manifest of 41 leaves the spinner and 42
    // brings the installer. An empty answer leaves a release that was found before.
    const ask = () => void loadUpdateManifest().then((found) => found && found.version_code > version_code && setRelease(found))
    ask()
    const timer = setInterval(ask, ASK_AGAIN_MS)
    const stopListening = onLifecycle((event) => {
      if (event === 'online' || event === 'resume') ask()
    })
    // Both sources end together, or an unmounted screen would go on asking.
    return () => {
      clearInterval(timer)
      stopListening()
    }
  }, [version_code])
  return release
}
