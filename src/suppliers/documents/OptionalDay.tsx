import { type DayKey, formatYmd, parseYmd } from '#/core/days'
import { Field } from '#/core/ui/form/Field'
import { NativeDateField } from '#/core/ui/form/NativeDateField'

type OptionalDayProps = { label: string; value?: DayKey; onChange: (day?: DayKey) => void }

/** One end of a period that may stay open. */
export function OptionalDay({ label, value, onChange }: OptionalDayProps) {
  return (
    <Field label={label}>
      <NativeDateField
        value={value ? parseYmd(value) : undefined}
        onChange={(day) => onChange(formatYmd(day))}
        onClear={() => onChange(undefined)}
      />
    </Field>
  )
}
