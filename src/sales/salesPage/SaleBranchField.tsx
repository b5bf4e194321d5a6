import { useBranches } from '#/core/query/referenceData'
import { Field } from '#/core/ui/form/Field'
import { Select } from '#/core/ui/form/Select'

type SaleBranchFieldProps = { branchId: string; onChange: (branchId: string) => void; isRefused: boolean }

export function SaleBranchField({ branchId, onChange, isRefused }: SaleBranchFieldProps) {
  const { data: branches = [] } = useBranches()
  return (
    <Field label="Filial" required error={isRefused && 'Filial tanlanmagan.'}>
      <Select
        value={branchId}
        onChange={onChange}
        options={branches.map(({ id, nom }) => ({ value: id, label: nom }))}
        placeholder="Filialni tanlang"
      />
    </Field>
  )
}
