import { CalendarDays } from 'lucide-react'
import { useState } from 'react'
import { type DayKey, formatDateDmy, formatYmd, parseYmd } from '#/core/days'
import { Calendar } from '#/core/ui/Calendar'
import { CalendarContent, CalendarPopover, CalendarTrigger } from '#/core/ui/CalendarPopover'
import { classes } from '#/core/ui/classes'
import { useFieldLinks } from './fieldContext'

type DayPickerProps = {
  value: DayKey | ''
  /** Gets the empty text when the chosen day is pressed again. */
  onChange: (day: DayKey | '') => void
  /** Days before the first and after the last cannot be chosen. */
  first?: Date
  last?: Date
  placeholder?: string
  'aria-label'?: string
}

/** A button with the day that opens a month to choose another one from. */
export function DayPicker({ value, onChange, first, last, placeholder = 'Sanani tanlang', ...props }: DayPickerProps) {
  const links = useFieldLinks({})
  const [isOpen, setIsOpen] = useState(false)
  const selected = value ? parseYmd(value) : undefined
  const disabled = [first ? { before: first } : [], last ? { after: last } : []].flat()

  const choose = (chosen?: Date) => {
    onChange(chosen ? formatYmd(chosen) : '')
    setIsOpen(false)
  }

  return (
    <CalendarPopover open={isOpen} onOpenChange={setIsOpen}>
      <CalendarTrigger {...props} {...links} role="combobox" aria-expanded={isOpen} className="field flex items-center">
        <span aria-hidden className="field-sign">
          <CalendarDays />
        </span>
        <span className={classes(!value && 'text-ink-3')}>{formatDateDmy(value) || placeholder}</span>
      </CalendarTrigger>
      <CalendarContent align="start">
        <Calendar mode="single" selected={selected} defaultMonth={selected} disabled={disabled} onSelect={choose} />
      </CalendarContent>
    </CalendarPopover>
  )
}
