import { ChevronLeft, ChevronRight } from 'lucide-react'
import { useState } from 'react'
import { parseYmd } from '#/core/days'
import { useToday } from '#/core/useToday'
import { Button } from './Button'
import { classes } from './classes'
import { currentMonth, isLater, type YearMonth } from './yearMonth'

const NAMES = ['Yan', 'Fev', 'Mar', 'Apr', 'May', 'Iyun', 'Iyul', 'Avg', 'Sen', 'Okt', 'Noy', 'Dek']

type MonthGridPickerProps = {
  chosen?: YearMonth
  /** `month` counts from 0. */
  onChoose: (year: number, month: number) => void
}

/** The twelve months of a year, up to the current one. It stands in a popover or a sheet. */
export function MonthGridPicker({ chosen, onChoose }: MonthGridPickerProps) {
  const now = currentMonth(parseYmd(useToday()))
  const [year, setYear] = useState(chosen?.year ?? now.year)
  return (
    <div className="grid gap-2">
      <div className="flex items-center justify-between">
        <Button variant="link" size="icon" aria-label="Oldingi yil" onClick={() => setYear(year - 1)}>
          <ChevronLeft aria-hidden />
        </Button>
        <span aria-live="polite" className="font-semibold text-lg">
          {year}
        </span>
        <Button variant="link" size="icon" aria-label="Keyingi yil" disabled={year >= now.year} onClick={() => setYear(year + 1)}>
          <ChevronRight aria-hidden />
        </Button>
      </div>
      <div className="grid grid-cols-4 gap-1.5">
        {NAMES.map((name, month) => {
          const isChosen = chosen?.year === year && chosen.month === month
          const isNow = now.year === year && now.month === month
          return (
            <Button
              key={name}
              size="small"
              variant={isChosen ? 'primary' : 'quiet'}
              aria-pressed={isChosen}
              aria-current={isNow ? 'date' : undefined}
              disabled={isLater({ year, month }, now)}
              className={classes('px-1', isNow && !isChosen && 'inset-ring-2 inset-ring-primary')}
              onClick={() => onChoose(year, month)}
            >
              {name}
            </Button>
          )
        })}
      </div>
      <p className="text-center text-ink-3 text-xs">Oyni bosing — butun oy davri tanlanadi</p>
    </div>
  )
}
