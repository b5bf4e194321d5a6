import { CalendarDays } from 'lucide-react'
import { useState } from 'react'
import { DATE_PRESET_LABELS, type DatePreset, formatDateDmy, getDateRangePreset, toDateRange } from '#/core/days'
import { Button } from './Button'
import { Calendar } from './Calendar'
import { CalendarContent, CalendarPopover, CalendarTrigger } from './CalendarPopover'
import { Chip } from './Chip'

const PRESETS = Object.keys(DATE_PRESET_LABELS) as DatePreset[]

/** `to` is absent while the period is being chosen. */
export type PickedRange = { from: Date; to?: Date }

type DateRangePickerProps = {
  dateRange?: PickedRange
  onConfirm: (range: { from: Date; to: Date }) => void
  className?: string
}

export function DateRangePicker({ dateRange, onConfirm, className }: DateRangePickerProps) {
  const [isOpen, setIsOpen] = useState(false)
  const [working, setWorking] = useState(dateRange)

  const confirm = (range: PickedRange) => {
    onConfirm({ from: range.from, to: range.to ?? range.from })
    setIsOpen(false)
  }

  return (
    <CalendarPopover
      open={isOpen}
      onOpenChange={(open) => {
        setWorking(dateRange)
        setIsOpen(open)
      }}
    >
      <CalendarTrigger asChild>
        <Chip chosen={dateRange !== undefined} className={className}>
          <CalendarDays aria-hidden />
          {dateRange ? describe(dateRange) : 'Sana tanlash'}
        </Chip>
      </CalendarTrigger>
      <CalendarContent align="start" className="grid w-85 max-w-[calc(100vw-1.5rem)] gap-3 p-3">
        <div className="grid grid-cols-3 gap-2">
          {PRESETS.map((preset) => (
            <Button
              key={preset}
              size="small"
              variant="quiet"
              className="px-1"
              onClick={() => confirm(toDateRange(getDateRangePreset(preset)))}
            >
              {DATE_PRESET_LABELS[preset]}
            </Button>
          ))}
        </div>
        <p className="min-h-5.5 text-center font-semibold">{working && describe(working, ' → ...')}</p>
        <Calendar
          mode="range"
          resetOnSelect
          selected={working}
          defaultMonth={working?.from}
          onSelect={(range) => setWorking(range?.from && { from: range.from, to: range.to })}
        />
        <div className="sticky -bottom-3 -mx-3 -mb-3 grid grid-cols-2 gap-2 border-t bg-surface p-3">
          <Button size="small" variant="outline" onClick={() => setWorking(undefined)}>
            Tozalash
          </Button>
          <Button size="small" disabled={!working} onClick={() => working && confirm(working)}>
            Tanlash
          </Button>
        </div>
      </CalendarContent>
    </CalendarPopover>
  )
}

function describe({ from, to }: PickedRange, oneDayEnding = ''): string {
  const [start, end] = [formatDateDmy(from), formatDateDmy(to)]
  return end && end !== start ? `${start} → ${end}` : start + oneDayEnding
}
