import { CloudOff, Globe, MapPinOff, MonitorX, Smartphone } from 'lucide-react'
import { Link } from 'react-router'
import { buttonClasses } from '#/core/ui/Button'
import { Notice } from '#/core/ui/Notice'
import { isNativeShell } from '#/device/platform'
import { getAttendanceMode } from '../attendanceMode'
import type { LocationPermissionStatus } from '../locationAccuracy'
import type { MinVersion } from './attendanceMinVersion'

/** What somebody has to know before he presses "Keldim". */
export function DeviceNotices({ isBlocked }: { isBlocked: boolean }) {
  if (isNativeShell()) return null
  return isBlocked ? (
    <Notice title="Davomat faqat telefondan belgilanadi" tone="destructive" icon={MonitorX}>
      Kompyuterda joylashuvni soxtalashtirish mumkinligi sababli «Keldim» yopilgan. Telefoningizdagi Volmira ilovasi yoki telefon
      brauzeridan kiring.
    </Notice>
  ) : (
    <Notice title="Siz brauzer orqali kirgansiz" tone="warning" icon={Globe}>
      Joylashuv faqat shu sahifa ochiq va ekran yoniq turganda yuboriladi. Ishdan ketayotganda «Ketdim» ni albatta bosing — aks holda smena
      ish vaqti tugagach avtomatik yopiladi va direktor tekshiruviga tushadi.
    </Notice>
  )
}

export function VersionNotice({ outdated, current, min }: MinVersion) {
  if (!outdated) return null
  const isStrict = getAttendanceMode() === 'strict'
  const title = isStrict ? 'Davomat uchun ilovani yangilang' : 'Ilovaning yangi versiyasi bor — yangilang'
  return (
    <Notice
      title={`${title} (sizda ${current}, kerak ${min})`}
      tone={isStrict ? 'destructive' : 'warning'}
      icon={Smartphone}
      action={
        <Link to="/about" className={buttonClasses({ size: 'small' })}>
          Yangilash
        </Link>
      }
    />
  )
}

export function PermissionNotices({ status }: { status: LocationPermissionStatus | null }) {
  if (!status || status.platform === 'web') return null
  const { platform, foreground, background, notifications } = status
  return (
    <>
      {getAttendanceMode() === 'strict' && foreground === 'granted' && background !== 'granted' && (
        <Notice title="⚠️ Fon ruxsati to‘liq emas — telefon qulflanganda davomat kuzatuvi uzilib qolishi mumkin." tone="warning" />
      )}
      {platform === 'android' && notifications === 'denied' && (
        <Notice title="⚠️ Bildirishnomalarga ruxsat yo‘q — Android'da fon xizmati ishga tushmasligi mumkin." tone="warning" />
      )}
    </>
  )
}

type ConnectionNoticesProps = { isOnline: boolean; isGpsMissing: boolean; gpsError: string | null }

export function ConnectionNotices({ isOnline, isGpsMissing, gpsError }: ConnectionNoticesProps) {
  return (
    <>
      {!isOnline && (
        <Notice title="Internet mavjud emas" tone="warning" icon={CloudOff}>
          «Keldim» va «Ketdim» telefonda saqlanadi va internet tiklanganda avtomatik yuboriladi.
        </Notice>
      )}
      {isGpsMissing && (
        <Notice title="GPS yoqilmagan" tone="destructive" icon={MapPinOff}>
          {gpsError ?? 'GPS ni yoqing va sahifani yangilang.'}
        </Notice>
      )}
    </>
  )
}
