import { ChevronDown, type LucideIcon } from 'lucide-react'
import {
  createContext,
  type ReactNode,
  type RefObject,
  useContext,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import { hapticTap } from '#/core/haptics'
import { formatUz } from '#/core/numberFormat'
import { classes } from '#/core/ui/classes'
import { Figure } from '#/core/ui/Figure'

type OpenCard = { openId: string | undefined; setOpenId: (change: (openId: string | undefined) => string | undefined) => void }

const GroupContext = createContext<OpenCard | null>(null)

/** Of the cards in it, one at a time is open. */
export function ExpandableStatCardGroup({ children }: { children: ReactNode }) {
  const [openId, setOpenId] = useState<string>()
  return <GroupContext value={{ openId, setOpenId }}>{children}</GroupContext>
}

type ExpandableStatCardProps = {
  id: string
  title: string
  value: number | string
  icon: LucideIcon
  trend?: string
  color?: 'primary' | 'success' | 'warning' | 'destructive'
  /** Takes the whole row, also while it is closed. */
  isWide?: boolean
  /** The one that matters most. */
  isMain?: boolean
  /** What the figure is made of. */
  renderDetails?: () => ReactNode
}

const INKS = { primary: 'text-primary', success: 'text-success', warning: 'text-warning', destructive: 'text-destructive' }

/** A key figure that opens over the whole row and shows what it is made of. A tap anywhere else closes it. */
export function ExpandableStatCard(props: ExpandableStatCardProps) {
  const { id, title, value, icon: Icon, trend, color = 'primary', isMain, isWide = isMain, renderDetails } = props
  const { card, isOpen, isReplaced, toggle } = useOpenCard(id)
  useSizeChange(card, isOpen, isReplaced)
  return (
    <div ref={card} className={classes('card min-w-0 overflow-clip p-0', (isOpen || isWide) && 'col-span-full')}>
      <button type="button" aria-expanded={isOpen} onClick={toggle} className={classes('stat-card w-full text-left', !isOpen && 'h-full')}>
        <span className="stat-card-title">
          {title}
          <span className="flex items-start gap-1">
            <Icon aria-hidden className={classes('size-4.5', INKS[color])} />
            <ChevronDown aria-hidden className={classes('size-4 transition-transform duration-250', isOpen && 'rotate-180')} />
          </span>
        </span>
        <Figure value={typeof value === 'number' ? formatUz(value) : value} size={isOpen || isMain ? 'hero' : 'card'} />
        {trend && <span className="text-ink-2 text-sm">{trend}</span>}
      </button>
      {isOpen && renderDetails && <div className="animate-[fade-in_160ms_cubic-bezier(0.16,1,0.3,1)] border-t p-4">{renderDetails()}</div>}
    </div>
  )
}

/** Whether the card is open, in its group or on its own. */
function useOpenCard(id: string) {
  const card = useRef<HTMLDivElement>(null)
  const [ownId, setOwnId] = useState<string>()
  const { openId, setOpenId } = useContext(GroupContext) ?? { openId: ownId, setOpenId: setOwnId }
  const isOpen = openId === id

  const closeOutside = useEffectEvent((event: MouseEvent) => {
    if (!card.current?.contains(event.target as Node)) setOpenId((current) => (current === id ? undefined : current))
  })
  useEffect(() => {
    if (!isOpen) return
    // Only when the tap is complete: if the card shrank under the finger, the tap would miss what it was meant for.
    const close = (event: MouseEvent) => closeOutside(event)
    document.addEventListener('click', close)
    return () => document.removeEventListener('click', close)
  }, [isOpen])

  function toggle() {
    hapticTap()
    setOpenId((current) => (current === id ? undefined : id))
  }
  return { card, isOpen, isReplaced: !isOpen && openId !== undefined, toggle }
}

const SIZE_CHANGE = { duration: 250, easing: 'cubic-bezier(0.16, 1, 0.3, 1)' }

/** Lets the card grow to its new size, and shrink back. One that makes room for another does so at once: that one would slide away. */
function useSizeChange(card: RefObject<HTMLDivElement | null>, isOpen: boolean, isReplaced: boolean): void {
  const before = useRef<{ isOpen: boolean; width: number; height: number }>(undefined)
  const change = useRef<Animation>(undefined)
  useLayoutEffect(() => {
    const element = card.current
    if (!element) return
    if (before.current?.isOpen !== isOpen) change.current?.cancel()
    // What was open above has shrunk: the card would be out of sight.
    if (isOpen && before.current?.isOpen === false) element.firstElementChild?.scrollIntoView({ block: 'nearest' })
    const size = { isOpen, width: element.offsetWidth, height: element.offsetHeight }
    const last = before.current
    before.current = size
    if (!last || last.isOpen === isOpen || isReplaced || matchMedia('(prefers-reduced-motion: reduce)').matches) return
    const frame = ({ width, height }: typeof size) => ({ width: `${width}px`, height: `${height}px` })
    change.current = element.animate([frame(last), frame(size)], SIZE_CHANGE)
  })
}
