import { type DayKey, parseYmd } from '#/core/days'
import { DayPicker } from '#/core/ui/form/DayPicker'
import { Field } from '#/core/ui/form/Field'

type DayBackFieldProps = { value: DayKey; onChange: (day: DayKey | '') => void; first: DayKey; today: DayKey }

/** Asks since when somebody is back whom the director takes out of the archive. */
export function DayBackField({ first, today, ...field }: DayBackFieldProps) {
  return (
    <Field label="Ishga qaytgan kuni" hint="Oyligi shu kundan hisoblanadi, arxivdagi kunlar uchun emas.">
      <DayPicker {...field} first={parseYmd(first)} last={parseYmd(today)} />
    </Field>
  )
}
