import { useQuery } from '@tanstack/react-query'
import { Camera, ChevronRight, Eye, EyeOff } from 'lucide-react'
import { useNavigate } from 'react-router'
import { isForgotten, nowAtWork, openSessionOf, ownSessionsQuery } from '#/attendance/ownSessions'
import { tashkentDate } from '#/core/tashkent'
import { classes } from '#/core/ui/classes'
import { EmployeeAvatar } from '#/core/ui/EmployeeAvatar'
import { PageTitle } from '#/core/ui/PageTitle'
import { useClock } from '#/core/useClock'
import { describeWorkday, greetingForHour, heroDateText, tashkentDateParts } from './heroTexts'
import { SeasonDecoration } from './season/SeasonDecoration'
import { SEASON_BACKGROUNDS, SEASON_HAS_GROUND, seasonOf } from './season/seasons'

type EmployeeHeroProps = {
  name: string
  subtitle: string
  avatarUrl: string | null
  userId: string
  hidden: boolean
  onToggleHidden: () => void
  onAvatarClick: () => void
}

/** The one dark card of the page: who it is, and where his day stands, in the colours of the season. */
export function EmployeeHero({ name, subtitle, avatarUrl, userId, hidden, onToggleHidden, onAvatarClick }: EmployeeHeroProps) {
  const now = useClock()
  const season = seasonOf(now)
  const greeting = greetingForHour(tashkentDateParts(now).hour)
  const firstName = name.trim().split(/\s+/)[0] || name
  const HideIcon = hidden ? EyeOff : Eye
  return (
    <section
      aria-label="Xodim paneli sarlavhasi"
      className={classes(
        'relative overflow-hidden rounded-sheet px-4 pt-2 text-white [text-shadow:0_0_3px_rgb(14_27_51/0.6)] [&_:focus-visible]:outline-white',
        SEASON_HAS_GROUND[season] ? 'pb-6' : 'pb-3.5',
      )}
      style={{ background: SEASON_BACKGROUNDS[season] }}
    >
      <SeasonDecoration season={season} />
      {/* No word lies on the sun. */}
      <p className={classes('relative flex min-h-6 items-center gap-2 text-sm', season === 'summer' && 'pr-12')}>
        <greeting.icon aria-hidden className="size-4.5 shrink-0" />
        {greeting.text} · {heroDateText(now)}
      </p>
      <div className="relative mt-1 flex items-center gap-3.5">
        <button type="button" onClick={onAvatarClick} className="relative shrink-0 rounded-full">
          <span className="sr-only">Rasm yoki avatar yuklash</span>
          <span aria-hidden>
            <EmployeeAvatar name={name || '?'} avatarUrl={avatarUrl} size="md" className="ring-2 ring-white/60" />
          </span>
          <span className="absolute -right-1 -bottom-0.5 grid size-5.5 place-items-center rounded-full bg-surface text-ink">
            <Camera aria-hidden className="size-3.5" />
          </span>
        </button>
        <div className="min-w-0 flex-1">
          <PageTitle>Bosh sahifa</PageTitle>
          <h1 className="truncate font-bold text-2xl tracking-tight">{firstName}</h1>
          <p className="wrap-anywhere text-sm">{subtitle}</p>
        </div>
        <button
          type="button"
          aria-label={hidden ? "Summalarni ko'rsatish" : 'Summalarni yashirish'}
          onClick={onToggleHidden}
          className="-mr-2 grid size-11 shrink-0 place-items-center"
        >
          <span className="grid size-9 place-items-center rounded-full bg-ink/30">
            <HideIcon aria-hidden className="size-5" />
          </span>
        </button>
      </div>
      <Workday userId={userId} now={now} />
    </section>
  )
}

const DOTS = { on: 'animate-breathe bg-[#5ee2a8]', done: 'bg-[#9fd4ff]', none: 'bg-[#ffc04d]' }

/** Whether he is at work, and for how long today. */
function Workday({ userId, now }: { userId: string; now: number }) {
  const navigate = useNavigate()
  const { data: sessions, isError } = useQuery(ownSessionsQuery(userId, tashkentDate(now)))
  const day =
    sessions &&
    describeWorkday(
      sessions.filter((session) => session.ketdim_vaqt || !isForgotten(session, now)),
      nowAtWork(openSessionOf(sessions), now),
    )
  return (
    <button
      type="button"
      onClick={() => navigate('/attendance')}
      className="relative mt-2 flex min-h-12 w-full items-center gap-2.5 rounded-xl bg-ink/40 px-3 py-1 text-left"
    >
      <span aria-hidden className={classes('size-2.5 shrink-0 rounded-full ring-4 ring-white/20', day ? DOTS[day.tone] : 'bg-white/40')} />
      <span className="min-w-0 flex-1">
        <span className="block font-semibold leading-5 tracking-tight">{day?.title ?? 'Davomat'}</span>
        <span className="block text-sm">{day?.line ?? (isError ? "Ma'lumot yuklanmadi" : '...')}</span>
      </span>
      <ChevronRight aria-hidden className="size-5 shrink-0" />
    </button>
  )
}
