import type { LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { classes } from './classes'

type BlockingScreenProps = {
  icon: LucideIcon
  title: string
  /** Its layer: what it covers, and what still stands above it. */
  className: string
  children: ReactNode
}

/** Takes the whole window: nobody goes on working before what it says is done. */
export function BlockingScreen({ icon: Icon, title, className, children }: BlockingScreenProps) {
  return (
    <div
      role="alertdialog"
      aria-modal="true"
      aria-label={title}
      className={classes('pointer-events-auto fixed inset-0 grid place-items-center overflow-y-auto bg-page p-6', className)}
    >
      <div className="grid w-full max-w-sm justify-items-center gap-3 text-center text-ink-2">
        <span className="mb-2 grid size-16 place-items-center rounded-[18px] bg-warning-soft text-warning">
          <Icon aria-hidden size={30} />
        </span>
        <h1 className="text-2xl text-ink">{title}</h1>
        {children}
      </div>
    </div>
  )
}
