import { useBranches } from '#/core/query/referenceData'
import { Field } from '#/core/ui/form/Field'
import { Select } from '#/core/ui/form/Select'

type BranchFieldProps = { value: string; onChange: (branchId: string) => void; error?: string | false }

/** For whom the director enters something that his own choice of money does not tell. */
export function BranchField({ value, onChange, error }: BranchFieldProps) {
  const { data: branches = [], isPending, isError } = useBranches()
  return (
    <Field label="Filial *" error={error || (isError && branches.length === 0 && 'Filiallar yuklanmadi')}>
      <Select
        value={value}
        onChange={onChange}
        options={branches.map(({ id, nom }) => ({ value: id, label: nom }))}
        placeholder={isPending ? 'Yuklanmoqda…' : 'Filialni tanlang…'}
      />
    </Field>
  )
}
