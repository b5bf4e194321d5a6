import { replaceEqualDeep } from '@tanstack/react-query'
import { ChevronDown } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { parseYmd } from '#/core/days'
import { Badge } from '#/core/ui/Badge'
import { Card } from '#/core/ui/Card'
import { Chip } from '#/core/ui/Chip'
import { MONTH_NAMES } from '#/core/ui/calendarNames'
import { seriesColor } from '#/core/ui/chartRules'
import { FilterChips } from '#/core/ui/FilterChips'
import { Popover, PopoverContent, PopoverTrigger } from '#/core/ui/Popover'
import { Segmented } from '#/core/ui/Segmented'
import { currentMonth } from '#/core/ui/yearMonth'
import { useToday } from '#/core/useToday'
import { type ComparedPeriods, type ComparePeriod, comparePeriodLabel, comparePresets } from './comparePeriods'

type ComparePanelProps = { periods: ComparedPeriods; onChange: (periods: ComparedPeriods) => void }

const isSame = (one: ComparedPeriods, other: ComparedPeriods) => replaceEqualDeep(one, other) === one

export function ComparePanel({ periods, onChange }: ComparePanelProps) {
  const presets = comparePresets(currentMonth(parseYmd(useToday())))
  return (
    <Card className="grid gap-3">
      <div className="flex items-center justify-between gap-3">
        <h2>Solishtirish paneli</h2>
        <Badge>Custom period</Badge>
      </div>
      <div className="grid items-end gap-2 sm:grid-cols-[1fr_auto_1fr]">
        <ComparePeriodPicker label="Period A" color={seriesColor(0)} value={periods.a} onChange={(a) => onChange({ ...periods, a })} />
        <span className="py-3 text-ink-3 text-sm max-sm:hidden">vs</span>
        <ComparePeriodPicker label="Period B" color={seriesColor(1)} value={periods.b} onChange={(b) => onChange({ ...periods, b })} />
      </div>
      <FilterChips
        label="Tayyor davrlar"
        value={presets.find(({ a, b }) => isSame({ a, b }, periods))?.label}
        onChange={(label) => {
          const preset = presets.find((one) => one.label === label)
          if (preset) onChange({ a: preset.a, b: preset.b })
        }}
        options={presets.map(({ label }) => ({ value: label, label }))}
      />
    </Card>
  )
}

const KINDS = [
  { value: 'month', label: 'Oy' },
  { value: 'quarter', label: 'Chorak' },
  { value: 'year', label: 'Yil' },
] as const

type ComparePeriodPickerProps = { label: string; color: string; value: ComparePeriod; onChange: (period: ComparePeriod) => void }

function ComparePeriodPicker({ label, color, value, onChange }: ComparePeriodPickerProps) {
  const [isOpen, setIsOpen] = useState(false)
  const { year: thisYear, month: thisMonth } = currentMonth(parseYmd(useToday()))
  const { year } = value

  function changeKind(kind: ComparePeriod['kind']) {
    if (kind === 'month') onChange({ kind, year, month: value.kind === 'month' ? value.month : thisMonth })
    else if (kind === 'quarter') onChange({ kind, year, quarter: value.kind === 'quarter' ? value.quarter : 1 })
    else onChange({ kind, year })
  }
  function chooseAndClose(period: ComparePeriod) {
    onChange(period)
    setIsOpen(false)
  }

  return (
    <Popover open={isOpen} onOpenChange={setIsOpen}>
      <PopoverTrigger
        aria-label={`${label}: ${comparePeriodLabel(value)}`}
        className="field flex h-auto min-h-12 items-center gap-2.5 py-1.5 text-left"
      >
        <span aria-hidden className="size-2.5 shrink-0 rounded-full" style={{ background: color }} />
        <span className="min-w-0 flex-1">
          <span className="block text-ink-3 text-xs">{label}</span>
          <span className="block font-semibold">{comparePeriodLabel(value)}</span>
        </span>
        <ChevronDown aria-hidden className="size-5 shrink-0 text-ink-3" />
      </PopoverTrigger>
      <PopoverContent aria-label={label} align="start" className="grid w-80 gap-3">
        <Segmented label="Davr turi" value={value.kind} onChange={changeKind} options={KINDS} />
        <Choices title="Yil">
          {Array.from({ length: 6 }, (_, index) => thisYear - index).map((one) => (
            <Chip key={one} chosen={one === year} onClick={() => onChange({ ...value, year: one })}>
              {one}
            </Chip>
          ))}
        </Choices>
        {value.kind === 'month' && (
          <Choices title="Oy">
            {MONTH_NAMES.map((name, month) => (
              <Chip
                key={name}
                aria-label={name}
                chosen={month === value.month}
                onClick={() => chooseAndClose({ kind: 'month', year, month })}
              >
                {name.slice(0, 3)}
              </Chip>
            ))}
          </Choices>
        )}
        {value.kind === 'quarter' && (
          <Choices title="Chorak">
            {[1, 2, 3, 4].map((quarter) => (
              <Chip
                key={quarter}
                chosen={quarter === value.quarter}
                onClick={() => chooseAndClose({ kind: 'quarter', year, quarter })}
              >{`Q${quarter}`}</Chip>
            ))}
          </Choices>
        )}
        {value.kind === 'year' && <p className="text-ink-2 text-sm">Butun {year}-yil tanlandi</p>}
      </PopoverContent>
    </Popover>
  )
}

function Choices({ title, children }: { title: string; children: ReactNode }) {
  return (
    <fieldset className="min-w-0">
      <legend className="text-ink-3 text-xs">{title}</legend>
      <div className="flex flex-wrap gap-x-1.5">{children}</div>
    </fieldset>
  )
}
