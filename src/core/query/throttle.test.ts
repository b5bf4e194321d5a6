import { afterEach, expect, test, vi } from 'vitest'
import { throttle } from './throttle'

afterEach(() => vi.useRealTimers())

test.each([
  { name: 'a single request', requests: [0], runs: [0] },
  { name: 'a burst', requests: [0, 30, 60, 90, 290], runs: [0, 1200] },
  { name: 'a request after the pause', requests: [0, 1200], runs: [0, 1200] },
  { name: 'a steady stream', requests: [0, 500, 1000, 1500, 2000, 2500], runs: [0, 1200, 2400, 3600] },
])('$name', ({ requests, runs }) => {
  vi.useFakeTimers({ now: 0 })
  const ran: number[] = []
  const { request } = throttle(() => ran.push(Date.now()), 1200, Date.now)
  for (const at of requests) setTimeout(request, at)
  vi.advanceTimersByTime(10_000)
  expect(ran).toEqual(runs)
})

test('a cancelled run does not come', () => {
  vi.useFakeTimers({ now: 0 })
  const task = vi.fn()
  const { request, cancel } = throttle(task, 1200, Date.now)
  request()
  request()
  cancel()
  vi.advanceTimersByTime(10_000)
  expect(task).toHaveBeenCalledTimes(1)
})
