/*
 * Offers one set of calendar parts that become either a dialog or a popover. The root decides by
 * the screen and hands its choice down through a context, and the trigger and content follow it.
 * They have to agree, because Radix parts only work inside the root of their own kind. Whether it
 * is open is held by the caller.
 */
import * as Primitive from 'radix-ui/popover'
import { type ComponentProps, createContext, type ReactNode, use } from 'react'
import { useIsMobile } from '#/core/viewport'
import { classes } from './classes'
import { Dialog, DialogContent, DialogHeader, DialogTitle, DialogTrigger } from './Dialog'
import { PopoverContent } from './Popover'

const IsSheet = createContext(false)

type CalendarPopoverProps = { open: boolean; onOpenChange: (open: boolean) => void; children: ReactNode }

/** Opens a month beside its control. On phones it is a sheet: above and below a field there is no room for six weeks. */
export function CalendarPopover(props: CalendarPopoverProps) {
  const isSheet = useIsMobile()
  return <IsSheet value={isSheet}>{isSheet ? <Dialog {...props} /> : <Primitive.Root {...props} />}</IsSheet>
}

export function CalendarTrigger(props: ComponentProps<typeof Primitive.Trigger>) {
  return use(IsSheet) ? <DialogTrigger {...props} /> : <Primitive.Trigger {...props} />
}

type CalendarContentProps = Pick<ComponentProps<typeof Primitive.Content>, 'align' | 'className' | 'children'>

export function CalendarContent({ align, className = 'p-3', children }: CalendarContentProps) {
  // `align` is dropped here, as a sheet is not placed against its trigger.
  if (use(IsSheet)) {
    return (
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Sanani tanlang</DialogTitle>
        </DialogHeader>
        <div className={classes('mx-auto max-w-full', className, 'pt-0')}>{children}</div>
      </DialogContent>
    )
  }
  // Radix moves the focus into a popover when it opens; preventing that leaves it where it was.
  return (
    <PopoverContent aria-label="Sanani tanlang" align={align} className={className} onOpenAutoFocus={(event) => event.preventDefault()}>
      {children}
    </PopoverContent>
  )
}
