import { useQuery } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { queryKeys } from '#/core/query/queryKeys'
import { tashkentTime } from '#/core/tashkent'
import { Badge } from '#/core/ui/Badge'
import { isLocalSession } from '../capture/queueStore'
import { classifyTrackingSignal } from '../trackingSignal'
import { useMinuteClock } from '../useMinuteClock'

type AttendanceRow = Database['public']['Tables']['attendance']['Row']
type SignalRow = Pick<AttendanceRow, 'keldim_vaqt'> &
  Partial<Pick<AttendanceRow, 'last_fix_at' | 'signal_state' | 'last_ping_at' | 'last_heartbeat_at'>>
type HeartbeatRow = Pick<AttendanceRow, 'native_hb_at' | 'hb_battery_pct' | 'bubble_active'>

const ANSWERS_WITHIN_MS = 5 * 60_000
const ALIVE_WITHIN_MS = 3 * 60_000

const STATES = {
  ok: { text: 'Signal: yaxshi', tone: 'success' },
  weak: { text: 'Signal: zaif (hududda)', tone: 'warning' },
  lost: { text: 'Signal: yo‘q', tone: 'destructive' },
} as const

/** Whether the position of somebody at work can be trusted. `detailed` also tells a phone without a signal from a dead application. */
export function SignalStatusChip({ s, detailed = false, className }: { s: SignalRow; detailed?: boolean; className?: string }) {
  const now = useMinuteClock()
  const state = classifyTrackingSignal(s, now)
  const isAnswering = now - Date.parse(s.last_ping_at ?? s.last_heartbeat_at ?? s.keldim_vaqt) < ANSWERS_WITHIN_MS
  const lostText = isAnswering ? 'Signal yo‘q · ilova ishlayapti' : 'Ilova javob bermayapti'
  return (
    <Badge tone={STATES[state].tone} className={className}>
      <span aria-hidden className="size-2 shrink-0 rounded-full bg-current" />
      {detailed && state === 'lost' ? lostText : STATES[state].text}
    </Badge>
  )
}

/** What the shift service of an Android phone last reported. A session without one shows nothing. */
export function HeartbeatChip({ s: { native_hb_at, hb_battery_pct, bubble_active } }: { s: HeartbeatRow }) {
  const now = useMinuteClock()
  if (!native_hb_at) return null
  const isAlive = now - Date.parse(native_hb_at) < ALIVE_WITHIN_MS
  return (
    <>
      <Badge tone={isAlive ? 'success' : 'destructive'}>
        {isAlive ? 'Ilova tirik · ' : 'Kuzatuv uzilgan · oxirgi '}
        {tashkentTime(native_hb_at)}
        {hb_battery_pct !== null && ` · ${hb_battery_pct}%`}
      </Badge>
      {bubble_active !== null && (
        <Badge tone={bubble_active ? 'neutral' : 'warning'}>{bubble_active ? 'Doiracha yoqiq' : 'Doiracha o‘chiq'}</Badge>
      )}
    </>
  )
}

const READ_EVERY_MS = 60_000

async function readSignal(attendanceId: string): Promise<SignalRow> {
  const columns = 'signal_state, last_fix_at, last_ping_at, last_heartbeat_at, keldim_vaqt, presence_state'
  const { data } = await backendClient.from('attendance').select(columns).eq('id', attendanceId).single().throwOnError()
  return data
}

/** The signal of one's own open session. Until the backend has answered, or knows the session at all, the check-in speaks for it. */
export function LiveSignalStatusChip({ attendanceId, keldimVaqt }: { attendanceId: string; keldimVaqt: string }) {
  const { data } = useQuery({
    queryKey: queryKeys.attendance({ signalOf: attendanceId }),
    queryFn: () => readSignal(attendanceId),
    enabled: !isLocalSession(attendanceId),
    refetchInterval: READ_EVERY_MS,
  })
  return <SignalStatusChip s={data ?? { keldim_vaqt: keldimVaqt }} />
}
