import { expect, test } from 'vitest'
import { describePermissions } from '../locationAccuracy'
import { permissionItems } from './permissionItems'
import { phoneMakerGuide } from './phoneMakers'
import { bubbleDiagnosticsText, shiftJournalText } from './phoneReports'

const granted = { platform: 'android', foreground: 'granted', background: 'granted', precise: true, notifications: 'granted' } as const

test.each([
  [{ platform: 'web', background: 'unsupported', precise: null, notifications: null }, false, ['fg done']],
  [{}, false, ['fg done', 'bg done', 'notif done', 'battery info openSettings']],
  [{ background: 'prompt' }, true, ['fg done', 'notif done']],
  [
    { foreground: 'denied', background: 'prompt', notifications: 'denied' },
    false,
    ['fg warn openSettings', 'bg info', 'notif warn openNotificationSettings', 'battery info openSettings'],
  ],
  [
    { platform: 'ios', background: 'denied', precise: false, notifications: 'denied' },
    false,
    ['fg done', 'bg warn openSettings', 'notif info askNotifications', 'precise warn openSettings'],
  ],
] as const)('a phone with %j shows %#', (facts, foregroundOnly, expected) => {
  const items = permissionItems(describePermissions({ ...granted, ...facts }), foregroundOnly)
  expect(items.map(({ key, state, action }) => [key, state, action].filter(Boolean).join(' '))).toEqual(expected)
})

test.each([
  ['Redmi', 'Xiaomi / Redmi / Poco'],
  ['HONOR 9X', 'Huawei / Honor'],
  ['OnePlus', 'Oppo / Vivo / Realme'],
  ['Google', 'Android'],
])('%s phones get the guide for %s', (manufacturer, title) => {
  expect(phoneMakerGuide(manufacturer).title).toBe(title)
})

test('the reports say what an older service leaves out', () => {
  const noon = Date.parse('2026-09-10T12:00:05+05:00')
  expect(bubbleDiagnosticsText({ canDrawOverlays: true, manufacturer: 'Xiaomi', lastShowAttemptAt: noon }).split('\n')).toEqual([
    'Ekran ustida belgi — diagnostika',
    "Manifestda ruxsat: yo'q",
    'canDrawOverlays: ha',
    "Smena xizmati ishlayapti: yo'q",
    "Smena ochiq: yo'q",
    'Belgi yoqilgan (sozlama): ha',
    "Belgi ekranda: yo'q",
    "Ilova oldingi planda: yo'q",
    'Oxirgi urinish: 10.09, 12:00:05',
    'Oxirgi xato: —',
    'Qurilma: Xiaomi  (SDK ?)',
  ])
  const logs = ['eski', 'yangi'].map((msg) => ({ t: noon, tag: 'hb', msg }))
  const journal = shiftJournalText({ logs, queueOldestAt: 0, lastHeartbeats: [{ at: noon, code: 200, source: 'alarm' }] }).split('\n')
  expect(journal[6]).toBe('Navbat: 0 · Eng eski: —')
  expect(journal.slice(8)).toEqual([
    '10.09, 12:00:05 HTTP 200 · alarm',
    "Token yaroqsiz: yo'q",
    '10.09, 12:00:05 [hb] yangi',
    '10.09, 12:00:05 [hb] eski',
  ])
})
