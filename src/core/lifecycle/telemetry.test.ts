import { expect, test } from 'vitest'
import { flushAnalyticsEvents, listAnalyticsEvents, putAnalyticsEvent, trackEvent } from './telemetry'

test('keeps the newest thousand events on the device', async () => {
  for (let i = 0; i < 1000; i++)
    await putAnalyticsEvent({ id: `1700000000${String(i).padStart(3, '0')}-x`, name: 'old', ts: i, params: {} })
  await trackEvent('screen_view', { screen: 'app_start', platform: 'of the caller' })
  expect(await flushAnalyticsEvents()).toEqual({ sent: 0, remaining: 1000 })
  const events = await listAnalyticsEvents()
  expect(events[0]?.id).toBe('1700000000001-x')
  expect(events.at(-1)).toMatchObject({ name: 'screen_view', params: { screen: 'app_start', platform: 'web', is_tablet: false } })
})
