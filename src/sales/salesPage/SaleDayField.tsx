import { CalendarDays } from 'lucide-react'
import { useId, useState } from 'react'
import { type DayKey, formatDateDmy, formatYmd, parseYmd } from '#/core/days'
import { Calendar } from '#/core/ui/Calendar'
import { classes } from '#/core/ui/classes'
import { Label } from '#/core/ui/form/Label'
import { Popover, PopoverContent, PopoverTrigger } from '#/core/ui/Popover'
import { RequiredMark } from './RequiredMark'

type SaleDayFieldProps = { day: DayKey | ''; onChange: (day: DayKey | '') => void }

export function SaleDayField({ day, onChange }: SaleDayFieldProps) {
  const id = useId()
  const [isOpen, setIsOpen] = useState(false)
  const selected = day ? parseYmd(day) : undefined

  const choose = (chosen?: Date) => {
    onChange(chosen ? formatYmd(chosen) : '')
    setIsOpen(false)
  }

  return (
    <div className="grid content-start gap-2">
      <Label id={`${id}-label`} htmlFor={id}>
        Savdo sanasi <RequiredMark />
      </Label>
      <Popover open={isOpen} onOpenChange={setIsOpen}>
        <PopoverTrigger id={id} aria-labelledby={`${id}-label ${id}`} className="field flex items-center gap-2.5">
          <CalendarDays aria-hidden className="size-5 shrink-0 text-ink-3" />
          <span className={classes(!day && 'text-ink-3')}>{formatDateDmy(day) || 'Sanani tanlang'}</span>
        </PopoverTrigger>
        <PopoverContent align="start" className="p-3" onOpenAutoFocus={(event) => event.preventDefault()}>
          <Calendar mode="single" selected={selected} defaultMonth={selected} disabled={{ after: new Date() }} onSelect={choose} />
        </PopoverContent>
      </Popover>
    </div>
  )
}
