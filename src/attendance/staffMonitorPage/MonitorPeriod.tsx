import { type DateRange, type DayKey, formatDateDmy, formatYmd, parseYmd, periodStart } from '#/core/days'
import { Calendar } from '#/core/ui/Calendar'
import { FilterChips } from '#/core/ui/FilterChips'
import { PickingChip } from '#/core/ui/PickingChip'
import { useToday } from '#/core/useToday'
import { PERIODS, type Period, periodDays } from '../control/periods'

/** None reaches past today: nobody can have come yet. */
export const monitorDays = (period: Period, today: DayKey): DateRange =>
  periodDays(period, today, {
    hafta: { from: periodStart('week', today), to: today },
    oy: { from: periodStart('month', today), to: today },
  })

export function MonitorPeriodChips({ value, onChange }: { value: Period; onChange: (period: Period) => void }) {
  const isPreset = typeof value === 'string'
  const today = useToday()
  const selected = parseYmd(isPreset ? today : value.from)
  return (
    <FilterChips sticky label="Davr" value={isPreset ? value : undefined} onChange={onChange} options={PERIODS}>
      <PickingChip label={isPreset ? 'Sana' : formatDateDmy(value.from)} isChosen={!isPreset} align="end">
        {(close) => (
          <Calendar
            mode="single"
            required
            selected={selected}
            defaultMonth={selected}
            onSelect={(chosen) => {
              const day = formatYmd(chosen)
              onChange({ from: day, to: day })
              close()
            }}
          />
        )}
      </PickingChip>
    </FilterChips>
  )
}
