import { CalendarDays } from 'lucide-react'
import { useState } from 'react'
import { type DateRange, formatYmd, parseYmd } from '#/core/days'
import { Button } from '#/core/ui/Button'
import { Calendar } from '#/core/ui/Calendar'
import { Chip } from '#/core/ui/Chip'
import { FilterChips } from '#/core/ui/FilterChips'
import { Popover, PopoverContent, PopoverTrigger } from '#/core/ui/Popover'
import { dayAndMonth } from '../financePresets'
import { REPORT_PERIOD_PRESETS, type ReportPreset } from './reportPeriod'

type ReportPeriodChipsProps = {
  preset: ReportPreset
  onPreset: (preset: ReportPreset) => void
  ownDays: Partial<DateRange>
  onOwnDays: (days: Partial<DateRange>) => void
}

const ENDS = [
  { value: 'from', label: 'Boshlanish sanasi' },
  { value: 'to', label: 'Tugash sanasi' },
] as const

/** The named periods, and a chip for own days. Each of the two days can be picked alone. */
export function ReportPeriodChips({ preset, onPreset, ownDays, onOwnDays }: ReportPeriodChipsProps) {
  const [end, setEnd] = useState<(typeof ENDS)[number]['value']>('from')
  const { from, to, [end]: day } = ownDays
  const selected = day ? parseYmd(day) : undefined
  const isOwn = preset === 'custom'

  function pick(chosen: Date) {
    onOwnDays({ ...ownDays, [end]: formatYmd(chosen) })
    onPreset('custom')
    setEnd('to')
  }

  return (
    <FilterChips sticky label="Davr" value={preset} onChange={onPreset} options={REPORT_PERIOD_PRESETS}>
      <Popover onOpenChange={() => setEnd('from')}>
        <PopoverTrigger asChild>
          <Chip chosen={isOwn}>
            <CalendarDays aria-hidden />
            {isOwn && from && to ? `${dayAndMonth(from)} — ${dayAndMonth(to)}` : 'Sana tanlash'}
          </Chip>
        </PopoverTrigger>
        <PopoverContent
          align="end"
          className="grid w-85 max-w-[calc(100vw-1.5rem)] gap-3 p-3"
          onOpenAutoFocus={(event) => event.preventDefault()}
        >
          <div className="grid grid-cols-2 gap-2">
            {ENDS.map(({ value, label }) => (
              <Button
                key={value}
                size="small"
                variant={value === end ? 'quiet' : 'outline'}
                aria-pressed={value === end}
                onClick={() => setEnd(value)}
              >
                {label}
              </Button>
            ))}
          </div>
          <Calendar key={end} mode="single" required selected={selected} defaultMonth={selected} onSelect={pick} />
        </PopoverContent>
      </Popover>
    </FilterChips>
  )
}
