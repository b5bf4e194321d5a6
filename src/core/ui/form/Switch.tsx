import { classes } from '#/core/ui/classes'
import { type ChoiceProps, ChoiceText } from './Choice'

/** A setting that holds at once. What is only sent with a form is a `Checkbox`. */
export function Switch({ checked, onChange, label, detail, disabled, className }: ChoiceProps) {
  return (
    <label className={classes('choice items-center', className)}>
      <ChoiceText label={label} detail={detail} />
      <input
        type="checkbox"
        role="switch"
        aria-checked={checked}
        checked={checked}
        disabled={disabled}
        onChange={(event) => onChange(event.target.checked)}
        className="switch"
      />
    </label>
  )
}
