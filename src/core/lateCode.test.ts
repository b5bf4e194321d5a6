import { expect, test, vi } from 'vitest'
import { joinWarmUp, loadInTime, warmUpRouteChunks } from './lateCode'
import { emitLifecycle } from './lifecycle/lifecycle'

test('loads pages, then the dialogs that they bring along, and once the network is back what had failed', async () => {
  vi.useFakeTimers()
  const loaded: string[] = []
  let online = false
  joinWarmUp(async () => {
    loaded.push('page')
    joinWarmUp(async () => loaded.push('its dialog'))
  })
  joinWarmUp(async () => {
    if (!online) throw new TypeError('Failed to fetch dynamically imported module')
    loaded.push('another page')
  })
  joinWarmUp(async () => loaded.push('home'), true)
  warmUpRouteChunks()
  await vi.runAllTimersAsync()
  expect(loaded.splice(0)).toEqual(['home', 'page', 'its dialog'])

  joinWarmUp(async () => loaded.push('dialog of a page opened later'))
  await vi.runAllTimersAsync()
  online = true
  emitLifecycle('online')
  await vi.runAllTimersAsync()
  expect(loaded).toEqual(['dialog of a page opened later', 'another page'])
})

test('what somebody waits for has the network to itself', async () => {
  vi.useFakeTimers()
  const loaded: string[] = []
  let arrive = () => {}
  void loadInTime(() => new Promise<void>((resolve) => (arrive = resolve)))
  joinWarmUp(async () => loaded.push('another page'))
  warmUpRouteChunks()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(loaded).toEqual([])
  arrive()
  await vi.runAllTimersAsync()
  expect(loaded).toEqual(['another page'])
})
