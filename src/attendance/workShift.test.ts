import { Capacitor } from '@capacitor/core'
import { expect, test, vi } from 'vitest'
import { timeAsked } from '#/device/askUser'
import { WorkShift } from './phonePlugins'
import { nativeNotificationState, requestBatteryOptimizationExemption } from './workShift'

vi.mock('#/device/platform', () => ({ isAndroidApp: () => true }))
vi.mock('./phonePlugins', () => {
  const hang = () => new Promise(() => {})
  const methods = ['checkNotifications', 'requestNotifications', 'isIgnoringBatteryOptimizations', 'requestIgnoreBatteryOptimizations']
  return { WorkShift: Object.fromEntries(methods.map((method) => [method, vi.fn(hang)])) }
})

test('a service that hangs is asked no question that its user would never see', async () => {
  vi.spyOn(Capacitor, 'isPluginAvailable').mockReturnValue(true)
  vi.useFakeTimers()
  const answers = Promise.all([nativeNotificationState(true), requestBatteryOptimizationExemption()])
  await vi.advanceTimersByTimeAsync(4000)
  expect(await answers).toEqual([null, false])
  expect(WorkShift.requestNotifications).not.toHaveBeenCalled()
  expect(timeAsked()).toBe(0)
})
