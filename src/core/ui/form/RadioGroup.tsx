import { type ReactNode, useId } from 'react'
import { ChoiceText } from './Choice'

type RadioOption<Value extends string> = { value: Value; label: ReactNode; detail?: ReactNode; disabled?: boolean }

type RadioGroupProps<Value extends string> = {
  /** The question that the options answer. */
  label: ReactNode
  value: Value | undefined
  onChange: (value: Value) => void
  options: readonly RadioOption<Value>[]
  disabled?: boolean
}

export function RadioGroup<Value extends string>({ label, value, onChange, options, disabled }: RadioGroupProps<Value>) {
  const name = useId()
  return (
    <fieldset disabled={disabled} className="min-w-0">
      <legend className="label mb-1">{label}</legend>
      {options.map((option) => (
        <label key={option.value} className="choice">
          <input
            type="radio"
            name={name}
            checked={option.value === value}
            disabled={option.disabled}
            onChange={() => onChange(option.value)}
            className="choice-mark mt-px rounded-full checked:border-[7px] checked:bg-surface"
          />
          <ChoiceText label={option.label} detail={option.detail} />
        </label>
      ))}
    </fieldset>
  )
}
