type SignalTimes = { last_fix_at?: string | null; keldim_vaqt?: string | null; signal_state?: string | null }

/** The time between two samples of a phone. */
const SAMPLE_EVERY_MS = 5 * 60_000

/** Whether the phone of somebody at work still tells where it is. `warnMinutes`: how late a sample may come. */
export function classifyTrackingSignal(session: SignalTimes, now: number, warnMinutes = 3): 'ok' | 'weak' | 'lost' {
  const since = session.last_fix_at ?? session.keldim_vaqt
  const silence = since ? now - Date.parse(since) : 0
  if (silence > SAMPLE_EVERY_MS + warnMinutes * 60_000 || session.signal_state === 'lost') return 'lost'
  return session.signal_state === 'weak' ? 'weak' : 'ok'
}
