import { useState } from 'react'
import { formatDateTime } from '#/core/days'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import type { MotivationReturn, MotivationSale } from '../campaign'
import { useSellers } from '../campaigns/useSellers'
import { type TimelineEvent, timelineEvents } from './campaignHistory'

const STEP = 20

const LOOKS: Record<TimelineEvent['kind'], { dot: string; text?: string }> = {
  sale: { dot: 'bg-gold' },
  return: { dot: 'bg-warning', text: 'text-warning' },
  archive: { dot: 'bg-gold ring-4 ring-gold-line', text: 'font-bold text-gold-ink' },
}

type CampaignTimelineProps = { sales: readonly MotivationSale[]; returns: readonly MotivationReturn[]; archivedAt: string | null }

/** Everything that happened in a campaign that is over. */
export function CampaignTimeline({ archivedAt, ...rows }: CampaignTimelineProps) {
  const sellerOf = useSellers()
  const [shown, setShown] = useState(STEP)
  const events = timelineEvents(rows, archivedAt, (accountId) => sellerOf(accountId).name)
  return (
    <Card className="grid gap-3">
      <h2>🕒 Timeline</h2>
      <ol className="grid gap-3 border-l pl-4">
        {events.slice(0, shown).map(({ id, at, kind, text }) => (
          <li key={id} className="relative">
            <span aria-hidden className={classes('absolute top-1 -left-5.25 size-2.5 rounded-full', LOOKS[kind].dot)} />
            <p className="text-ink-3 text-xs">{formatDateTime(at)}</p>
            <p className={classes('wrap-anywhere', LOOKS[kind].text)}>{text}</p>
          </li>
        ))}
      </ol>
      {events.length > shown && (
        <Button variant="outline" onClick={() => setShown(shown + STEP)}>
          Yana ko'rsatish
        </Button>
      )}
    </Card>
  )
}
