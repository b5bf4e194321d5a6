import { formatDateDmy, formatYmd, parseYmd } from '#/core/days'
import { hapticTap } from '#/core/haptics'
import { FilterChips } from '#/core/ui/FilterChips'
import { Field } from '#/core/ui/form/Field'
import { NativeDateField } from '#/core/ui/form/NativeDateField'
import { RESERVE_PERIOD_LABELS } from '../reserve/reservePeriod'
import type { PeriodChoice, TransferPeriod } from './transferLists'

const labelsWith = (custom: string): Record<TransferPeriod, string> => ({ ...RESERVE_PERIOD_LABELS, custom })

export function periodLabel({ period, start, end }: PeriodChoice, customLabel: string): string {
  return period === 'custom' && start && end ? `${formatDateDmy(start)} — ${formatDateDmy(end)}` : labelsWith(customLabel)[period]
}

type PeriodFieldsProps = {
  value: PeriodChoice
  onChange: (value: PeriodChoice) => void
  /** What own dates are called here. */
  customLabel: string
}

export function PeriodFields({ value, onChange, customLabel }: PeriodFieldsProps) {
  const day = (name: 'start' | 'end') => ({
    value: value[name] ? parseYmd(value[name]) : undefined,
    onChange: (chosen: Date) => onChange({ ...value, [name]: formatYmd(chosen) }),
    onClear: () => onChange({ ...value, [name]: '' }),
  })
  return (
    <div className="grid gap-3">
      <FilterChips
        label="Davr"
        value={value.period}
        onChange={(period) => {
          hapticTap()
          onChange({ ...value, period })
        }}
        options={Object.entries(labelsWith(customLabel)).map(([period, label]) => ({ value: period as TransferPeriod, label }))}
      />
      {value.period === 'custom' && (
        <div className="grid grid-cols-[repeat(auto-fit,minmax(9rem,1fr))] gap-2">
          <Field label="Boshlanish sanasi">
            <NativeDateField {...day('start')} />
          </Field>
          <Field label="Tugash sanasi">
            <NativeDateField {...day('end')} />
          </Field>
        </div>
      )}
    </div>
  )
}
