import { CalendarDays } from 'lucide-react'
import { useState } from 'react'
import { type DayKey, formatDateDmy, formatYmd, parseYmd } from '#/core/days'
import { Calendar } from '#/core/ui/Calendar'
import { CalendarContent, CalendarPopover, CalendarTrigger } from '#/core/ui/CalendarPopover'
import { classes } from '#/core/ui/classes'
import { useFieldLinks } from '#/core/ui/form/fieldContext'
import { useToday } from '#/core/useToday'
import { describeDays } from '../employeeRequests'

/** `to` is absent until the last day has been chosen. */
export type ChosenDays = { from: DayKey; to?: DayKey }

type DayRangeFieldProps = { value: ChosenDays | undefined; onChange: (days: ChosenDays | undefined) => void }

/** The days that somebody asks for: none before today. */
export function DayRangeField({ value, onChange }: DayRangeFieldProps) {
  const links = useFieldLinks({})
  const today = useToday()
  const [isOpen, setIsOpen] = useState(false)
  return (
    <CalendarPopover open={isOpen} onOpenChange={setIsOpen}>
      <CalendarTrigger {...links} className="field flex h-auto min-h-12 items-center gap-2.5 py-2 text-left">
        <CalendarDays aria-hidden className="size-5 shrink-0 text-ink-3" />
        <span className={classes(!value && 'text-ink-3')}>{describe(value)}</span>
      </CalendarTrigger>
      <CalendarContent align="start">
        <Calendar
          mode="range"
          resetOnSelect
          selected={value && { from: parseYmd(value.from), to: value.to ? parseYmd(value.to) : undefined }}
          defaultMonth={value && parseYmd(value.from)}
          disabled={{ before: parseYmd(today) }}
          onSelect={(range) => {
            onChange(range?.from && { from: formatYmd(range.from), to: range.to && formatYmd(range.to) })
            if (range?.to) setIsOpen(false)
          }}
        />
      </CalendarContent>
    </CalendarPopover>
  )
}

function describe(days: ChosenDays | undefined): string {
  if (!days) return 'Sanani tanlang'
  return days.to ? describeDays(days.from, days.to) : `${formatDateDmy(days.from)} – ...`
}
