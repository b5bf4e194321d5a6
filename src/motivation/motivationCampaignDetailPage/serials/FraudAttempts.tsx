/*
 * Shows the refused sale attempts of a campaign in a collapsible section, with a coloured count in
 * its heading. One query feeds both the heading and the list, so the number can be seen without
 * reading the rows. The look of a row comes from its reason code, whereas the text is the reason
 * stored with the attempt.
 */
import { useQuery } from '@tanstack/react-query'
import { TriangleAlert } from 'lucide-react'
import type { Database } from '#/core/backend/database'
import { formatDateTime } from '#/core/days'
import { Badge, type Tone } from '#/core/ui/Badge'
import { classes } from '#/core/ui/classes'
import { Disclosure } from '#/core/ui/Disclosure'
import { Loaded } from '#/core/ui/Loaded'
import { useSellers } from '../../campaigns/useSellers'
import { fraudAttemptsQuery } from './serialQueries'

type FraudAttempt = Database['public']['Tables']['motivation_fraud_attempts']['Row']

/**
 * Serves `invalid_serial` and also stands in for codes that the table below doesn't know, so a new
 * code still gets a sign and a colour.
 */
const OTHER_REASON = { emoji: '⚠', ink: 'text-destructive' }

/**
 * Entries without `ink` keep the normal text colour. The keys are plain strings, so the compiler
 * won't report a code that is absent here.
 */
const FRAUD_REASON_STYLES: Record<string, { emoji: string; ink?: string }> = {
  serial_not_exists: { emoji: '❌', ink: 'text-destructive' },
  serial_duplicate: { emoji: '🔁', ink: 'text-warning' },
  motiv_finished: { emoji: '🏁' },
  motiv_paused: { emoji: '⏸', ink: 'text-gold-ink' },
  wrong_branch: { emoji: '🏢', ink: 'text-destructive' },
  expired: { emoji: '⏰', ink: 'text-destructive' },
  not_started: { emoji: '⏳', ink: 'text-gold-ink' },
  sold_out: { emoji: '📦' },
  campaign_missing: { emoji: '❓', ink: 'text-destructive' },
  invalid_serial: OTHER_REASON,
}

/** From this many on it is no slip of the finger any more. */
const MANY = 4

/**
 * 0 is green, 1 to 3 are yellow, 4 and more are red.
 */
function countBadge(count: number): { sign: string; tone: Tone } {
  if (count === 0) return { sign: '🟢', tone: 'success' }
  return count < MANY ? { sign: '🟡', tone: 'gold' } : { sign: '🔴', tone: 'destructive' }
}

/** Who tried to sell what could not be sold. */
export function FraudAttempts({ campaignId }: { campaignId: string }) {
  const attempts = useQuery(fraudAttemptsQuery(campaignId))
  // Undefined until the attempts have been read, which hides the badge; a 0 here would show green
  // too early. The query stops at the newest 100, so the count doesn't go beyond that.
  const count = attempts.data?.length
  const badge = count === undefined ? undefined : countBadge(count)
  return (
    <Disclosure
      className="rounded-card"
      title={
        <>
          <TriangleAlert aria-hidden className="mr-1.5 inline size-5 -translate-y-0.5 text-warning" />
          Xavfli sotuv urinishlari
        </>
      }
      end={
        badge && (
          <Badge tone={badge.tone}>
            {badge.sign} {count}
          </Badge>
        )
      }
    >
      <Loaded query={attempts}>
        {(found) =>
          found.length === 0 ? (
            <p className="py-3 text-center text-ink-3">Xavfli urinishlar yo'q ✅</p>
          ) : (
            <ul className="-my-2.5">
              {found.map((attempt) => (
                <AttemptRow key={attempt.id} attempt={attempt} />
              ))}
            </ul>
          )
        }
      </Loaded>
    </Disclosure>
  )
}

function AttemptRow({ attempt }: { attempt: FraudAttempt }) {
  const { name } = useSellers()(attempt.employee_id)
  // The formatted text is split at the space into day and time. The empty defaults keep `slice`
  // below from meeting undefined, and the row shows the first five characters of the day.
  const [day = '', time = ''] = formatDateTime(attempt.created_at).split(' ')
  // An unknown code finds nothing in the table and falls back to the common look.
  const { emoji, ink } = FRAUD_REASON_STYLES[attempt.reason_code] ?? OTHER_REASON
  return (
    <li className="flex gap-3 border-t py-2.5 first:border-t-0">
      <p className="w-11 shrink-0 text-ink-3 text-sm">
        {day.slice(0, 5)}
        <br />
        {time}
      </p>
      <div className="min-w-0 wrap-anywhere">
        <p className="font-semibold">
          {name}
          {attempt.attempted_serial !== null && <span className="text-gold-ink"> №{attempt.attempted_serial}</span>}
        </p>
        <p className={classes('text-sm', ink)}>
          {emoji} {attempt.reason}
        </p>
      </div>
    </li>
  )
}
