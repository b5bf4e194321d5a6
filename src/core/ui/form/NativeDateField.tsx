import { CalendarDays, X } from 'lucide-react'
import type { ChangeEvent } from 'react'
import { formatDateDmy, formatYmd } from '#/core/days'
import { classes } from '#/core/ui/classes'
import { Input } from './Input'
import { UNSEEN_FIELD } from './unseenField'

type NativeDateFieldProps = {
  value?: Date
  /** Called with noon of the chosen day, which stays on its day in neighbouring time zones too. An emptied field reports nothing. */
  onChange: (day: Date) => void
  /** For a day that need not be chosen: a cross beside the day takes it back. */
  onClear?: () => void
  max?: Date
  id?: string
  className?: string
}

export function NativeDateField({ value, onChange, onClear, max, id, className }: NativeDateFieldProps) {
  const report = ({ currentTarget: field }: ChangeEvent<HTMLInputElement>) => {
    if (field.value && field.validity.valid) onChange(new Date(`${field.value}T12:00`))
  }
  const canClear = onClear !== undefined && value !== undefined
  return (
    <Input
      type="date"
      id={id}
      enterKeyHint="next"
      start={
        <span aria-hidden className="flex items-center gap-2.5">
          {!canClear && <CalendarDays />}
          {value ? <span className="text-ink">{formatDateDmy(value)}</span> : 'Sana tanlash'}
        </span>
      }
      end={
        canClear && (
          <button
            type="button"
            aria-label="Sanani tozalash"
            onClick={onClear}
            className="relative z-10 -mr-3.5 grid size-11 place-items-center"
          >
            <X aria-hidden className="size-5" />
          </button>
        )
      }
      value={value ? formatYmd(value) : ''}
      max={max && formatYmd(max)}
      onChange={report}
      className={classes('[&>:last-child]:ml-auto', UNSEEN_FIELD, className)}
    />
  )
}
