import { type DayKey, parseYmd } from '#/core/days'
import { tashkentDate } from '#/core/tashkent'
import { DayPicker } from '#/core/ui/form/DayPicker'
import { Field } from '#/core/ui/form/Field'
import { useTashkentToday } from '#/core/useToday'

type DayBackFieldProps = { archivedAt: string; value: DayKey; onChange: (day: DayKey | '') => void }

/** Asks since when somebody is back. Who was archived today was never away. */
export function DayBackField({ archivedAt, ...field }: DayBackFieldProps) {
  const today = useTashkentToday()
  const left = tashkentDate(archivedAt)
  if (left >= today) return null
  return (
    <Field
      label="Ishga qaytgan kuni"
      hint="Oyligi shu kundan hisoblanadi. Xato arxivlangan bo'lsa, arxivlangan kunini tanlang: davrlari o'zgarmaydi."
    >
      <DayPicker {...field} first={parseYmd(left)} last={parseYmd(today)} />
    </Field>
  )
}
