import { CalendarDays } from 'lucide-react'
import { type ComponentProps, type ReactNode, useState } from 'react'
import { CalendarContent, CalendarPopover, CalendarTrigger } from './CalendarPopover'
import { Chip } from './Chip'
import { classes } from './classes'

type PickingChipProps = Pick<ComponentProps<typeof CalendarContent>, 'align' | 'className'> & {
  label: string
  isChosen: boolean
  /** Made anew at each opening. */
  children: (close: () => void) => ReactNode
}

/** The chip behind the named periods: it opens a calendar. */
export function PickingChip({ label, isChosen, children, className, align }: PickingChipProps) {
  const [isOpen, setIsOpen] = useState(false)
  return (
    <CalendarPopover open={isOpen} onOpenChange={setIsOpen}>
      <CalendarTrigger asChild>
        <Chip chosen={isChosen}>
          <CalendarDays aria-hidden />
          {label}
        </Chip>
      </CalendarTrigger>
      <CalendarContent align={align} className={classes('p-3', className)}>
        {children(() => setIsOpen(false))}
      </CalendarContent>
    </CalendarPopover>
  )
}
