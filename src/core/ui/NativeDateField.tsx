import { CalendarDays } from 'lucide-react'
import type { ChangeEvent } from 'react'
import { formatYmd } from '#/core/days'
import { Input } from '#/core/ui/Input'

type NativeDateFieldProps = {
  value?: Date
  /** Called with noon of the chosen day, which stays on its day in neighbouring time zones too. An emptied field reports nothing. */
  onChange: (day: Date) => void
  max?: Date
  id?: string
  className?: string
}

export function NativeDateField({ value, onChange, max, id, className }: NativeDateFieldProps) {
  const report = ({ currentTarget: field }: ChangeEvent<HTMLInputElement>) => {
    if (field.value && field.validity.valid) onChange(new Date(`${field.value}T12:00`))
  }
  return (
    <Input
      type="date"
      id={id}
      enterKeyHint="next"
      start={<CalendarDays aria-hidden />}
      value={value ? formatYmd(value) : ''}
      max={max && formatYmd(max)}
      onChange={report}
      className={className}
    />
  )
}
