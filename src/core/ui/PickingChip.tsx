import { CalendarDays } from 'lucide-react'
import { type ComponentProps, type ReactNode, useState } from 'react'
import { Chip } from './Chip'
import { classes } from './classes'
import { Popover, PopoverContent, PopoverTrigger } from './Popover'

type PickingChipProps = Pick<ComponentProps<typeof PopoverContent>, 'align' | 'className'> & {
  label: string
  isChosen: boolean
  /** Made anew at each opening. */
  children: (close: () => void) => ReactNode
}

/** The chip behind the named periods: it opens a calendar. */
export function PickingChip({ label, isChosen, children, className, align }: PickingChipProps) {
  const [isOpen, setIsOpen] = useState(false)
  return (
    <Popover open={isOpen} onOpenChange={setIsOpen}>
      <PopoverTrigger asChild>
        <Chip chosen={isChosen} onClick={({ currentTarget }) => !isOpen && makeRoomFor(currentTarget)}>
          <CalendarDays aria-hidden />
          {label}
        </Chip>
      </PopoverTrigger>
      <PopoverContent align={align} className={classes('p-3', className)} onOpenAutoFocus={(event) => event.preventDefault()}>
        {children(() => setIsOpen(false))}
      </PopoverContent>
    </Popover>
  )
}

const CALENDAR_HEIGHT = 400

/** On a small phone a calendar fits neither above nor below what stands in the middle. */
function makeRoomFor(chip: HTMLElement): void {
  const { top, bottom } = chip.getBoundingClientRect()
  if (Math.max(top, innerHeight - bottom) < CALENDAR_HEIGHT) chip.scrollIntoView({ block: 'start' })
}
