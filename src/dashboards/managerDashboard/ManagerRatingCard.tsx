/*
 * Shows the manager's score as a number, a bar and six tiles, one for each part of it. The query
 * is run by the caller and passed in whole, so that the card can also offer another try when it
 * fails. Colours, emoji and label come with the data; only the names, icons and maxima of the
 * parts are set here.
 */
import { Award, CalendarCheck, ClipboardList, Gift, type LucideIcon, PackageX, UserCheck, Users } from 'lucide-react'
import { classes } from '#/core/ui/classes'
import { FailedState } from '#/core/ui/FailedState'
import type { useManagerRating } from './managerRating'

/**
 * The maxima add up to 100 (30 + 20 + 20 + 15 + 10 + 5), which fits the bar, where the score is
 * used as a percentage. They are only printed and limit no value, so they must agree with how the
 * parts are scored. `as const` keeps each `part` a literal, so that it can be used as a key of
 * `data.parts`.
 */
const PARTS = [
  { part: 'teamManagement', icon: Users, label: 'Xodim boshqaruvi', max: 30, tone: 'text-primary' },
  { part: 'branchDiscipline', icon: CalendarCheck, label: 'Filial intizomi', max: 20, tone: 'text-success' },
  { part: 'expiredControl', icon: PackageX, label: "Muddati o'tgan nazorat", max: 20, tone: 'text-destructive' },
  { part: 'reports', icon: ClipboardList, label: 'Hisobotlar', max: 15, tone: 'text-violet' },
  { part: 'teamActivity', icon: UserCheck, label: 'Xodimlar faolligi', max: 10, tone: 'text-teal' },
  { part: 'motivSrog', icon: Gift, label: 'Motiv / muddati yaqin', max: 5, tone: 'text-gold-ink' },
] as const

/** How well the manager has led his branch this month, and what that is made of. */
export function ManagerRatingCard({ rating }: { rating: ReturnType<typeof useManagerRating> }) {
  const { data, isError, isFetching, refetch } = rating
  // Data is asked for first, then the error: a failed refresh leaves the last score in place, and
  // the retry appears only when there is nothing to show. The minimum height keeps the card from
  // jumping much between waiting, failure and score. The bar clips whatever goes past its end.
  return (
    <section className={classes('flex min-h-72 flex-col gap-3 rounded-card p-4', data?.bgColor ?? 'border bg-surface')}>
      <h2 className="flex items-center gap-2">
        <Award aria-hidden className={classes('size-5 shrink-0', data?.color)} /> Menejer reytingi (joriy oy)
      </h2>
      {data ? (
        <>
          <div className="flex items-center gap-4">
            <span className={classes('font-bold text-4xl', data.color)}>{data.score}</span>
            <div className="min-w-0">
              <p className={classes('font-semibold', data.color)}>
                {data.emoji} {data.label}
              </p>
              <p className="text-ink-2 text-sm">Jamoa o'rtachasi: {data.raw.teamAvg} ball</p>
            </div>
          </div>
          <span aria-hidden className={classes('block h-2 overflow-hidden rounded-full bg-ink/10', data.color)}>
            <span className="block h-full rounded-full bg-current" style={{ width: `${data.score}%` }} />
          </span>
          <dl className="tiles sm:tiles-3">
            {PARTS.map(({ part, ...shown }) => (
              <ManagerRatingPart key={part} value={data.parts[part]} {...shown} />
            ))}
          </dl>
        </>
      ) : isError ? (
        <FailedState onRetry={() => void refetch()} busy={isFetching} className="m-auto" />
      ) : (
        <p className="m-auto text-ink-3">Hisoblanmoqda...</p>
      )}
    </section>
  )
}

type ManagerRatingPartProps = { icon: LucideIcon; label: string; value: number; max: number; tone: string }

/**
 * A `dt` has to come before its `dd` in the markup, yet the figure is to stand on top, so the
 * column is reversed. In a reversed column `justify-end` means the top, which keeps the figures of
 * a row level when one label wraps onto more lines.
 */
function ManagerRatingPart({ icon: Icon, label, value, max, tone }: ManagerRatingPartProps) {
  return (
    <div className="flex min-w-0 flex-col-reverse justify-end rounded-field bg-surface/85 px-3 py-2">
      <dt className="text-ink-2 text-xs wrap-anywhere">{label}</dt>
      <dd className={classes('flex items-center gap-1.5 font-bold', tone)}>
        <Icon aria-hidden className="size-4 shrink-0" /> {value}/{max}
      </dd>
    </div>
  )
}
