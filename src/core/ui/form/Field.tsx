import { type ReactNode, useId } from 'react'
import { classes } from '#/core/ui/classes'
import { FieldContext } from './fieldContext'
import { Label } from './Label'
import { RequiredMark } from './RequiredMark'
import { useShowRefused } from './useShowRefused'

type FieldProps = {
  label: ReactNode
  /** One control of the kit: it finds its label, hint and error by itself. */
  children: ReactNode
  hint?: ReactNode
  /** The result of a check, a `ValidationIcon`. It stands beside the label, so that nothing below moves when it comes. */
  check?: ReactNode
  /** Takes the place of the hint. The field comes into view with the focus; clear it as soon as the entry changes. */
  error?: ReactNode
  required?: boolean
  className?: string
}

export function Field({ label, children, hint, check, error, required, className }: FieldProps) {
  const id = useId()
  const note = error || hint
  const links = {
    id,
    'aria-describedby': classes(Boolean(note) && `${id}-note`, Boolean(check) && `${id}-check`) || undefined,
    'aria-invalid': error ? true : undefined,
    'aria-required': required,
  }
  useShowRefused(id, Boolean(error))
  return (
    <div className={classes('grid min-w-0 content-start gap-2', className)}>
      <div className="flex items-center justify-between gap-3">
        <Label htmlFor={id}>
          {label}
          {required && <RequiredMark />}
        </Label>
        {check && (
          <span id={`${id}-check`} className="-my-2">
            {check}
          </span>
        )}
      </div>
      <FieldContext value={links}>{children}</FieldContext>
      {note && (
        <p id={`${id}-note`} className={classes('text-sm', error ? 'font-medium text-destructive' : 'text-ink-3')}>
          {note}
        </p>
      )}
    </div>
  )
}
