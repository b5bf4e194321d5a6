import { AlarmClock, LogOut, UserCheck } from 'lucide-react'
import { useMemo } from 'react'
import { formatDateDmy, formatYmd } from '#/core/days'
import { Badge } from '#/core/ui/Badge'
import { Records } from '#/core/ui/Records'
import { StatCard } from '#/core/ui/StatCard'
import { attendanceSummaryCounts } from '../attendanceStatus'
import { SuspiciousDaysCard } from '../control/SuspiciousDaysCard'
import { useMinuteClock } from '../useMinuteClock'
import { dailyWorkSummary, formatHoursMinutes } from '../workHours'
import { type HistorySession, staffNames } from './attendanceQueries'

/** What the director and a manager see of their people's period. */
export function StaffSummary({ sessions }: { sessions: HistorySession[] }) {
  const { keldi, kechikdi, autoKetdi } = attendanceSummaryCounts(sessions)
  return (
    <>
      <div className="tiles tiles-3 *:min-w-min">
        <StatCard title="Keldi" value={keldi} icon={UserCheck} color="success" />
        <StatCard title="Kechikdi" value={kechikdi} icon={AlarmClock} color="destructive" />
        <StatCard title="Avto-chiqish" value={autoKetdi} icon={LogOut} color="warning" />
      </div>
      <SuspiciousDaysCard rows={sessions} />
      {sessions.length > 0 && <DailyHours sessions={sessions} />}
    </>
  )
}

function DailyHours({ sessions }: { sessions: HistorySession[] }) {
  const names = staffNames(sessions)
  const days = useDailyHours(sessions).map((day) => ({ ...day, id: `${day.user_id}|${day.day}` }))
  return (
    <Records
      title="Kunlik jami ish soati"
      rows={days}
      first={5}
      card={({ user_id, day, creditedMinutes, isSuspicious }) => (
        <div className="flex items-center justify-between gap-3">
          <p className="min-w-0">
            <span className="block font-semibold wrap-anywhere">{names.get(user_id)}</span>
            <span className="block text-ink-3 text-sm">{formatDateDmy(day)}</span>
          </p>
          <p className="flex flex-wrap items-center justify-end gap-2 font-semibold">
            {isSuspicious && <Badge tone="destructive">Haqiqiy emas</Badge>}
            <span className="amount">{formatHoursMinutes(creditedMinutes)}</span>
          </p>
        </div>
      )}
    />
  )
}

/** Every minute only the days that still grow are counted anew: a month of sixty people would stop an old phone. */
function useDailyHours(sessions: HistorySession[]) {
  const { ended, since, recent } = useMemo(() => splitDays(sessions), [sessions])
  const now = useMinuteClock()
  const growing = dailyWorkSummary(recent, new Date(now)).filter(({ day }) => day >= since)
  return [...growing, ...ended]
}

/** The days that no clock changes any more, and the sessions that the others are made of. */
function splitDays(sessions: HistorySession[]) {
  const open = sessions.filter((session) => !session.ketdim_vaqt)
  const all = dailyWorkSummary(sessions)
  if (open.length === 0) return { ended: all, since: '', recent: [] }
  const since = formatYmd(new Date(Math.min(...open.map(({ keldim_vaqt }) => Date.parse(keldim_vaqt)))))
  const recent = sessions.filter(({ ketdim_vaqt }) => !ketdim_vaqt || formatYmd(new Date(ketdim_vaqt)) >= since)
  return { ended: all.filter(({ day }) => day < since), since, recent }
}
