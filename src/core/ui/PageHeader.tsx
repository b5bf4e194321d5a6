import type { ReactNode } from 'react'
import { BackButton } from './BackButton'
import { classes } from './classes'
import { offerPlace } from './FramePlace'
import { PageTitle } from './PageTitle'

const actionsPlace = offerPlace('title')

type PageHeaderProps = {
  title: ReactNode
  /** A small button behind the title. Inside of it, its words would belong to the heading. */
  beside?: ReactNode
  /** The second line: branch, day, period. */
  detail?: ReactNode
  /** A badge or a button at the right edge. */
  action?: ReactNode
  /** The way back: what it does, or the page that it leads to. */
  onBack?: (() => void) | string
  backLabel?: string
  className?: string
}

export function PageHeader({ title, beside, detail, action, onBack, backLabel, className }: PageHeaderProps) {
  return (
    <header className={classes('flex flex-wrap items-center gap-3', className)}>
      <PageTitle>{title}</PageTitle>
      {onBack && <BackButton label={backLabel} {...(typeof onBack === 'string' ? { to: onBack } : { onClick: onBack })} />}
      {/* Beside a title that would have less room, a button moves below it. With large letters it still stands beside a sign. */}
      <div className={classes('flex-[1_1_min(10rem,100%-7rem)]', beside ? 'min-w-min' : 'min-w-0')}>
        <div className={classes('text-2xl', beside ? 'wrap-break-word' : 'wrap-anywhere')}>
          <h1 className={classes('font-bold tracking-tight', beside ? 'inline' : undefined)}>{title}</h1>
          {beside && <>&nbsp;{beside}</>}
        </div>
        {detail && <p className="text-sm text-ink-3 wrap-anywhere">{detail}</p>}
      </div>
      {action}
      <div ref={actionsPlace} className="max-md:hidden empty:hidden" />
    </header>
  )
}
