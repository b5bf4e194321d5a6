import { TriangleAlert } from 'lucide-react'
import { Link } from 'react-router'
import type { Database } from '#/core/backend/database'
import { clockTime, formatDateDmy } from '#/core/days'
import { useProfilesLite } from '#/core/query/referenceData'
import { Badge } from '#/core/ui/Badge'
import { buttonClasses } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { ShowMoreButton } from '#/core/ui/ShowMoreButton'
import { useRenderLimit } from '#/core/ui/useRenderLimit'
import { dailyWorkSummary, formatHoursMinutes, type WorkDaySummary, type WorkSegment } from '../workHours'

type Session = Pick<Database['public']['Tables']['attendance']['Row'], 'id' | 'user_id' | 'keldim_vaqt' | 'ketdim_vaqt'> & {
  profiles?: { ism: string } | null
}

const DAYS_AT_FIRST = 3

/** The days on which somebody worked longer than anybody can. Without such a day there is no card. */
export function SuspiciousDaysCard({ rows, title = 'Haqiqiy emas' }: { rows: readonly Session[]; title?: string }) {
  const names = new Map(rows.flatMap(({ user_id, profiles }) => (profiles ? [[user_id, profiles.ism]] : [])))
  const days = dailyWorkSummary(rows).filter((day) => day.isSuspicious)
  const { visible, remaining, showMore } = useRenderLimit(days, DAYS_AT_FIRST)
  const { data: profiles = [] } = useProfilesLite({ includeArchived: true })
  if (days.length === 0) return null
  return (
    <Card className="grid gap-3 border-l-3 border-l-destructive">
      <div className="flex items-center gap-2">
        <TriangleAlert aria-hidden className="size-5 shrink-0 text-destructive" />
        <h2 className="flex-1">{title}</h2>
        <Badge tone="destructive">{days.length}</Badge>
      </div>
      <p className="text-ink-3 text-sm">18 soatdan ortiq ishlangan yoki "Ketdim" bosilmagan kunlar — hisobda 18 soatda cheklanadi.</p>
      <ul className="grid gap-2">
        {visible.map((day) => (
          <SuspiciousDay
            key={`${day.user_id}|${day.day}`}
            day={day}
            name={names.get(day.user_id) ?? 'Xodim'}
            profileId={profiles.find((profile) => profile.user_id === day.user_id)?.id}
          />
        ))}
      </ul>
      <ShowMoreButton remaining={remaining} onClick={showMore} step={DAYS_AT_FIRST} />
    </Card>
  )
}

function SuspiciousDay({ day, name, profileId }: { day: WorkDaySummary; name: string; profileId?: string }) {
  const profilePath = profileId && `/employee/${profileId}`
  return (
    <li className="grid gap-2 rounded-field bg-destructive-soft p-3">
      <div className="flex items-start justify-between gap-3">
        <p className="min-w-0">
          <span className="block font-semibold wrap-anywhere">{name}</span>
          <span className="block text-ink-2 text-sm">{formatDateDmy(day.day)}</span>
        </p>
        <p className="shrink-0 text-right">
          <span className="amount block font-bold text-destructive">{formatHoursMinutes(day.totalMinutes)}</span>
          <span className="block text-ink-2 text-sm">Hisobda: {formatHoursMinutes(day.creditedMinutes)}</span>
        </p>
      </div>
      {day.reasons.map((reason) => (
        <p key={reason} className="font-semibold text-destructive text-sm">
          {reason}
        </p>
      ))}
      {day.segments.map((segment) => (
        <p key={`${segment.sessionId}|${segment.start.getTime()}`} className="flex justify-between gap-3 text-sm">
          <span>{describe(segment)}</span>
          <span className="amount shrink-0">{formatHoursMinutes(segment.minutes)}</span>
        </p>
      ))}
      <div className="flex flex-wrap gap-2">
        {profilePath && (
          <Link to={profilePath} className={buttonClasses({ variant: 'outline', size: 'small' })}>
            Profil
          </Link>
        )}
        <Link to="/employee-map" className={buttonClasses({ variant: 'outline', size: 'small' })}>
          Xaritada
        </Link>
      </div>
    </li>
  )
}

function describe({ start, end, open, clippedAtDayEnd, clippedAtDayStart }: WorkSegment): string {
  const until = open ? 'hozir' : clockTime(end.getTime())
  return `${clockTime(start.getTime())} → ${until}${clippedAtDayEnd ? ' (kun oxiri)' : ''}${clippedAtDayStart ? ' (smena davomi)' : ''}`
}
