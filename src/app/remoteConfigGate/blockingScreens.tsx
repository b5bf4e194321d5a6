import { Download, Wrench } from 'lucide-react'
import { Suspense, useEffect, useState } from 'react'
import type { RemoteConfig } from '#/core/backend/remoteConfig'
import { onLifecycle } from '#/core/lifecycle/lifecycle'
import { BlockingScreen } from '#/core/ui/BlockingScreen'
import { lazyDialog } from '#/core/ui/lazyDialog'
import { Spinner } from '#/core/ui/Spinner'
import { type AppRelease, type InstalledVersion, loadUpdateManifest } from '#/device/releases'

const UpdateInstaller = lazyDialog(async () => (await import('#/device/UpdateInstaller')).UpdateInstaller)

/** Over every screen and over every open dialog; only the request to turn the phone upright stands above it. */
const ON_TOP = 'z-[9000]'

const tashkentTime = new Intl.DateTimeFormat('en-GB', {
  timeZone: 'Asia/Tashkent',
  day: '2-digit',
  month: '2-digit',
  year: 'numeric',
  hour: '2-digit',
  minute: '2-digit',
})

/** The time comes from a document written by hand: one that cannot be read is shown as it was written. */
function formatUntil(until: string): string {
  const time = new Date(until)
  return Number.isNaN(time.getTime()) ? until : tashkentTime.format(time).replaceAll('/', '.')
}

export function MaintenanceScreen({ message, until }: Omit<RemoteConfig['maintenance'], 'enabled'>) {
  return (
    <BlockingScreen icon={Wrench} title="Texnik ishlar" className={ON_TOP}>
      <p>{message || "Tizimda texnik ishlar olib borilmoqda. Iltimos, birozdan so'ng qayta urinib ko'ring."}</p>
      {until && <p className="font-semibold text-ink">Taxminiy tugash: {formatUntil(until)}</p>}
    </BlockingScreen>
  )
}

export function UpdateRequiredScreen({ installed }: { installed: InstalledVersion }) {
  const release = useLatestRelease()
  return (
    <BlockingScreen icon={Download} title="Yangilash kerak" className={ON_TOP}>
      <p>Ilovaning bu versiyasi endi ishlamaydi. Davom etish uchun yangi versiyani o'rnating.</p>
      <Suspense fallback={<Spinner />}>{release ? <UpdateInstaller release={release} current={installed} /> : <Spinner />}</Suspense>
    </BlockingScreen>
  )
}

const ASK_AGAIN_MS = 60_000

/** Asks until there is an answer: this screen is the only way on. */
function useLatestRelease(): AppRelease | null {
  const [release, setRelease] = useState<AppRelease | null>(null)
  const isMissing = !release
  useEffect(() => {
    if (!isMissing) return
    const ask = () => void loadUpdateManifest().then((found) => found && setRelease(found))
    ask()
    const timer = setInterval(ask, ASK_AGAIN_MS)
    const stopListening = onLifecycle((event) => {
      if (event === 'online' || event === 'resume') ask()
    })
    return () => {
      clearInterval(timer)
      stopListening()
    }
  }, [isMissing])
  return release
}
