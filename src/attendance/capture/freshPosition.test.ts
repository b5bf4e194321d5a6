import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type FixProgress, getFreshPosition, isAcceptable, nextMode } from './freshPosition'

type Answer = { metres: number; after?: number } | { code: number; after?: number }
let asked: PositionOptions[]

/** The phone's answers, one after another; the last one again and again. */
function answerWith(...answers: Answer[]) {
  const getCurrentPosition = (done: (position: object) => void, fail: (error: object) => void, options: PositionOptions) => {
    const answer = answers[Math.min(asked.length, answers.length - 1)] as Answer
    asked.push(options)
    const coords = { latitude: 41, longitude: 69, accuracy: 'metres' in answer ? answer.metres : 0 }
    setTimeout(() => ('metres' in answer ? done({ coords, timestamp: 1 }) : fail(answer)), answer.after ?? 100)
  }
  vi.stubGlobal('navigator', { geolocation: { getCurrentPosition } })
}

beforeEach(() => {
  asked = []
  vi.useFakeTimers()
})
afterEach(() => vi.useRealTimers())

async function locate(budgetMs = 22_000) {
  const reports: FixProgress[] = []
  const fix = getFreshPosition({ budgetMs, onProgress: (progress) => reports.push(progress) }).catch((error) => error)
  await vi.runAllTimersAsync()
  return { ...(await fix), seconds: Math.round((reports.at(-1)?.elapsedMs ?? 0) / 1000), reports }
}

test('a good fix ends the search at once', async () => {
  answerWith({ metres: 30 })
  const { accuracy, reports } = await locate()
  expect([accuracy, asked.length, reports.map((report: FixProgress) => report.good)]).toEqual([30, 1, [false, true]])
})

test('the best of the weak ones is the answer when the budget is spent, also while a reading runs', async () => {
  answerWith({ metres: 80 }, { metres: 60 }, { metres: 70, after: 60_000 })
  expect(await locate()).toMatchObject({ accuracy: 60, seconds: 22, source: 'web' })
})

test('without any fix the phone may answer an older one', async () => {
  answerWith({ code: 3, after: 15_000 }, { code: 3, after: 10_000 }, { code: 3 }, { metres: 40 })
  expect(await locate()).toMatchObject({ accuracy: 40, cached: true, mode: 'network' })
  expect(asked.at(-1)).toMatchObject({ maximumAge: 120_000, enableHighAccuracy: false })
})

test('a refusal is told as such, without more tries', async () => {
  answerWith({ code: 1 })
  expect(await locate()).toMatchObject({ code: 1 })
  expect(asked).toHaveLength(3)
})

test('after twelve seconds every other try asks the network, and 100 metres are accepted', () => {
  expect([nextMode(11_999, 2), nextMode(12_000, 2), nextMode(12_000, 3)]).toEqual(['gps', 'network', 'gps'])
  const fix = { latitude: 0, longitude: 0, source: 'web', mode: 'network', cached: false, timestamp: 0 } as const
  expect([100, 100.5].map((accuracy) => isAcceptable({ ...fix, accuracy }))).toEqual([true, false])
})
