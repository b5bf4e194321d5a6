import { ChevronRight, type LucideIcon } from 'lucide-react'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { Figure } from '#/core/ui/Figure'
import { Tile } from '#/core/ui/ListRow'
import { ProgressBar } from '#/core/ui/ProgressBar'
import { Skeleton } from '#/core/ui/Skeleton'
import { useAnimatedNumber } from '#/core/ui/useAnimatedNumber'
import { scrollToSection } from './SectionTitle'

const COUNT_UP = { durationMs: 600 }

type MoneyTileProps = {
  icon: LucideIcon
  label: string
  /** Undefined until it has been read. */
  value: number | undefined
  hidden: boolean
  sub?: string
  tone: 'primary' | 'destructive' | 'success'
  /** In per cent. */
  progress?: number
  /** The section to which a tap leads. */
  target?: string
  /** Takes the whole row where two stand side by side. */
  wide?: boolean
  /** The figure could not be read: offers to try again. */
  onRetry?: () => void
}

/** One line of what somebody earns and owes. It is as high before its figure comes as after. */
export function MoneyTile({ icon: Icon, label, value, hidden, sub, tone, progress, target, wide, onRetry }: MoneyTileProps) {
  const hasFailed = value === undefined && onRetry !== undefined
  // What is paid back of a debt is good news.
  const color = tone === 'destructive' ? 'success' : tone
  const content = (
    <>
      <Tile className={`tone-${tone}`}>
        <Icon />
      </Tile>
      <span className="min-w-0 flex-1">
        <span className="flex items-center gap-2">
          <span className="min-w-0 flex-1">
            <span className="block font-medium text-ink-2 text-sm">{label}</span>
            <span className="flex h-6.5 items-center">
              {value !== undefined ? <CountedFigure value={value} hidden={hidden} /> : hasFailed ? '—' : <Skeleton className="h-5 w-32" />}
            </span>
          </span>
          {target && !hasFailed && <ChevronRight aria-hidden className="size-5 shrink-0 text-ink-3" />}
        </span>
        <span className="flex min-h-4 items-center gap-2.5 text-ink-3 text-xs">
          {hasFailed ? (
            <button type="button" onClick={onRetry} className="relative font-semibold text-primary after:absolute after:-inset-3.5">
              Qayta urinish
            </button>
          ) : (
            <>
              {progress !== undefined && <ProgressBar percent={progress} color={color} className="grow" />}
              <span className={progress === undefined ? undefined : 'shrink-0'}>{sub}</span>
            </>
          )}
        </span>
      </span>
    </>
  )
  const row = classes('flex w-full items-center gap-3 px-3 py-2', wide && 'sm:max-lg:col-span-2')
  if (!target || hasFailed) return <Card className={row}>{content}</Card>
  return (
    <button type="button" onClick={() => scrollToSection(target)} className={classes('card active:bg-sunken', row)}>
      {content}
    </button>
  )
}

function CountedFigure({ value, hidden }: { value: number; hidden: boolean }) {
  const shown = useAnimatedNumber(value, COUNT_UP)
  return <Figure value={value} counted={shown} isHidden={hidden} className="flex-1" />
}
