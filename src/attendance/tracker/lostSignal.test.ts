import { expect, test, vi } from 'vitest'
import { notify } from '#/core/ui/toast'
import { notifyGpsSignalLost } from './lostSignal'

vi.mock('#/core/backend/settings', () => ({ readSetting: vi.fn(async () => null) }))
vi.mock('../capture/recordAttendance', () => ({ LAST_FIX_KEY: 'signal_last_fix_at' }))

test('warns after eight minutes without a fix, and again after fifteen', async () => {
  const warn = vi.spyOn(notify, 'warning').mockImplementation(() => {})
  const start = Date.now()
  const warned: number[] = []
  for (const minute of [7, 8, 9, 22, 23]) {
    vi.useFakeTimers({ toFake: ['Date'], now: start + minute * 60_000 })
    await notifyGpsSignalLost(start)
    if (warn.mock.calls.length > warned.length) warned.push(minute)
  }
  expect(warned).toEqual([8, 23])
  // The phone's own service has just seen where it is.
  vi.setSystemTime(start + 60 * 60_000)
  await notifyGpsSignalLost(Date.now())
  expect(warn).toHaveBeenCalledTimes(2)
})
