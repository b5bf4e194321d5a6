import { CalendarDays } from 'lucide-react'
import { useState } from 'react'
import { type DayKey, formatDateDmy, formatYmd, parseYmd } from '#/core/days'
import { Calendar } from '#/core/ui/Calendar'
import { classes } from '#/core/ui/classes'
import { Field } from '#/core/ui/form/Field'
import { useFieldLinks } from '#/core/ui/form/fieldContext'
import { Popover, PopoverContent, PopoverTrigger } from '#/core/ui/Popover'

type SaleDayFieldProps = { day: DayKey | ''; onChange: (day: DayKey | '') => void; isRefused: boolean }

export function SaleDayField({ isRefused, ...day }: SaleDayFieldProps) {
  return (
    <Field label="Savdo sanasi" required error={isRefused && 'Sana tanlanmagan.'}>
      <DayButton {...day} />
    </Field>
  )
}

function DayButton({ day, onChange }: Pick<SaleDayFieldProps, 'day' | 'onChange'>) {
  const links = useFieldLinks({})
  const [isOpen, setIsOpen] = useState(false)
  const selected = day ? parseYmd(day) : undefined

  const choose = (chosen?: Date) => {
    onChange(chosen ? formatYmd(chosen) : '')
    setIsOpen(false)
  }

  return (
    <Popover open={isOpen} onOpenChange={setIsOpen}>
      <PopoverTrigger {...links} role="combobox" aria-expanded={isOpen} className="field flex items-center gap-2.5">
        <CalendarDays aria-hidden className="size-5 shrink-0 text-ink-3" />
        <span className={classes(!day && 'text-ink-3')}>{formatDateDmy(day) || 'Sanani tanlang'}</span>
      </PopoverTrigger>
      <PopoverContent align="start" className="p-3" onOpenAutoFocus={(event) => event.preventDefault()}>
        <Calendar mode="single" selected={selected} defaultMonth={selected} disabled={{ after: new Date() }} onSelect={choose} />
      </PopoverContent>
    </Popover>
  )
}
