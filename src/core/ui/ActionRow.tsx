import type { LucideIcon } from 'lucide-react'
import { classes } from './classes'
import { Spinner } from './Spinner'

export type PageAction = { label: string; icon: LucideIcon; onClick: () => void; busy?: boolean; disabled?: boolean; destructive?: boolean }

/** What can be done on a page: two to five actions, each a sign above its word. */
export function ActionRow({ actions }: { actions: readonly PageAction[] }) {
  return (
    <div className="card flex flex-wrap justify-around gap-y-1 px-1.5 py-1">
      {actions.map(({ label, icon: Icon, onClick, busy, disabled, destructive }) => (
        <button
          key={label}
          type="button"
          disabled={busy || disabled}
          aria-busy={busy || undefined}
          onClick={onClick}
          className="flex flex-[1_1_3.5rem] flex-col items-center gap-1 rounded-field px-0.5 py-1.5 text-center font-medium text-xs active:bg-sunken disabled:opacity-50"
        >
          <span className={classes('grid size-10 place-items-center rounded-xl', destructive ? 'tone-destructive' : 'tone-primary')}>
            {busy ? <Spinner /> : <Icon aria-hidden className="size-5" />}
          </span>
          {label}
        </button>
      ))}
    </div>
  )
}
