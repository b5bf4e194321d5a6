import { renderToStaticMarkup } from 'react-dom/server'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { HeartbeatChip, SignalStatusChip } from './SignalStatusChip'

const now = Date.parse('2026-09-10T12:00:00+05:00')
beforeAll(() => void vi.useFakeTimers({ now }))
afterAll(() => void vi.useRealTimers())

const ago = (minutes: number) => new Date(now - minutes * 60_000).toISOString()
const textOf = (element: React.ReactElement) => renderToStaticMarkup(element).replace(/<[^>]*>/g, '')

test.each([
  [{ keldim_vaqt: ago(6) }, 'Signal: yaxshi'],
  [{ keldim_vaqt: ago(60), last_fix_at: ago(20), signal_state: 'weak' as const, last_ping_at: ago(5) }, 'Ilova javob bermayapti'],
  [{ keldim_vaqt: ago(60), last_fix_at: ago(10), last_ping_at: ago(2) }, 'Signal yo‘q · ilova ishlayapti'],
])('the signal of %j is "%s"', (session, text) => {
  expect(textOf(<SignalStatusChip s={session} detailed />)).toBe(text)
})

test.each([
  [2.9, 0, null, 'Ilova tirik · 11:57 · 0%'],
  [3, null, false, 'Kuzatuv uzilgan · oxirgi 11:57Doiracha o‘chiq'],
])('a heartbeat %d minutes ago reads "%s"', (minutes, hb_battery_pct, bubble_active, text) => {
  expect(textOf(<HeartbeatChip s={{ native_hb_at: ago(minutes), hb_battery_pct, bubble_active }} />)).toBe(text)
})
