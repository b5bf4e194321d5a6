import { useDeferredValue, useMemo, useState } from 'react'
import type { DayKey } from '#/core/days'
import type { NamesById } from '#/core/query/referenceData'
import { EmptyState } from '#/core/ui/EmptyState'
import { FilterChips } from '#/core/ui/FilterChips'
import { SearchField } from '#/core/ui/SearchField'
import type { SalaryBoardRow } from '../salaryBoard'
import { type BoardFilter, countRows, listBoardRows } from './boardList'
import { SalaryBoardCard } from './SalaryBoardCard'

const CHIPS = [
  { value: 'all', label: 'Barchasi', tone: 'primary' },
  { value: 'unpaid', label: "To'lanmagan", tone: 'destructive' },
  { value: 'partial', label: 'Qisman', tone: 'warning' },
  { value: 'full', label: "To'langan", tone: 'success' },
] as const

type SalaryCardsProps = {
  rows: readonly SalaryBoardRow[]
  names: NamesById
  today: DayKey
  filter: BoardFilter
  onFilterChange: (filter: BoardFilter) => void
  onOpen: (userId: string) => void
}

export function SalaryCards({ rows, names, today, filter, onFilterChange, onOpen }: SalaryCardsProps) {
  const [search, setSearch] = useState('')
  return (
    <section className="grid min-w-0 grid-cols-1 gap-3">
      <FilterChips
        label="Holat"
        value={filter}
        onChange={onFilterChange}
        options={CHIPS.map((chip) => ({ ...chip, count: countRows(rows, chip.value) }))}
      />
      <SearchField value={search} onChange={setSearch} placeholder="Xodim yoki filial bo'yicha qidirish" />
      <FoundCards
        rows={rows}
        names={names}
        today={today}
        filter={useDeferredValue(filter)}
        search={useDeferredValue(search)}
        onOpen={onOpen}
      />
    </section>
  )
}

/** Drawn after the letter that was typed, or the choice that was made. */
function FoundCards({ rows, names, today, filter, search, onOpen }: Omit<SalaryCardsProps, 'onFilterChange'> & { search: string }) {
  const found = useMemo(() => listBoardRows(rows, filter, search), [rows, filter, search])
  if (found.length === 0) return <EmptyState title={filter === 'all' ? 'Xodim topilmadi' : "Bu ro'yxat bo'sh ✓"} />
  return (
    <div className="grid grid-cols-1 gap-3 md:grid-cols-2 xl:grid-cols-3">
      {found.map((row) => (
        <SalaryBoardCard key={row.emp.user_id} row={row} name={names.get(row.emp.user_id)} today={today} onOpen={onOpen} />
      ))}
    </div>
  )
}
