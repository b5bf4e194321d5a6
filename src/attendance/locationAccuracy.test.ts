import { expect, test } from 'vitest'
import { describePermissions } from './locationAccuracy'

const granted = { platform: 'android', foreground: 'granted', background: 'granted', precise: true, notifications: 'granted' } as const

test.each([
  [{}, 'granted', 'Joylashuvga ruxsat berilgan', 0],
  [{ background: 'prompt' }, 'restricted_while_in_use', 'Fon kuzatuvi uchun ruxsat to‘liq emas', 4],
  [{ platform: 'ios', background: 'denied' }, 'restricted_while_in_use', '«Har doim» ruxsati berilmagan', 4],
  [{ platform: 'web', background: 'unsupported' }, 'granted', 'Joylashuvga ruxsat berilgan', 0],
  [{ platform: 'ios', foreground: 'denied' }, 'denied', 'Joylashuvga ruxsat berilmagan', 3],
  [{ foreground: 'prompt' }, 'prompt', 'Davomat uchun joylashuvga ruxsat kerak', 0],
] as const)('%j is %s', (facts, state, title, steps) => {
  const status = describePermissions({ ...granted, ...facts })
  expect([status.state, status.title, status.steps.length]).toEqual([state, title, steps])
})

test.each([
  ['ios', 'Sozlamalar → Maxfiylik va xavfsizlik → Joylashuv xizmatlari — yoqing'],
  ['android', 'Telefon sozlamalari → Joylashuv (Location) — yoqing'],
] as const)('%s tells where its location service is switched on', (platform, step) => {
  expect(describePermissions({ ...granted, platform }, true)).toMatchObject({ state: 'gps_off', steps: expect.arrayContaining([step]) })
})
