import { Picker } from './Picker'
import { Select } from './Select'

type ListChoiceProps = {
  value: string
  onChange: (value: string) => void
  options: readonly { value: string; label: string }[]
  placeholder?: string
  disabled?: boolean
  'aria-label'?: string
}

export const MOST_SELECT_OPTIONS = 7

/** For a list whose length nobody knows: a `Select`, or a `Picker` when it is long. */
export function ListChoice(props: ListChoiceProps) {
  return props.options.length > MOST_SELECT_OPTIONS ? <Picker {...props} /> : <Select {...props} />
}
