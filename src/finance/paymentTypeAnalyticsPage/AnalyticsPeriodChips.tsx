import { CalendarDays } from 'lucide-react'
import { useState } from 'react'
import { formatYmd, toDateRange } from '#/core/days'
import { Calendar } from '#/core/ui/Calendar'
import { Chip } from '#/core/ui/Chip'
import type { PickedRange } from '#/core/ui/DateRangePicker'
import { FilterChips } from '#/core/ui/FilterChips'
import { Popover, PopoverContent, PopoverTrigger } from '#/core/ui/Popover'
import { dayAndMonth } from '../financePresets'
import { ANALYTICS_PERIODS, type AnalyticsPeriod } from './analyticsFigures'

type AnalyticsPeriodChipsProps = { period: AnalyticsPeriod; onChange: (period: AnalyticsPeriod) => void }

/** The last chip is for own days, which count as soon as both are chosen. */
export function AnalyticsPeriodChips({ period, onChange }: AnalyticsPeriodChipsProps) {
  const own = typeof period === 'object' ? period : undefined
  const [isOpen, setIsOpen] = useState(false)
  const [picked, setPicked] = useState<PickedRange>()

  function pick(range?: Partial<PickedRange>) {
    setPicked(range?.from && { from: range.from, to: range.to })
    if (!range?.from || !range.to) return
    onChange({ from: formatYmd(range.from), to: formatYmd(range.to) })
    setIsOpen(false)
  }

  return (
    <FilterChips
      sticky
      label="Davr"
      value={typeof period === 'string' ? period : undefined}
      onChange={onChange}
      options={ANALYTICS_PERIODS}
    >
      <Popover
        open={isOpen}
        onOpenChange={(open) => {
          setPicked(own && toDateRange(own))
          setIsOpen(open)
        }}
      >
        <PopoverTrigger asChild>
          <Chip chosen={own !== undefined}>
            <CalendarDays aria-hidden />
            {own ? `${dayAndMonth(own.from)} – ${dayAndMonth(own.to)}` : 'Sana oralig‘i'}
          </Chip>
        </PopoverTrigger>
        <PopoverContent className="p-3" onOpenAutoFocus={(event) => event.preventDefault()}>
          <Calendar mode="range" resetOnSelect selected={picked} defaultMonth={picked?.from} onSelect={pick} />
        </PopoverContent>
      </Popover>
    </FilterChips>
  )
}
