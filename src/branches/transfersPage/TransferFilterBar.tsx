import { ChevronDown, SlidersHorizontal, X } from 'lucide-react'
import { useState } from 'react'
import { hapticTap } from '#/core/haptics'
import { Badge } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { classes } from '#/core/ui/classes'
import { type Filter, FilterBar } from '#/core/ui/FilterBar'
import { PeriodFields, periodLabel } from './PeriodFields'
import { ALL, noTransferFilter, type PeriodChoice, type TransferFilter } from './transferLists'
import { TRANSFER_STATUSES } from './transferModel'

const CUSTOM_LABEL = 'Sana'

type TransferFilterBarProps = {
  period: PeriodChoice
  onPeriod: (period: PeriodChoice) => void
  filter: TransferFilter
  onFilter: (filter: TransferFilter) => void
  /** Those that the director chooses from. */
  branches?: readonly { id: string; nom: string }[]
}

const STATUS_OPTIONS = [
  { value: ALL, label: 'Barcha holatlar' },
  ...Object.entries(TRANSFER_STATUSES).map(([value, { label }]) => ({ value, label })),
]

/** What narrows the list; it stands at its foot, folded. */
export function TransferFilterBar({ period, onPeriod, filter, onFilter, branches }: TransferFilterBarProps) {
  const [isOpen, setIsOpen] = useState(false)
  const inUse = Object.values(filter).filter((value) => value !== ALL).length + (period.period === 'month' ? 0 : 1)
  const tap = (act: () => void) => () => {
    hapticTap()
    act()
  }
  const choice = (label: string, name: keyof TransferFilter, options: Filter['options']): Filter => ({
    label,
    value: filter[name],
    onChange: (value) => {
      hapticTap()
      onFilter({ ...filter, [name]: value })
    },
    options,
  })
  const branchOptions = (all: string, prefix: string) => [
    { value: ALL, label: all },
    ...(branches ?? []).map(({ id, nom }) => ({ value: id, label: `${prefix}: ${nom}` })),
  ]

  const choices = [
    ...(branches
      ? [
          choice('Qaysi filialdan', 'from', branchOptions('Barcha filiallardan', 'Dan')),
          choice('Qaysi filialga', 'to', branchOptions('Barcha filiallarga', 'Ga')),
        ]
      : []),
    choice('Holat', 'status', STATUS_OPTIONS),
  ]

  function clear() {
    onFilter(noTransferFilter)
    if (period.period === 'custom') onPeriod({ period: 'month', start: '', end: '' })
  }

  return (
    <div className="border-t px-4 py-1">
      <div className="flex flex-wrap items-center gap-2">
        <Button variant="link" size="small" aria-expanded={isOpen} onClick={tap(() => setIsOpen(!isOpen))} className="-ml-2 px-2">
          <SlidersHorizontal aria-hidden />
          Filtr
          {inUse > 0 && <Badge tone="primary">{inUse}</Badge>}
          <ChevronDown aria-hidden className={classes('transition-transform', isOpen && 'rotate-180')} />
        </Button>
        <Badge>Davr: {periodLabel(period, CUSTOM_LABEL)}</Badge>
        {inUse > 0 && (
          <Button variant="link" size="small" onClick={tap(clear)} className="-mr-2 ml-auto px-2">
            <X aria-hidden /> Tozalash
          </Button>
        )}
      </div>
      {isOpen && (
        <div className="grid gap-3 pt-2 pb-2">
          <PeriodFields value={period} onChange={onPeriod} customLabel={CUSTOM_LABEL} />
          {choices.map((choice) => (
            <FilterBar key={choice.label} filters={[choice]} />
          ))}
        </div>
      )}
    </div>
  )
}
