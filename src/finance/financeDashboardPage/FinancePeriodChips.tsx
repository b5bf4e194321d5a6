import { CalendarDays } from 'lucide-react'
import { useState } from 'react'
import { type DateRange, formatYmd, parseYmd, toDateRange } from '#/core/days'
import { Button } from '#/core/ui/Button'
import { Calendar } from '#/core/ui/Calendar'
import { Chip } from '#/core/ui/Chip'
import type { PickedRange } from '#/core/ui/DateRangePicker'
import { FilterChips } from '#/core/ui/FilterChips'
import { MonthGridPicker } from '#/core/ui/MonthGridPicker'
import { Popover, PopoverContent, PopoverTrigger } from '#/core/ui/Popover'
import { currentMonth, daysOfMonth } from '#/core/ui/yearMonth'
import { FINANCE_PRESETS } from '../financePresets'
import { type FinancePeriod, monthOfDay, rangeInWords } from './financeFilter'

type FinancePeriodChipsProps = { period: FinancePeriod; days: DateRange; onChange: (period: FinancePeriod) => void }

/** The named periods, a month of any year, and own days. */
export function FinancePeriodChips({ period, days, onChange }: FinancePeriodChipsProps) {
  return (
    <FilterChips<string>
      sticky
      label="Davr"
      value={period.preset}
      onChange={(chosen) => {
        const preset = FINANCE_PRESETS.find(({ value }) => value === chosen)?.value
        if (preset) onChange({ preset })
      }}
      options={FINANCE_PRESETS}
    >
      <MonthChip isChosen={period.preset === 'pick-month'} days={days} onChoose={(range) => onChange({ preset: 'pick-month', ...range })} />
      <RangeChip isChosen={period.preset === 'pick-range'} days={days} onChoose={(range) => onChange({ preset: 'pick-range', ...range })} />
    </FilterChips>
  )
}

type OwnDaysProps = { isChosen: boolean; days: DateRange; onChoose: (days: DateRange) => void }

function MonthChip({ isChosen, days, onChoose }: OwnDaysProps) {
  const [isOpen, setIsOpen] = useState(false)
  return (
    <Popover open={isOpen} onOpenChange={setIsOpen}>
      <PopoverTrigger asChild>
        <Chip chosen={isChosen} data-value="pick-month">
          <CalendarDays aria-hidden />
          {isChosen ? monthOfDay(days.from) : 'Oy tanlash'}
        </Chip>
      </PopoverTrigger>
      <PopoverContent className="w-80 max-w-[calc(100vw-1.5rem)] p-3">
        <MonthGridPicker
          chosen={isChosen ? currentMonth(parseYmd(days.from)) : undefined}
          onChoose={(year, month) => {
            const ofMonth = daysOfMonth({ year, month }).days
            onChoose({ from: ofMonth[0] ?? days.from, to: ofMonth.at(-1) ?? days.to })
            setIsOpen(false)
          }}
        />
      </PopoverContent>
    </Popover>
  )
}

function RangeChip({ isChosen, days, onChoose }: OwnDaysProps) {
  const [isOpen, setIsOpen] = useState(false)
  const [picked, setPicked] = useState<PickedRange>()

  function confirm({ from, to = from }: PickedRange) {
    onChoose({ from: formatYmd(from), to: formatYmd(to) })
    setIsOpen(false)
  }

  return (
    <Popover
      open={isOpen}
      onOpenChange={(open) => {
        setPicked(toDateRange(days))
        setIsOpen(open)
      }}
    >
      <PopoverTrigger asChild>
        <Chip chosen={isChosen} data-value="pick-range">
          <CalendarDays aria-hidden />
          {isChosen ? rangeInWords(days) : 'Sana tanlash'}
        </Chip>
      </PopoverTrigger>
      <PopoverContent className="grid gap-3 p-3" onOpenAutoFocus={(event) => event.preventDefault()}>
        <Calendar
          mode="range"
          resetOnSelect
          selected={picked}
          defaultMonth={picked?.from}
          onSelect={(range) => setPicked(range?.from && { from: range.from, to: range.to })}
        />
        <div className="sticky -bottom-3 -mx-3 -mb-3 grid grid-cols-2 gap-2 border-t bg-surface p-3">
          <Button size="small" variant="outline" onClick={() => setIsOpen(false)}>
            Bekor
          </Button>
          <Button size="small" disabled={!picked} onClick={() => picked && confirm(picked)}>
            Tasdiqlash
          </Button>
        </div>
      </PopoverContent>
    </Popover>
  )
}
