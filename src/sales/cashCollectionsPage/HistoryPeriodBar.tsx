import { CalendarDays } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { formatDateDmy, formatYmd, parseYmd, toDateRange } from '#/core/days'
import { Calendar } from '#/core/ui/Calendar'
import { Chip } from '#/core/ui/Chip'
import type { PickedRange } from '#/core/ui/DateRangePicker'
import { FilterChips } from '#/core/ui/FilterChips'
import { MonthGridPicker } from '#/core/ui/MonthGridPicker'
import { Popover, PopoverContent, PopoverTrigger } from '#/core/ui/Popover'
import { currentMonth, monthRange } from '#/core/ui/yearMonth'
import { describeRange, HISTORY_PRESETS, type HistoryPeriod, historyPeriodPreset, monthName } from './historyPeriod'

type HistoryPeriodBarProps = { period: HistoryPeriod; onChange: (period: HistoryPeriod) => void }

export function HistoryPeriodBar({ period, onChange }: HistoryPeriodBarProps) {
  const { preset, startDate, endDate } = period
  const start = parseYmd(startDate)
  return (
    <FilterChips
      label="Davr"
      value={HISTORY_PRESETS.find(({ value }) => value === preset)?.value}
      onChange={(chosen) => onChange(historyPeriodPreset(chosen))}
      options={HISTORY_PRESETS}
    >
      <PickingChip label={preset === 'pick-month' ? monthName(startDate) : 'Oy tanlash'} isChosen={preset === 'pick-month'}>
        {(close) => (
          <MonthGridPicker
            chosen={preset === 'pick-month' ? currentMonth(start) : undefined}
            onChoose={(year, month) => {
              const { from, to } = monthRange({ year, month })
              onChange({ preset: 'pick-month', startDate: from, endDate: to })
              close()
            }}
          />
        )}
      </PickingChip>
      <PickingChip label={preset === 'pick-day' ? formatDateDmy(startDate) : 'Sana tanlash'} isChosen={preset === 'pick-day'}>
        {(close) => (
          <Calendar
            mode="single"
            selected={preset === 'pick-day' ? start : undefined}
            defaultMonth={start}
            onSelect={(chosen) => {
              if (!chosen) return
              const day = formatYmd(chosen)
              onChange({ preset: 'pick-day', startDate: day, endDate: day })
              close()
            }}
          />
        )}
      </PickingChip>
      <PickingChip label={preset === 'pick-range' ? describeRange(startDate, endDate) : 'Davr'} isChosen={preset === 'pick-range'}>
        {(close) => (
          <RangeCalendar
            current={toDateRange({ from: startDate, to: endDate })}
            onChoose={(from, to) => {
              onChange({ preset: 'pick-range', startDate: formatYmd(from), endDate: formatYmd(to) })
              close()
            }}
          />
        )}
      </PickingChip>
    </FilterChips>
  )
}

type PickingChipProps = { label: string; isChosen: boolean; children: (close: () => void) => ReactNode }

function PickingChip({ label, isChosen, children }: PickingChipProps) {
  const [isOpen, setIsOpen] = useState(false)
  return (
    <Popover open={isOpen} onOpenChange={setIsOpen}>
      <PopoverTrigger asChild>
        <Chip chosen={isChosen}>
          <CalendarDays aria-hidden />
          {label}
        </Chip>
      </PopoverTrigger>
      <PopoverContent className="p-3" onOpenAutoFocus={(event) => event.preventDefault()}>
        {children(() => setIsOpen(false))}
      </PopoverContent>
    </Popover>
  )
}

/** The first tap begins a new period, the second one ends it. */
function RangeCalendar({ current, onChoose }: { current: PickedRange; onChoose: (from: Date, to: Date) => void }) {
  const [range, setRange] = useState(current)
  return (
    <>
      <p className="mb-1 text-center text-ink-3 text-sm">Boshlanish va tugash sanasini bosing</p>
      <Calendar
        mode="range"
        required
        resetOnSelect
        selected={{ from: range.from, to: range.to }}
        defaultMonth={current.from}
        onSelect={({ from, to }) => {
          if (from && to) onChoose(from, to)
          else if (from) setRange({ from })
        }}
      />
    </>
  )
}
