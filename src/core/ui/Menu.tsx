import * as Primitive from 'radix-ui/dropdown-menu'
import type { ComponentProps } from 'react'
import { classes } from './classes'
import { HeldFocus } from './HeldFocus'

export const Menu = Primitive.Root
export const MenuTrigger = Primitive.Trigger

export function MenuContent({ className, children, ...props }: ComponentProps<typeof Primitive.Content>) {
  return (
    <Primitive.Portal>
      <Primitive.Content
        sideOffset={6}
        collisionPadding={12}
        {...props}
        className={classes(
          'floating max-h-(--radix-dropdown-menu-content-available-height) min-w-52 origin-(--radix-dropdown-menu-content-transform-origin) overflow-y-auto p-1.5',
          className,
        )}
      >
        <HeldFocus />
        {children}
      </Primitive.Content>
    </Primitive.Portal>
  )
}

export function MenuItem({ destructive, className, ...props }: ComponentProps<typeof Primitive.Item> & { destructive?: boolean }) {
  return (
    <Primitive.Item
      {...props}
      className={classes('floating-row [&_svg]:size-5 [&_svg]:shrink-0', destructive && 'text-destructive', className)}
    />
  )
}

export function MenuSeparator() {
  return <Primitive.Separator className="mx-3 my-1.5 h-px bg-line" />
}
