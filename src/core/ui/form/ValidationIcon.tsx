import { CircleCheck, CircleX } from 'lucide-react'
import { classes } from '#/core/ui/classes'
import type { ValidationState } from './validators'

/** The result of a field's check, below the field. */
export function ValidationIcon({ validation }: { validation: ValidationState }) {
  if (validation.status === 'idle') return null
  const isValid = validation.status === 'valid'
  const Icon = isValid ? CircleCheck : CircleX
  return (
    <span className={classes('inline-flex items-center gap-1.5 font-medium text-sm', isValid ? 'text-success' : 'text-destructive')}>
      <Icon aria-hidden className="size-4 shrink-0" />
      {validation.message}
    </span>
  )
}
