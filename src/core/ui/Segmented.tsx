import { type ReactNode, useId } from 'react'
import { classes } from './classes'

type SegmentedProps<Value extends string> = {
  /** What is being chosen, for screen readers. */
  label: string
  value: Value
  onChange: (value: Value) => void
  /** Two to four. */
  options: readonly { value: Value; label: ReactNode }[]
  className?: string
}

/** Changes what one card shows. `Tabs` are for what stands below them, `FilterChips` for what a list holds. */
export function Segmented<Value extends string>({ label, value, onChange, options, className }: SegmentedProps<Value>) {
  const name = useId()
  return (
    <fieldset className={classes('segmented', className)}>
      <legend className="sr-only">{label}</legend>
      {options.map((option) => (
        <label key={option.value}>
          <input type="radio" name={name} checked={option.value === value} onChange={() => onChange(option.value)} />
          <span className="segment">{option.label}</span>
        </label>
      ))}
    </fieldset>
  )
}
