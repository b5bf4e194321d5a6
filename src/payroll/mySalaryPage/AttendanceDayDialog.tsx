import { useQuery } from '@tanstack/react-query'
import { formatHoursMinutes } from '#/attendance/workHours'
import { formatDateDmy } from '#/core/days'
import { tashkentTime } from '#/core/tashkent'
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { useLastShown } from '#/core/ui/useLastShown'
import { type AttendanceDay, insideRadiusMinutes } from './mySalary'
import { locationLogsQuery } from './mySalaryQueries'

type AttendanceDayDialogProps = { day: AttendanceDay | undefined; userId: string; onClose: () => void }

/** When the employee came and left on one day. */
export function AttendanceDayDialog({ day, userId, onClose }: AttendanceDayDialogProps) {
  const shown = useLastShown(day)
  return (
    <Dialog open={day !== undefined} onOpenChange={(open) => !open && onClose()}>
      <DialogContent>{shown && <Day day={shown} userId={userId} />}</DialogContent>
    </Dialog>
  )
}

function Day({ day, userId }: { day: AttendanceDay; userId: string }) {
  const sessionIds = day.sessions.map((session) => session.id)
  const logs = useQuery(locationLogsQuery(userId, sessionIds))
  const inArea = logs.data ? formatHoursMinutes(insideRadiusMinutes(logs.data)) : logs.isError ? 'Yuklanmadi' : '…'
  return (
    <>
      <DialogHeader>
        <DialogTitle>{formatDateDmy(day.date)}</DialogTitle>
      </DialogHeader>
      <dl>
        {day.sessions.map((session) => (
          <Line
            key={session.id}
            label={`${tashkentTime(session.in)} → ${session.out ? tashkentTime(session.out) : 'hozir ishda'}`}
            value={formatHoursMinutes(session.minutes)}
          />
        ))}
        <Line label="Jami ishlagan" value={formatHoursMinutes(day.minutes)} />
        <Line label="Kechikish" value={day.lateMin > 0 ? `${day.lateMin} daqiqa` : "Yo'q"} />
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
