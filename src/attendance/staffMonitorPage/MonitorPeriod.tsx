import { CalendarDays } from 'lucide-react'
import { useState } from 'react'
import { addDays, type DateRange, type DayKey, formatDateDmy, formatYmd, parseYmd, periodStart } from '#/core/days'
import { Calendar } from '#/core/ui/Calendar'
import { Chip } from '#/core/ui/Chip'
import { FilterChips } from '#/core/ui/FilterChips'
import { Popover, PopoverContent, PopoverTrigger } from '#/core/ui/Popover'

const LABELS = { bugun: 'Bugun', kecha: 'Kecha', hafta: 'Hafta', oy: 'Oy' } as const
type Preset = keyof typeof LABELS
/** A named period, or one chosen day. */
export type MonitorPeriod = Preset | { day: DayKey }

/** None reaches past today: nobody can have come yet. */
export function monitorDays(period: MonitorPeriod, today: DayKey): DateRange {
  if (typeof period !== 'string') return { from: period.day, to: period.day }
  const yesterday = addDays(today, -1)
  return {
    bugun: { from: today, to: today },
    kecha: { from: yesterday, to: yesterday },
    hafta: { from: periodStart('week', today), to: today },
    oy: { from: periodStart('month', today), to: today },
  }[period]
}

export function MonitorPeriodChips({ value, onChange }: { value: MonitorPeriod; onChange: (period: MonitorPeriod) => void }) {
  const preset = typeof value === 'string' ? value : undefined
  return (
    <FilterChips
      sticky
      label="Davr"
      value={preset}
      onChange={onChange}
      options={(Object.keys(LABELS) as Preset[]).map((name) => ({ value: name, label: LABELS[name] }))}
    >
      <DayChip day={typeof value === 'string' ? undefined : value.day} onChange={(day) => onChange({ day })} />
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
