import { TriangleAlert } from 'lucide-react'
import { type DayKey, formatDateDmy } from '#/core/days'

type SmenaWarningBannerProps = {
  /** The day chosen in the form. */
  date: DayKey
  /** The day that `useSmenaSanaPreview` answers. */
  previewDate?: DayKey | null
  failed?: boolean
}

/** Tells before saving that a record would land on a later shift than the chosen day. */
export function SmenaWarningBanner({ date, previewDate, failed = false }: SmenaWarningBannerProps) {
  const text = describe(date, previewDate, failed)
  if (!text) return null
  return (
    <p role="status" className="card tone-gold flex items-start gap-3 border-gold-line text-sm">
      <TriangleAlert aria-hidden className="size-5 shrink-0" />
      {text}
    </p>
  )
}

function describe(date: DayKey, previewDate: DayKey | null | undefined, failed: boolean): string | undefined {
  if (failed) return "Smena sanasini tekshirib bo'lmadi. Yakuniy sana saqlangandan keyin ko'rsatiladi."
  if (!previewDate || previewDate === date) return undefined
  return `Bu kunning savdosi kiritilgan — smena yopilgan. Yozuv ${formatDateDmy(previewDate)} smenasiga tushadi.`
}
