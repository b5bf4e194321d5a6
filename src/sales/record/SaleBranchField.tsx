import { useBranches, useBranchNames } from '#/core/query/referenceData'
import { Field } from '#/core/ui/form/Field'
import { Select } from '#/core/ui/form/Select'
import { Loaded } from '#/core/ui/Loaded'
import { Skeleton } from '#/core/ui/Skeleton'

type SaleBranchFieldProps = { branchId: string; onChange: (branchId: string) => void; isRefused: boolean }

export function SaleBranchField({ branchId, onChange, isRefused }: SaleBranchFieldProps) {
  const branches = useBranches()
  const names = useBranchNames()
  return (
    <Field label="Filial" required error={isRefused && 'Filial tanlanmagan.'}>
      <Loaded query={branches} waiting={<Skeleton className="h-12" />} failedTitle="Filiallar yuklanmadi" isField>
        {(known) => (
          <Select
            value={branchId}
            onChange={onChange}
            options={[
              ...known.map(({ id, nom }) => ({ value: id, label: nom })),
              // An old sale keeps its branch when that has been closed since.
              ...(branchId && known.every(({ id }) => id !== branchId) ? [{ value: branchId, label: names.get(branchId) ?? '—' }] : []),
            ]}
            placeholder="Filialni tanlang"
          />
        )}
      </Loaded>
    </Field>
  )
}
