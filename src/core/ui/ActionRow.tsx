import type { LucideIcon } from 'lucide-react'
import { useIsMobile } from '#/core/viewport'
import { Button } from './Button'
import { classes } from './classes'
import { InFrame } from './FramePlace'
import { Spinner } from './Spinner'

export type PageAction = { label: string; icon: LucideIcon; onClick: () => void; busy?: boolean; disabled?: boolean; destructive?: boolean }

type ActionRowProps = {
  actions: readonly PageAction[]
  /** In a dialog it stays where it is, also on wide screens. */
  isInDialog?: boolean
}

/**
 * What can be done on a page: two to five actions, each a sign above its word; a single one is a button. Wide screens have them as buttons
 * beside the title.
 */
export function ActionRow({ actions, isInDialog = false }: ActionRowProps) {
  const isMobile = useIsMobile()
  const buttons = <Buttons actions={actions} />
  if (isMobile || isInDialog) return actions.length > 1 ? <Signs actions={actions} /> : buttons
  return (
    <InFrame place="title" otherwise={buttons}>
      {buttons}
    </InFrame>
  )
}

function Buttons({ actions }: { actions: readonly PageAction[] }) {
  return (
    <div className="flex flex-wrap gap-2">
      {actions.map(({ label, icon: Icon, destructive, ...button }) => (
        <Button key={label} {...button} variant="outline" size="small" className={destructive ? 'text-destructive' : undefined}>
          <Icon aria-hidden /> {label}
        </Button>
      ))}
    </div>
  )
}

function Signs({ actions }: { actions: readonly PageAction[] }) {
  return (
    <div className="card flex flex-wrap justify-around gap-y-1 px-1.5 py-1">
      {actions.map(({ label, icon: Icon, onClick, busy, disabled, destructive }) => (
        <button
          key={label}
          type="button"
          disabled={busy || disabled}
          aria-busy={busy || undefined}
          onClick={onClick}
          className={classes(
            'flex flex-[1_1_3.5rem] flex-col items-center gap-1 rounded-field px-0.5 py-1.5 text-center font-medium text-xs active:bg-sunken disabled:opacity-50',
            // The smallest phones need the height for the page's figures.
            actions.length === 2 && 'max-[24rem]:flex-row max-[24rem]:justify-center max-[24rem]:gap-2 max-[24rem]:py-0.5',
          )}
        >
          <span
            className={classes('grid size-10 shrink-0 place-items-center rounded-xl', destructive ? 'tone-destructive' : 'tone-primary')}
          >
            {busy ? <Spinner /> : <Icon aria-hidden className="size-5" />}
          </span>
          {label}
        </button>
      ))}
    </div>
  )
}
