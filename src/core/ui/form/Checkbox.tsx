import { Check } from 'lucide-react'
import { classes } from '#/core/ui/classes'
import { type ChoiceProps, ChoiceText } from './Choice'

export function Checkbox({ checked, onChange, label, detail, disabled, className }: ChoiceProps) {
  return (
    <label className={classes('choice', className)}>
      <span className="relative mt-px grid shrink-0 place-items-center">
        <input
          type="checkbox"
          checked={checked}
          disabled={disabled}
          onChange={(event) => onChange(event.target.checked)}
          className="peer choice-mark rounded-md"
        />
        <Check aria-hidden strokeWidth={3} className="pointer-events-none absolute hidden size-4 text-white peer-checked:block" />
      </span>
      <ChoiceText label={label} detail={detail} />
    </label>
  )
}
