import { clockTime, formatDateDmy, formatYmd, momentOn } from '#/core/days'
import { Badge } from '#/core/ui/Badge'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { useClock } from '#/core/useClock'
import { isNativeShell } from '#/device/platform'
import { getAttendanceMode } from '../attendanceMode'
import { attendanceStatusLabel, reentrySessionIds } from '../attendanceStatus'
import { arrivalByPhone } from '../capture/phoneClock'
import { LiveSignalStatusChip } from '../control/SignalStatusChip'
import { DeviceDiagnostics } from '../deviceGuides/DeviceDiagnostics'
import type { OwnBranch } from '../ownBranch'
import { endableSessionOf, isForgotten, type OwnSession, openSessionOf } from '../ownSessions'
import { formatHoursMinutes, minutesBySession, workedMinutes, workedMsBefore } from '../workHours'
import { LiveDuration } from './LiveDuration'
import type { PositionView } from './usePositionView'

type TodayCardProps = {
  sessions: OwnSession[]
  branch?: OwnBranch
  view: PositionView
}

/** The own day: the running clock, and what was worked before. */
export function TodayCard({ sessions, branch, view }: TodayCardProps) {
  const now = useClock()
  const newest = openSessionOf(sessions)
  const forgotten = isForgotten(newest, now) ? newest : undefined
  const open = forgotten ? undefined : newest
  const endable = endableSessionOf(sessions, now)
  const closed = sessions.filter((session) => session.ketdim_vaqt)
  const minutes = minutesBySession(closed)
  return (
    <Card className="grid gap-3">
      <div className="flex items-center justify-between gap-3">
        <h2>Bugungi davomat</h2>
        {open && <OpenBadge session={open} sessions={sessions} />}
      </div>
      {!open && closed.length === 0 && <p className="text-ink-3 text-sm">Bugun hali belgilanmagan</p>}
      {open && <OpenSession session={open} workedMs={workedMsBefore(open, closed)} view={view} />}
      {closed.length > 0 && (
        <div className="text-sm">
          <p className="text-ink-3">Bugungi seanslar:</p>
          {closed.map((session, position) => (
            <p key={session.id} className="flex flex-wrap items-center gap-x-3 py-1">
              <span className="text-ink-3">#{position + 1}</span>
              <span className="amount">
                {clockTime(session.keldim_vaqt)} — {clockTime(session.ketdim_vaqt ?? '')}
              </span>
              <span className="amount ml-auto font-semibold">{formatHoursMinutes(minutes.get(session.id) ?? 0)}</span>
              {['auto_checkout', 'out_of_zone'].includes(session.status) && <Badge tone="destructive">Avto</Badge>}
            </p>
          ))}
          <p className="flex justify-between border-t pt-2 font-semibold">
            <span>{open ? 'Tugagan seanslar: ' : 'Jami: '}</span>
            <span className="amount">{formatHoursMinutes(workedMinutes(closed))}</span>
          </p>
        </div>
      )}
      {open && view.isClearlyOutside && (
        <p className="text-center text-destructive text-sm">
          {getAttendanceMode() === 'strict'
            ? 'Radius tashqarisida — avtomatik Ketdim ishlaydi'
            : 'Hududdan tashqaridasiz — ketayotgan bo‘lsangiz Ketdim bosing'}
        </p>
      )}
      {forgotten && (
        <p className="text-center text-sm text-warning">
          {formatDateDmy(forgotten.keldim_vaqt)} kuni {clockTime(forgotten.keldim_vaqt)} da kelgansiz, «Ketdim» bosilmagan. Yangi smena
          uchun «Keldim» ni bosing.
        </p>
      )}
      {!newest && endable && (
        <p className="text-center text-sm text-warning">
          Smena {clockTime(endable.ketdim_vaqt ?? '')} da avtomatik yopilgan. Hozirgacha ishlagan bo‘lsangiz, «Ketdim» ni bosing.
        </p>
      )}
      {!newest && isOvertime(sessions, branch, now) && (
        <p className="text-center text-sm text-violet">
          Ish vaqti tugagan. Bu sessiya overtime sifatida hisoblanadi va reytingni oshiradi.
        </p>
      )}
    </Card>
  )
}

function OpenBadge({ session, sessions }: { session: OwnSession; sessions: OwnSession[] }) {
  const { label, tone } = attendanceStatusLabel(session, reentrySessionIds(sessions).has(session.id))
  return <Badge tone={tone}>{label}</Badge>
}

function OpenSession({ session, workedMs, view }: { session: OwnSession; workedMs: number; view: PositionView }) {
  const since = arrivalByPhone(session)
  return (
    <div className="grid gap-2 rounded-card bg-sunken p-4 text-center">
      <div>
        <p className="text-ink-3 text-sm">Bugun jami</p>
        <p className="font-bold text-4xl tracking-tight">
          <LiveDuration since={since} until={view.exitDoneAt} baseMs={workedMs} />
        </p>
      </div>
      <p className="text-ink-2 text-sm">
        Joriy seans: <LiveDuration since={since} until={view.exitDoneAt} /> · Keldi: {clockTime(session.keldim_vaqt)}
      </p>
      {view.exitDoneAt && (
        <p className="text-sm text-warning">
          Ketdim belgilandi: {clockTime(view.exitDoneAt)} — hududdan chiqdingiz.{' '}
          {navigator.onLine ? 'Serverga yuborilmoqda…' : 'Internet qaytganda serverga avtomatik yuboriladi.'}
        </p>
      )}
      <span>
        <LiveSignalStatusChip attendanceId={session.id} keldimVaqt={session.keldim_vaqt} />
      </span>
      <DeviceDiagnostics />
      {isNativeShell() && (
        <Badge tone="success" className="justify-self-center">
          Kuzatuv faol — fon rejimida
        </Badge>
      )}
      <Distance {...view} />
      <p className="text-ink-3 text-xs">Joylashuv har 5 daqiqada kuzatilmoqda</p>
    </div>
  )
}

function Distance({ gpsError, distance, isInside, isClearlyOutside, accuracy }: PositionView) {
  if (gpsError) return <p className="text-destructive text-sm">GPS xato: {gpsError}</p>
  if (distance === null) return <p className="text-ink-3 text-sm">GPS aniqlanmoqda...</p>
  const tone = isInside ? 'text-success' : isClearlyOutside ? 'text-destructive' : 'text-ink-3'
  return (
    <p className={classes('text-sm', tone)}>
      Filialdan: {distance}m {isInside ? '✓' : isClearlyOutside ? '(100m dan uzoq!)' : `— chegara yaqinida (±${accuracy ?? '?'} m)`}
    </p>
  )
}

/** Whether an arrival now would be a second one, after the branch's hours. */
export function isOvertime(sessions: readonly OwnSession[] | undefined, branch: OwnBranch | undefined, now: number): boolean {
  if (!branch?.work_end || !sessions?.some(({ ketdim_vaqt }) => ketdim_vaqt)) return false
  return now > momentOn(formatYmd(new Date(now)), branch.work_end).getTime()
}
