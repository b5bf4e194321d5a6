import { ChevronLeft, ChevronRight } from 'lucide-react'
import type { DayKey } from '#/core/days'
import { Button } from '#/core/ui/Button'
import { SHORT_MONTH_NAMES } from '#/core/ui/calendarNames'
import { Popover, PopoverContent, PopoverTrigger } from '#/core/ui/Popover'
import { monthInWords } from './analyticsFigures'

type MonthPickerProps = {
  label: string
  /** Its first day. */
  month: DayKey
  onChange: (month: DayKey) => void
}

export function MonthPicker({ label, month, onChange }: MonthPickerProps) {
  const [year, number] = month.split('-').map(Number) as [number, number]
  const choose = (chosenYear: number, chosen: number) => onChange(`${chosenYear}-${String(chosen).padStart(2, '0')}-01`)
  return (
    <Popover>
      <PopoverTrigger className="field h-auto min-h-12 py-1.5">
        <span className="block text-ink-3 text-xs">{label}</span>
        <span className="block text-sm">{monthInWords(month)}</span>
      </PopoverTrigger>
      <PopoverContent aria-label={label} className="w-64 p-3">
        <div className="mb-2 flex items-center justify-between">
          <Button variant="link" size="icon" aria-label="Oldingi yil" onClick={() => choose(year - 1, number)}>
            <ChevronLeft aria-hidden />
          </Button>
          <span aria-live="polite" className="font-semibold">
            {year}
          </span>
          <Button variant="link" size="icon" aria-label="Keyingi yil" onClick={() => choose(year + 1, number)}>
            <ChevronRight aria-hidden />
          </Button>
        </div>
        <div className="grid grid-cols-3 gap-1.5">
          {SHORT_MONTH_NAMES.map((name, index) => {
            const isChosen = index + 1 === number
            return (
              <Button
                key={name}
                size="small"
                variant={isChosen ? 'primary' : 'quiet'}
                aria-pressed={isChosen}
                onClick={() => choose(year, index + 1)}
              >
                {name}
              </Button>
            )
          })}
        </div>
      </PopoverContent>
    </Popover>
  )
}
