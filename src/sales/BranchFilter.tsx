import { useBranches } from '#/core/query/referenceData'
import { FilterBar } from '#/core/ui/FilterBar'
import { Loaded } from '#/core/ui/Loaded'
import { Skeleton } from '#/core/ui/Skeleton'

type BranchFilterProps = {
  /** "all" for every branch, where that is offered. */
  value: string
  onChange: (branchId: string) => void
  offersAll?: boolean
}

/** For the director: whose money the page shows. */
export function BranchFilter({ value, onChange, offersAll = false }: BranchFilterProps) {
  const branches = useBranches()
  const everything = offersAll ? [{ value: 'all', label: 'Barcha filiallar' }] : []
  return (
    <div className="min-w-0 grow basis-44">
      <Loaded query={branches} waiting={<Skeleton className="h-12" />} failedTitle="Filiallar yuklanmadi" isField>
        {(listed) => {
          const options = [...everything, ...listed.map(({ id, nom }) => ({ value: id, label: nom }))]
          return <FilterBar filters={[{ label: 'Filial', value, onChange, options }]} />
        }}
      </Loaded>
    </div>
  )
}
