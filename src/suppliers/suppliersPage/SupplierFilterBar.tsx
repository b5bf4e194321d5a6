import { startTransition, useOptimistic } from 'react'
import { branchChoices } from '#/core/query/referenceData'
import { FilterBar } from '#/core/ui/FilterBar'
import { FilterChips } from '#/core/ui/FilterChips'
import type { NamedBranch } from './entryDialog'
import type { SupplierFilter } from './supplierLists'

type SupplierFilterBarProps = {
  filter: SupplierFilter
  onFilter: (filter: SupplierFilter) => void
  /** Those that the director chooses from. */
  branches?: readonly NamedBranch[]
}

/** What is typed shows at once, and the long list follows when it can. */
export function SupplierFilterBar({ filter, onFilter, branches }: SupplierFilterBarProps) {
  const [shown, show] = useOptimistic(filter)
  const change = (part: Partial<SupplierFilter>) =>
    startTransition(() => {
      const changed = { ...shown, ...part }
      show(changed)
      onFilter(changed)
    })
  return (
    <FilterBar search={shown.search} onSearch={(search) => change({ search })} placeholder="Ism, telefon (oxirgi 4 raqam) yoki izoh…">
      {branches && (
        <FilterChips
          label="Filial"
          value={shown.branchId ?? 'all'}
          onChange={(branch) => change({ branchId: branch === 'all' ? null : branch })}
          options={branchChoices(branches)}
        />
      )}
    </FilterBar>
  )
}
