import { CalendarDays } from 'lucide-react'
import { type DateRange, formatYmd, parseYmd } from '#/core/days'
import { Calendar } from '#/core/ui/Calendar'
import { Chip } from '#/core/ui/Chip'
import { FilterChips } from '#/core/ui/FilterChips'
import { Popover, PopoverContent, PopoverTrigger } from '#/core/ui/Popover'
import { REPORT_PERIOD_PRESETS, type ReportPreset } from './reportPeriod'

type ReportPeriodChipsProps = {
  preset: ReportPreset
  onPreset: (preset: ReportPreset) => void
  ownDays: Partial<DateRange>
  onOwnDays: (days: Partial<DateRange>) => void
}

const DAYS = [
  { end: 'from', label: 'Boshlanish sanasi' },
  { end: 'to', label: 'Tugash sanasi' },
] as const

/** The named periods, and a chip for own days. Each of the two days is picked by itself. */
export function ReportPeriodChips({ preset, onPreset, ownDays, onOwnDays }: ReportPeriodChipsProps) {
  const { from, to } = ownDays
  const isOwn = preset === 'custom'
  return (
    <FilterChips sticky label="Davr" value={preset} onChange={onPreset} options={REPORT_PERIOD_PRESETS}>
      <Popover>
        <PopoverTrigger asChild>
          <Chip chosen={isOwn}>
            <CalendarDays aria-hidden />
            {isOwn && from && to ? `${dayAndMonth(from)} — ${dayAndMonth(to)}` : 'Sana tanlash'}
          </Chip>
        </PopoverTrigger>
        <PopoverContent align="end" className="grid gap-3 p-3" onOpenAutoFocus={(event) => event.preventDefault()}>
          {DAYS.map(({ end, label }) => {
            const day = ownDays[end]
            const selected = day ? parseYmd(day) : undefined
            return (
              <section key={end} aria-label={label}>
                <h3 className="px-1">{label}</h3>
                <Calendar
                  mode="single"
                  required
                  selected={selected}
                  defaultMonth={selected}
                  onSelect={(chosen) => {
                    onOwnDays({ ...ownDays, [end]: formatYmd(chosen) })
                    onPreset('custom')
                  }}
                />
              </section>
            )
          })}
        </PopoverContent>
      </Popover>
    </FilterChips>
  )
}

/** "31.12" */
const dayAndMonth = (day: string) => day.slice(5).split('-').reverse().join('.')
