import { useBranches } from '#/core/query/referenceData'
import { Field } from '#/core/ui/form/Field'
import { Select } from '#/core/ui/form/Select'
import { RequiredMark } from './RequiredMark'

type SaleBranchFieldProps = { branchId: string; onChange: (branchId: string) => void }

export function SaleBranchField({ branchId, onChange }: SaleBranchFieldProps) {
  const { data: branches = [] } = useBranches()
  const label = (
    <>
      Filial <RequiredMark />
    </>
  )
  return (
    <Field label={label}>
      <Select
        value={branchId}
        onChange={onChange}
        options={branches.map(({ id, nom }) => ({ value: id, label: nom }))}
        placeholder="Filialni tanlang"
      />
    </Field>
  )
}
