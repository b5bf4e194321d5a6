import { formatDateDmy, formatYmd, parseYmd, rangeInWords } from '#/core/days'
import { Calendar } from '#/core/ui/Calendar'
import { FilterChips } from '#/core/ui/FilterChips'
import { MonthGridPicker } from '#/core/ui/MonthGridPicker'
import { PickingChip } from '#/core/ui/PickingChip'
import { RangeCalendar } from '#/core/ui/RangeCalendar'
import { currentMonth, monthRange } from '#/core/ui/yearMonth'
import { HISTORY_PRESETS, type HistoryPeriod, historyPeriodPreset, monthName } from './historyPeriod'

type HistoryPeriodBarProps = { period: HistoryPeriod; onChange: (period: HistoryPeriod) => void }

export function HistoryPeriodBar({ period, onChange }: HistoryPeriodBarProps) {
  const { preset, startDate, endDate } = period
  const start = parseYmd(startDate)
  return (
    <FilterChips
      label="Davr"
      value={HISTORY_PRESETS.find(({ value }) => value === preset)?.value}
      onChange={(chosen) => onChange(historyPeriodPreset(chosen))}
      options={HISTORY_PRESETS}
    >
      <PickingChip label={preset === 'pick-month' ? monthName(startDate) : 'Oy tanlash'} isChosen={preset === 'pick-month'}>
        {(close) => (
          <MonthGridPicker
            chosen={preset === 'pick-month' ? currentMonth(start) : undefined}
            onChoose={(year, month) => {
              const { from, to } = monthRange({ year, month })
              onChange({ preset: 'pick-month', startDate: from, endDate: to })
              close()
            }}
          />
        )}
      </PickingChip>
      <PickingChip label={preset === 'pick-day' ? formatDateDmy(startDate) : 'Sana tanlash'} isChosen={preset === 'pick-day'}>
        {(close) => (
          <Calendar
            mode="single"
            selected={preset === 'pick-day' ? start : undefined}
            defaultMonth={start}
            onSelect={(chosen) => {
              if (!chosen) return
              const day = formatYmd(chosen)
              onChange({ preset: 'pick-day', startDate: day, endDate: day })
              close()
            }}
          />
        )}
      </PickingChip>
      <PickingChip
        label={preset === 'pick-range' ? rangeInWords({ from: startDate, to: endDate }) : 'Davr'}
        isChosen={preset === 'pick-range'}
      >
        {(close) => (
          <>
            <p className="mb-1 text-center text-ink-3 text-sm">Boshlanish va tugash sanasini bosing</p>
            <RangeCalendar
              current={{ from: startDate, to: endDate }}
              onChoose={({ from, to }) => {
                onChange({ preset: 'pick-range', startDate: from, endDate: to })
                close()
              }}
            />
          </>
        )}
      </PickingChip>
    </FilterChips>
  )
}
