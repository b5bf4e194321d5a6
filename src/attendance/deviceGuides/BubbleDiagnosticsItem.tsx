import { Button } from '#/core/ui/Button'
import { notify } from '#/core/ui/toast'
import type { BubbleStatus } from '../phonePlugins'
import { testBubble } from '../workShift'
import { BackgroundSettingsGuide } from './BackgroundSettingsGuide'
import { copyReport } from './copyReport'
import { bubbleDiagnosticsText } from './phoneReports'
import { ReadinessRow } from './ReadinessRow'

const READ_AGAIN_MS = 1500

type BubbleDiagnosticsItemProps = { bubble: BubbleStatus; onFix: () => Promise<void>; onRefresh: () => void }

/** The sign that stands over other applications during a shift: whether it may, whether it does, and how to find out why not. */
export function BubbleDiagnosticsItem({ bubble, onFix, onRefresh }: BubbleDiagnosticsItemProps) {
  const { permissionDeclared, canDrawOverlays, lastError, bubbleAttached, manufacturer } = bubble
  const isAllowed = Boolean(permissionDeclared && canDrawOverlays)
  const text = bubbleDiagnosticsText(bubble)

  async function test() {
    if (!(await testBubble())) return notify.error('Bu APK sinovni qo‘llab-quvvatlamaydi — yangi versiyani o‘rnating')
    notify.info('Doiracha 6 soniyaga chiqarildi. Ko‘rinmasa — Xiaomi «Fonda qalqib chiquvchi oynalar» ruxsatini yoqing')
    setTimeout(onRefresh, READ_AGAIN_MS)
  }

  return (
    <div className="grid gap-2">
      <ReadinessRow
        ok={isAllowed && (lastError ? 'warn' : true)}
        label="Ekran ustida belgi"
        detail={
          !permissionDeclared
            ? 'Ilovada ruxsat e’lon qilinmagan — yangi APK kerak'
            : !canDrawOverlays
              ? 'Ruxsat berilmagan'
              : lastError
                ? `Ruxsat bor, lekin chiqmadi: ${lastError}`
                : `Yoqilgan · ${bubbleAttached ? 'ekranda' : 'ilova yopilganda chiqadi'}`
        }
        onFix={isAllowed && !lastError ? undefined : onFix}
      />
      <pre className="whitespace-pre-wrap rounded-field bg-sunken p-3 text-xs wrap-anywhere">{text}</pre>
      <div className="flex flex-wrap gap-2">
        <BackgroundSettingsGuide manufacturer={manufacturer} />
        <Button variant="outline" size="small" onClick={() => void test()}>
          Hozir sinab ko‘rish
        </Button>
        <Button variant="outline" size="small" onClick={() => void copyReport(text, 'Hisobot nusxalandi')}>
          Hisobotni nusxalash
        </Button>
      </div>
    </div>
  )
}
