import type { ComponentProps } from 'react'
import { classes } from '#/core/ui/classes'

const bar = 'absolute left-1/2 h-0.5 w-4 -translate-x-1/2 rounded-full bg-current transition duration-200'

type MenuToggleButtonProps = Omit<ComponentProps<'button'>, 'children'> & { open: boolean; label?: string }

/** Three bars that turn into a cross while the menu is open. */
export function MenuToggleButton({ open, label = 'Menyu', className, ...props }: MenuToggleButtonProps) {
  return (
    <button
      {...props}
      type="button"
      aria-label={label}
      aria-expanded={open}
      className={classes(
        'relative size-10 shrink-0 rounded-full border border-line bg-surface before:absolute before:-inset-1',
        open && 'ring-3 ring-primary-soft',
        className,
      )}
    >
      <span className={`${bar} top-[calc(50%-7px)] ${open ? 'translate-y-[6px] rotate-45' : ''}`} />
      <span className={`${bar} top-[calc(50%-1px)] ${open ? 'opacity-0' : ''}`} />
      <span className={`${bar} top-[calc(50%+5px)] ${open ? '-translate-y-[6px] -rotate-45' : ''}`} />
    </button>
  )
}
