import { useQuery } from '@tanstack/react-query'
import { formatHoursMinutes, workedMinutes } from '#/attendance/workHours'
import { lateMinutes, type WorkTerms } from '#/attendance/workTerms'
import { formatDateDmy } from '#/core/days'
import { tashkentDate, tashkentTime } from '#/core/tashkent'
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { useLastShown } from '#/core/ui/useLastShown'
import { insideRadiusMinutes, type OwnSession } from './mySalary'
import { locationLogsQuery } from './mySalaryQueries'

type DayProps = { sessions: readonly OwnSession[]; terms: WorkTerms; now: Date; userId: string }
type AttendanceDayDialogProps = Omit<DayProps, 'sessions'> & { sessions: readonly OwnSession[] | undefined; onClose: () => void }

/** When the employee came and left on one day. */
export function AttendanceDayDialog({ sessions, onClose, ...day }: AttendanceDayDialogProps) {
  const shown = useLastShown(sessions)
  return (
    <Dialog open={sessions !== undefined} onOpenChange={(open) => !open && onClose()}>
      <DialogContent>{shown && <Day sessions={shown} {...day} />}</DialogContent>
    </Dialog>
  )
}

function Day({ sessions, terms, now, userId }: DayProps) {
  const sessionIds = sessions.map((session) => session.id)
  const logs = useQuery(locationLogsQuery(userId, sessionIds))
  const inArea = logs.data ? formatHoursMinutes(insideRadiusMinutes(logs.data)) : logs.isError ? 'Yuklanmadi' : '…'
  const cameAt = sessions[0]?.keldim_vaqt ?? now
  const lateMin = lateMinutes(cameAt, terms)
  return (
    <>
      <DialogHeader>
        <DialogTitle>{formatDateDmy(tashkentDate(cameAt))}</DialogTitle>
      </DialogHeader>
      <dl>
        {sessions.map((session) => (
          <Line
            key={session.id}
            label={`${tashkentTime(session.keldim_vaqt)} → ${session.ketdim_vaqt ? tashkentTime(session.ketdim_vaqt) : 'hozir ishda'}`}
            value={formatHoursMinutes(workedMinutes([session], now))}
          />
        ))}
        <Line label="Jami ishlagan" value={formatHoursMinutes(workedMinutes(sessions, now))} />
        <Line label="Kechikish" value={lateMin > 0 ? `${lateMin} daqiqa` : "Yo'q"} />
        <Line label="Hududda bo'lgan vaqt" value={inArea} />
      </dl>
    </>
  )
}

function Line({ label, value }: { label: string; value: string }) {
  return (
    <div className="flex justify-between gap-4 border-t py-2.5 first:border-t-0">
      <dt className="text-ink-2">{label}</dt>
      <dd className="font-semibold">{value}</dd>
    </div>
  )
}
