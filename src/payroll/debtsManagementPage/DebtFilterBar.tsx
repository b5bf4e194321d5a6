import { startTransition, useState } from 'react'
import { type BranchLite, branchChoices, currentProfiles, type ProfileLite, useStaffChoices } from '#/core/query/referenceData'
import { FilterBar } from '#/core/ui/FilterBar'
import { FilterChips } from '#/core/ui/FilterChips'
import type { DebtPeriod } from '../loans/debtHistory'
import type { DebtFilters } from './employeeDebts'

export const PERIODS = [
  { value: 'all', label: 'Barcha vaqt', exported: 'Barcha vaqt' },
  { value: 'day', label: 'Kunlik', exported: 'Bugun' },
  { value: 'week', label: 'Haftalik', exported: 'Shu hafta' },
  { value: 'month', label: 'Oylik', exported: 'Shu oy' },
  { value: 'year', label: 'Yillik', exported: 'Shu yil' },
] as const satisfies { value: DebtPeriod; label: string; exported: string }[]

const ROLES = [
  { value: 'all', label: 'Barcha lavozimlar' },
  { value: 'xodim', label: 'Xodim' },
  { value: 'menejer', label: 'Menejer' },
]
const STATUSES = [
  { value: 'all', label: 'Barchasi' },
  { value: 'unpaid', label: "Faqat to'lanmagan" },
  { value: 'paid', label: "Faqat to'langan" },
]

type DebtFilterBarProps = {
  filters: DebtFilters
  onChange: (changes: Partial<DebtFilters>) => void
  period: DebtPeriod
  onPeriodChange: (period: DebtPeriod) => void
  profiles: readonly ProfileLite[]
  /** None for who sees one branch alone. */
  branches: readonly BranchLite[] | undefined
}

export function DebtFilterBar({ filters, onChange, period, onPeriodChange, profiles, branches }: DebtFilterBarProps) {
  // A typed letter shows at once, and the list follows.
  const [search, setSearch] = useState(filters.search)
  function type(text: string) {
    setSearch(text)
    startTransition(() => onChange({ search: text }))
  }

  const people = useStaffChoices(currentProfiles([...profiles]))
  const choiceOf = (label: string, field: keyof DebtFilters, options: readonly { value: string; label: string }[]) => ({
    label,
    value: filters[field],
    onChange: (value: string) => onChange({ [field]: value }),
    options,
  })
  return (
    <section aria-label="Filterlar">
      <FilterBar
        search={search}
        onSearch={type}
        placeholder="Xodim ismi..."
        filters={[
          choiceOf('Xodim', 'employee', [{ value: 'all', label: 'Barcha xodimlar' }, ...people]),
          ...(branches ? [choiceOf('Filial', 'branch', branchChoices(branches))] : []),
          choiceOf('Lavozim', 'role', ROLES),
          choiceOf('Holat', 'status', STATUSES),
        ]}
      >
        <FilterChips label="Davr" value={period} onChange={onPeriodChange} options={PERIODS} />
      </FilterBar>
    </section>
  )
}
