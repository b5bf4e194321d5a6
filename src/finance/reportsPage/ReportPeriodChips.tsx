import { useState } from 'react'
import { type DateRange, dayAndMonth, formatYmd, parseYmd } from '#/core/days'
import { Button } from '#/core/ui/Button'
import { Calendar } from '#/core/ui/Calendar'
import { FilterChips } from '#/core/ui/FilterChips'
import { PickingChip } from '#/core/ui/PickingChip'
import { REPORT_PERIOD_PRESETS, type ReportPreset } from './reportPeriod'

type ReportPeriodChipsProps = {
  preset: ReportPreset
  onPreset: (preset: ReportPreset) => void
  ownDays: Partial<DateRange>
  onOwnDays: (days: Partial<DateRange>) => void
}

/** The named periods, and a chip for own days. */
export function ReportPeriodChips({ preset, onPreset, ownDays, onOwnDays }: ReportPeriodChipsProps) {
  const { from, to } = ownDays
  const isOwn = preset === 'custom'

  function pick(days: Partial<DateRange>) {
    onOwnDays(days)
    onPreset('custom')
  }

  return (
    <FilterChips sticky label="Davr" value={preset} onChange={onPreset} options={REPORT_PERIOD_PRESETS}>
      <PickingChip
        label={isOwn && from && to ? `${dayAndMonth(from)} — ${dayAndMonth(to)}` : 'Sana tanlash'}
        isChosen={isOwn}
        align="end"
        className="grid w-85 max-w-[calc(100vw-1.5rem)] gap-3"
      >
        {() => <OwnDays days={ownDays} onPick={pick} />}
      </PickingChip>
    </FilterChips>
  )
}

const ENDS = [
  { value: 'from', label: 'Boshlanish sanasi' },
  { value: 'to', label: 'Tugash sanasi' },
] as const

/** Each of the two days can be picked alone. */
function OwnDays({ days, onPick }: { days: Partial<DateRange>; onPick: (days: Partial<DateRange>) => void }) {
  const [end, setEnd] = useState<(typeof ENDS)[number]['value']>('from')
  const day = days[end]
  const selected = day ? parseYmd(day) : undefined

  function pick(chosen: Date) {
    onPick({ ...days, [end]: formatYmd(chosen) })
    setEnd('to')
  }

  return (
    <>
      <div className="grid grid-cols-2 gap-2">
        {ENDS.map(({ value, label }) => (
          <Button
            key={value}
            size="small"
            variant={value === end ? 'quiet' : 'outline'}
            aria-pressed={value === end}
            onClick={() => setEnd(value)}
          >
            {label}
          </Button>
        ))}
      </div>
      <Calendar key={end} mode="single" required selected={selected} defaultMonth={selected} onSelect={pick} />
    </>
  )
}
