import { Check } from 'lucide-react'
import type { ReactNode } from 'react'
import { classes } from '#/core/ui/classes'

type CheckboxProps = {
  checked: boolean
  onChange: (checked: boolean) => void
  label: ReactNode
  detail?: ReactNode
  disabled?: boolean
  className?: string
}

export function Checkbox({ checked, onChange, label, detail, disabled, className }: CheckboxProps) {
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
      <span className="min-w-0 flex-1">
        {label}
        {detail && <span className="block text-sm text-ink-3">{detail}</span>}
      </span>
    </label>
  )
}
