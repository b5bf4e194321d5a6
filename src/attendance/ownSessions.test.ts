import { expect, test } from 'vitest'
import type { SessionEvent } from './capture/queueStore'
import { type OwnSession, withWaitingEvents } from './ownSessions'

const at = (time: string) => `2026-03-10T${time}:00.000Z`
const row = (id: string, from: string, to?: string): OwnSession => ({
  ...{ id, user_id: 'ali', branch_id: 'b', status: 'normal' },
  ...{ client_event_id: `tap ${id}`, keldim_vaqt: at(from), ketdim_vaqt: to ? at(to) : null },
})
const base = { user_id: 'ali', branch_id: 'b', attempts: 0, synced: 'pending' } as const
const came = (id: string, time: string): SessionEvent => ({
  ...{ ...base, client_event_id: `tap ${id}`, created_at: at(time) },
  ...{ type: 'check_in', payload: { status: 'normal' } },
})
const went = (time: string, attendance_id: string | null = null): SessionEvent => ({
  ...{ ...base, client_event_id: `end ${time}`, created_at: at(time), attendance_id },
  ...{ type: 'check_out', payload: { status: 'normal', auto: false } },
})

const cases: [string, OwnSession[], SessionEvent[], string[]][] = [
  ['a check-in that waits is an open session', [], [came('1', '08:00')], ['08:00 …']],
  ['once its row is there it stands once', [row('1', '08:00')], [came('1', '08:00')], ['08:00 …']],
  ['a departure counts from its tap', [row('1', '08:00')], [went('12:00', '1')], ['08:00 12:00']],
  ['one that the backend knows stays as it is', [row('1', '08:00', '11:00')], [went('12:00', '1')], ['08:00 11:00']],
  ['a whole day without a network', [], [came('1', '08:00'), went('12:00'), came('2', '13:00')], ['08:00 12:00', '13:00 …']],
  ['a departure ends one session only', [row('1', '05:00'), row('2', '08:00', '12:00')], [went('12:00')], ['05:00 …', '08:00 12:00']],
  ['a session that began later is another one', [row('1', '13:00')], [went('12:00')], ['13:00 …']],
]
test.each(cases)('%s', (_, rows, events, expected) => {
  const found = withWaitingEvents(rows, events)
  expect(found.map((session) => `${session.keldim_vaqt.slice(11, 16)} ${session.ketdim_vaqt?.slice(11, 16) ?? '…'}`)).toEqual(expected)
})
