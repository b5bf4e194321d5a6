import type { ComponentProps } from 'react'
import { classes } from '#/core/ui/classes'
import { useFieldLinks } from './fieldContext'

/** Grows with its text where the browser can. */
export function Textarea({ rows = 3, className, ...props }: ComponentProps<'textarea'>) {
  const links = useFieldLinks(props)
  return (
    <textarea
      rows={rows}
      {...props}
      {...links}
      className={classes('field field-sizing-content h-auto max-h-60 py-3', className)}
      style={{ minHeight: `calc(${rows} * 1.5rem + 1.625rem)`, ...props.style }}
    />
  )
}
