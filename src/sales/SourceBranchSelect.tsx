import { Field } from '#/core/ui/form/Field'
import { Select } from '#/core/ui/form/Select'
import { type SourceLimits, useMoneySources } from './useMoneySources'

type SourceBranchSelectProps = SourceLimits & {
  value: string
  onChange: (value: string) => void
  label?: string
  required?: boolean
  /** Why a choice, or none, was refused. */
  error?: string
}

/** Whose money leaves: that of a branch's till, or the director's own. `parseSourceBranch` reads the choice. */
export function SourceBranchSelect(props: SourceBranchSelectProps) {
  const { value, onChange, label = 'Filial / manba', required = false, error, ...limits } = props
  const { options, isPending, isFailed } = useMoneySources(limits)
  return (
    <Field label={required ? `${label} *` : label} error={error || (isFailed && 'Filiallar yuklanmadi')}>
      <Select value={value} onChange={onChange} options={options} placeholder={isPending ? 'Yuklanmoqda…' : 'Filialni tanlang…'} />
    </Field>
  )
}
