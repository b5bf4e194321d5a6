import { CalendarDays } from 'lucide-react'
import { useState } from 'react'
import { type DayKey, formatDateDmy, formatYmd, parseYmd } from '#/core/days'
import { Calendar } from '#/core/ui/Calendar'
import { CalendarContent, CalendarPopover, CalendarTrigger } from '#/core/ui/CalendarPopover'
import { Chip } from '#/core/ui/Chip'
import { classes } from '#/core/ui/classes'
import { useFieldLinks } from '#/core/ui/form/fieldContext'
import { useToday } from '#/core/useToday'
import { dueQuickPicks } from './dueDates'

type DueDatePickerProps = { value: DayKey; onChange: (day: DayKey) => void }

/** When the client wants to pay: one of the usual days, or any from today on. */
export function DueDatePicker({ value, onChange }: DueDatePickerProps) {
  const { 'aria-required': _, ...links } = useFieldLinks({}) // a button may not carry it
  const today = useToday()
  const [isOpen, setIsOpen] = useState(false)
  const chosen = value ? parseYmd(value) : undefined
  return (
    <div className="grid gap-1.5">
      <div className="flex flex-wrap gap-2">
        {dueQuickPicks(today).map(({ label, day }) => (
          <Chip key={label} chosen={day === value} onClick={() => onChange(day)}>
            {label}
          </Chip>
        ))}
      </div>
      <CalendarPopover open={isOpen} onOpenChange={setIsOpen}>
        <CalendarTrigger asChild>
          <button
            {...links}
            type="button"
            aria-label={value ? `Qaytarish sanasi: ${formatDateDmy(value)}` : undefined}
            className={classes('field flex h-auto min-h-12 items-center gap-2.5 py-2', !value && 'text-ink-3')}
          >
            <CalendarDays aria-hidden className="size-5 shrink-0 text-ink-3" />
            {formatDateDmy(value) || 'Qaytarish sanasini tanlang'}
          </button>
        </CalendarTrigger>
        <CalendarContent align="start">
          <Calendar
            mode="single"
            required
            selected={chosen}
            defaultMonth={chosen}
            disabled={{ before: parseYmd(today) }}
            onSelect={(day: Date) => {
              onChange(formatYmd(day))
              setIsOpen(false)
            }}
          />
        </CalendarContent>
      </CalendarPopover>
    </div>
  )
}
