import { type DayKey, formatYmd, parseYmd } from '#/core/days'
import { Field } from '#/core/ui/form/Field'
import { NativeDateField } from '#/core/ui/form/NativeDateField'

type Period = { from?: DayKey; to?: DayKey }

/** A period whose ends may stay open. With a large font its days stand below each other. */
export function PeriodFields({ from, to, onChange }: Period & { onChange: (change: Period) => void }) {
  return (
    <div className="flex flex-wrap gap-x-2 gap-y-3 *:min-w-fit *:flex-[1_1_9rem]">
      <OptionalDay label="Boshlanish sanasi" value={from} onChange={(from) => onChange({ from })} />
      <OptionalDay label="Tugash sanasi" value={to} onChange={(to) => onChange({ to })} />
    </div>
  )
}

type OptionalDayProps = { label: string; value?: DayKey; onChange: (day?: DayKey) => void }

const OptionalDay = ({ label, value, onChange }: OptionalDayProps) => (
  <Field label={label}>
    <NativeDateField
      value={value ? parseYmd(value) : undefined}
      onChange={(day) => onChange(formatYmd(day))}
      onClear={() => onChange(undefined)}
      className="whitespace-nowrap"
    />
  </Field>
)
