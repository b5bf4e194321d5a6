import { Download, PackageCheck, ShieldCheck } from 'lucide-react'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { messageOf } from '#/core/backend/requests'
import { onLifecycle } from '#/core/lifecycle/lifecycle'
import { Button } from '#/core/ui/Button'
import { ProgressBar } from '#/core/ui/ProgressBar'
import { notify } from '#/core/ui/toast'
import type { InstalledVersion } from './installedVersion'
import { type AppRelease, installBlockReason } from './releases'
import { downloadRelease, installFile, openInstallSettings } from './update/updater'
import { hasVolmiraPlugin } from './volmiraPlugin'

/** Loads one release and hands it to the phone's installer. */
export function UpdateInstaller({ release, current }: { release: AppRelease; current: InstalledVersion }) {
  const [percent, setPercent] = useState<number | null>(null)
  const [path, setPath] = useState<string | null>(null)
  const [error, setError] = useState('')
  const [isPermissionMissing, setIsPermissionMissing] = useState(false)
  const isInstalling = useRef(false)

  async function download() {
    setError('')
    setPath(null)
    // Who is too old for everything else must still be able to install what replaces it.
    const reason = installBlockReason({ ...release, min_supported_version_code: 0 }, current)
    if (reason) return setError(reason)
    if (!hasVolmiraPlugin()) return setError("Bu ilova versiyasida yangilash moduli yo'q — yangi APK'ni qo'lda o'rnating")
    setPercent(0)
    try {
      const file = await downloadRelease(release, setPercent)
      setPath(file)
      await install(file)
    } catch (failure) {
      setError(`${messageOf(failure) || 'Yuklab olishda xatolik'}. Internetni tekshirib qayta urinib ko'ring.`)
    } finally {
      setPercent(null)
    }
  }

  /** The phone may report the return of its user more than once. */
  async function install(file: string) {
    if (isInstalling.current) return
    isInstalling.current = true
    const outcome = await installFile(file)
    isInstalling.current = false
    setIsPermissionMissing(outcome === 'not allowed')
    if (outcome !== 'failed') return
    setPath(null)
    setError('Fayl topilmadi, qayta yuklab oling')
  }

  const goOn = useEffectEvent(() => path && void install(path))
  useEffect(() => {
    if (!isPermissionMissing) return
    return onLifecycle((event) => {
      if (event === 'resume') goOn()
    })
  }, [isPermissionMissing])

  const openSettings = () => openInstallSettings().catch(() => notify.error("Sozlamalarni ochib bo'lmadi"))
  const isDownloading = percent !== null
  return (
    <div className="grid w-full gap-3 text-left">
      {isDownloading && <ProgressBar percent={percent} label={`${percent}%`} />}
      {error && (
        <p role="alert" className="text-destructive wrap-anywhere">
          {error}
        </p>
      )}
      {isPermissionMissing && (
        <div className="tone-warning grid gap-3 rounded-field p-3">
          <p>
            Bir martalik ruxsat kerak: ochilgan oynada <b>«Ushbu manbadan ruxsat berish»</b> ni yoqing va orqaga qayting — o'rnatish o'zi
            davom etadi.
          </p>
          <Button variant="outline" onClick={openSettings}>
            <ShieldCheck aria-hidden />
            Ruxsat berish
          </Button>
        </div>
      )}
      {path && !isDownloading ? (
        <>
          <p className="text-center font-medium text-success">Yuklab olish tugadi</p>
          <Button onClick={() => void install(path)}>
            <PackageCheck aria-hidden />
            O'rnatish
          </Button>
        </>
      ) : (
        <Button busy={isDownloading} onClick={() => void download()}>
          <Download aria-hidden />
          Yuklab olish
        </Button>
      )}
    </div>
  )
}
