import { type DayKey, isValidIsoDate, parseYmd } from '#/core/days'
import { DayPicker } from '#/core/ui/form/DayPicker'
import { Field } from '#/core/ui/form/Field'
import { useToday } from '#/core/useToday'

type DayFieldProps = { label: string; hint?: string; value: DayKey | ''; onChange: (day: DayKey | '') => void }

/** The day by which all figures count a record. It may lie in the past. */
export function DayField({ label, hint, value, onChange }: DayFieldProps) {
  const today = useToday()
  return (
    <Field label={label} hint={hint} error={!isValidIsoDate(value) && 'Sana kiritilishi shart'}>
      <DayPicker value={value} onChange={onChange} last={parseYmd(today)} />
    </Field>
  )
}
