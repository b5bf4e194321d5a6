import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { askUser, timeAsked, withinUnaskedTime } from './askUser'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('questions come one after another, and no other limit runs while one is open', async () => {
  const asked: string[] = []
  const ask = (name: string, afterMs: number) => () => {
    asked.push(name)
    return new Promise<string>((resolve) => setTimeout(resolve, afterMs, name))
  }
  const before = timeAsked()
  const notices = askUser('notifications', ask('notices', 20_000))
  const location = askUser('location', ask('location', 10_000))
  const sharing = askUser('notifications', ask('notices again', 0))
  const limited = withinUnaskedTime(new Promise(() => {}), 4000, () => new Error('late')).catch((error) => error.message)

  await vi.advanceTimersByTimeAsync(19_999)
  expect(asked).toEqual(['notices'])
  await vi.advanceTimersByTimeAsync(10_001)
  expect(asked).toEqual(['notices', 'location'])
  expect(await Promise.all([notices, sharing, location])).toEqual(['notices', 'notices', 'location'])
  expect(timeAsked() - before).toBe(30_000)

  const outcome = vi.fn()
  void limited.then(outcome)
  await vi.advanceTimersByTimeAsync(3999)
  expect(outcome).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(outcome).toHaveBeenCalledWith('late')
})

test('a question that nobody answers keeps the next one waiting for a minute at most', async () => {
  const unanswered = askUser('battery', () => new Promise(() => {})).catch(() => 'nobody')
  const next = vi.fn(async () => 'answer')
  const answer = askUser('location', next)
  await vi.advanceTimersByTimeAsync(59_999)
  expect(next).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(await Promise.all([unanswered, answer])).toEqual(['nobody', 'answer'])
})
