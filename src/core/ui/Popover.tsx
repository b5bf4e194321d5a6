import * as Primitive from 'radix-ui/popover'
import type { ComponentProps } from 'react'
import { classes } from './classes'

export const Popover = Primitive.Root
export const PopoverTrigger = Primitive.Trigger

type PopoverContentProps = ComponentProps<typeof Primitive.Content> & {
  /** What it is about, for screen readers. */
  'aria-label': string
}

export function PopoverContent({ className, ...props }: PopoverContentProps) {
  return (
    <Primitive.Portal>
      <Primitive.Content
        sideOffset={6}
        collisionPadding={12}
        {...props}
        className={classes('floating max-h-(--radix-popover-content-available-height) overflow-y-auto p-4', className)}
      />
    </Primitive.Portal>
  )
}
