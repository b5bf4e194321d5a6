import { useBranches } from '#/core/query/referenceData'
import { Field } from '#/core/ui/form/Field'
import { Select } from '#/core/ui/form/Select'
import { DIRECTOR_SOURCE } from './sourceBranch'

type SourceBranchSelectProps = {
  value: string
  onChange: (value: string) => void
  /** The only branch that the user may choose. */
  lockedBranchId?: string | null
  label?: string
  required?: boolean
  hideDirector?: boolean
  /** Why a choice, or none, was refused. */
  error?: string
}

/** Whose money leaves: that of a branch's till, or the director's own. `parseSourceBranch` reads the choice. */
export function SourceBranchSelect(props: SourceBranchSelectProps) {
  const { value, onChange, lockedBranchId, label = 'Filial / manba', required = false, hideDirector = false, error } = props
  const { data: branches = [], isPending, isError } = useBranches()
  const options = branches.filter(({ id }) => !lockedBranchId || id === lockedBranchId).map(({ id, nom }) => ({ value: id, label: nom }))
  const director = { value: DIRECTOR_SOURCE, label: 'Direktordan', apart: options.length > 0 }
  return (
    <Field label={required ? `${label} *` : label} error={error || (isError && branches.length === 0 && 'Filiallar yuklanmadi')}>
      <Select
        value={value}
        onChange={onChange}
        options={hideDirector ? options : [...options, director]}
        placeholder={isPending ? 'Yuklanmoqda…' : 'Filialni tanlang…'}
      />
    </Field>
  )
}
