import type { ReactNode } from 'react'
import { classes } from '#/core/ui/classes'

type SwitchProps = {
  checked: boolean
  onChange: (checked: boolean) => void
  label: ReactNode
  detail?: ReactNode
  disabled?: boolean
  className?: string
}

/** A setting that holds at once. What is only sent with a form is a `Checkbox`. */
export function Switch({ checked, onChange, label, detail, disabled, className }: SwitchProps) {
  return (
    <label className={classes('choice items-center', className)}>
      <span className="min-w-0 flex-1">
        {label}
        {detail && <span className="block text-sm text-ink-3">{detail}</span>}
      </span>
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
