import { CalendarDays } from 'lucide-react'
import { useState } from 'react'
import { type DateRange, type DayKey, formatDateDmy, formatYmd, parseYmd, periodStart } from '#/core/days'
import { Calendar } from '#/core/ui/Calendar'
import { Chip } from '#/core/ui/Chip'
import { FilterChips } from '#/core/ui/FilterChips'
import { Popover, PopoverContent, PopoverTrigger } from '#/core/ui/Popover'
import { PERIODS, type Period, periodDays } from '../control/periods'

/** None reaches past today: nobody can have come yet. */
export const monitorDays = (period: Period, today: DayKey): DateRange =>
  periodDays(period, today, {
    hafta: { from: periodStart('week', today), to: today },
    oy: { from: periodStart('month', today), to: today },
  })

export function MonitorPeriodChips({ value, onChange }: { value: Period; onChange: (period: Period) => void }) {
  const isPreset = typeof value === 'string'
  return (
    <FilterChips sticky label="Davr" value={isPreset ? value : undefined} onChange={onChange} options={PERIODS}>
      <DayChip day={isPreset ? undefined : value.from} onChange={(day) => onChange({ from: day, to: day })} />
    </FilterChips>
  )
}

function DayChip({ day, onChange }: { day?: DayKey; onChange: (day: DayKey) => void }) {
  const [isOpen, setIsOpen] = useState(false)
  const selected = day ? parseYmd(day) : new Date()
  return (
    <Popover open={isOpen} onOpenChange={setIsOpen}>
      <PopoverTrigger asChild>
        <Chip chosen={day !== undefined}>
          <CalendarDays aria-hidden />
          {day ? formatDateDmy(day) : 'Sana'}
        </Chip>
      </PopoverTrigger>
      <PopoverContent align="end" className="p-3" onOpenAutoFocus={(event) => event.preventDefault()}>
        <Calendar
          mode="single"
          required
          selected={selected}
          defaultMonth={selected}
          onSelect={(chosen) => {
            onChange(formatYmd(chosen))
            setIsOpen(false)
          }}
        />
      </PopoverContent>
    </Popover>
  )
}
