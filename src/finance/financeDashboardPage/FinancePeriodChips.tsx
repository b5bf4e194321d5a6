import { useState } from 'react'
import { type DateRange, formatYmd, parseYmd, rangeInWords, toDateRange } from '#/core/days'
import { Button } from '#/core/ui/Button'
import { Calendar } from '#/core/ui/Calendar'
import type { PickedRange } from '#/core/ui/DateRangePicker'
import { FilterChips } from '#/core/ui/FilterChips'
import { MonthGridPicker } from '#/core/ui/MonthGridPicker'
import { PickingChip } from '#/core/ui/PickingChip'
import { currentMonth, monthRange } from '#/core/ui/yearMonth'
import { FINANCE_PRESETS } from '../financePresets'
import { type FinancePeriod, monthOfDay } from './financeFilter'

type FinancePeriodChipsProps = { period: FinancePeriod; days: DateRange; onChange: (period: FinancePeriod) => void }

/** The named periods, a month of any year, and own days. */
export function FinancePeriodChips({ period: { preset }, days, onChange }: FinancePeriodChipsProps) {
  const isMonth = preset === 'pick-month'
  const isRange = preset === 'pick-range'
  return (
    <FilterChips<string>
      sticky
      label="Davr"
      value={preset}
      onChange={(chosen) => {
        const named = FINANCE_PRESETS.find(({ value }) => value === chosen)?.value
        if (named) onChange({ preset: named })
      }}
      options={FINANCE_PRESETS}
    >
      <PickingChip label={isMonth ? monthOfDay(days.from) : 'Oy tanlash'} isChosen={isMonth} className="w-80 max-w-[calc(100vw-1.5rem)]">
        {(close) => (
          <MonthGridPicker
            chosen={isMonth ? currentMonth(parseYmd(days.from)) : undefined}
            onChoose={(year, month) => {
              onChange({ preset: 'pick-month', ...monthRange({ year, month }) })
              close()
            }}
          />
        )}
      </PickingChip>
      <PickingChip label={isRange ? rangeInWords(days) : 'Sana tanlash'} isChosen={isRange} className="grid gap-3">
        {(close) => (
          <OwnDays
            days={days}
            onCancel={close}
            onConfirm={(range) => {
              onChange({ preset: 'pick-range', ...range })
              close()
            }}
          />
        )}
      </PickingChip>
    </FilterChips>
  )
}

type OwnDaysProps = { days: DateRange; onCancel: () => void; onConfirm: (days: DateRange) => void }

function OwnDays({ days, onCancel, onConfirm }: OwnDaysProps) {
  const [picked, setPicked] = useState<PickedRange | undefined>(toDateRange(days))
  const confirm = ({ from, to = from }: PickedRange) => onConfirm({ from: formatYmd(from), to: formatYmd(to) })
  return (
    <>
      <Calendar
        mode="range"
        resetOnSelect
        selected={picked && { from: picked.from, to: picked.to }}
        defaultMonth={picked?.from}
        onSelect={(range) => setPicked(range?.from && { from: range.from, to: range.to })}
      />
      <div className="sticky -bottom-3 -mx-3 -mb-3 grid grid-cols-2 gap-2 border-t bg-surface p-3">
        <Button size="small" variant="outline" onClick={onCancel}>
          Bekor
        </Button>
        <Button size="small" disabled={!picked} onClick={() => picked && confirm(picked)}>
          Tasdiqlash
        </Button>
      </div>
    </>
  )
}
