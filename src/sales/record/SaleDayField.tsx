import { type DayKey, parseYmd } from '#/core/days'
import { DayPicker } from '#/core/ui/form/DayPicker'
import { Field } from '#/core/ui/form/Field'
import { useToday } from '#/core/useToday'

type SaleDayFieldProps = { day: DayKey | ''; onChange: (day: DayKey | '') => void; isRefused?: boolean; hint?: string }

export function SaleDayField({ day, onChange, isRefused, hint }: SaleDayFieldProps) {
  const today = useToday()
  return (
    <Field label="Savdo sanasi" required hint={hint} error={isRefused && 'Sana tanlanmagan.'}>
      <DayPicker value={day} onChange={onChange} last={parseYmd(today)} />
    </Field>
  )
}
