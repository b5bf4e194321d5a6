import type { ComponentProps, ReactNode } from 'react'
import { classes } from '#/core/ui/classes'
import { useFieldLinks } from './fieldContext'

type InputProps = ComponentProps<'input'> & {
  /** Stands inside the field, behind the text: a unit, or a button such as the eye of a password. */
  end?: ReactNode
  /** Stands inside the field, before the text: an icon. */
  start?: ReactNode
}

export function Input({ start, end, className, ...props }: InputProps) {
  const links = useFieldLinks(props)
  if (!start && !end) return <input {...props} {...links} className={classes('field', className)} />
  return (
    <div className={classes('field flex items-center gap-2.5', className)}>
      {start && <span className="flex shrink-0 text-ink-3 [&_svg]:size-5">{start}</span>}
      <input
        {...props}
        {...links}
        className="h-full min-w-0 flex-1 text-ellipsis bg-transparent outline-none placeholder:font-normal placeholder:text-ink-3"
      />
      {end && <span className="flex shrink-0 items-center font-normal text-ink-3 text-sm">{end}</span>}
    </div>
  )
}
