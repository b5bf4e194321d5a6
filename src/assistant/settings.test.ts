/*
 * Checks the calculations behind the assistant's settings and its learning board: the statistics
 * over logs, the parsing of the limit, the key status and the date format. All are plain
 * functions, so nothing is rendered or requested.
 */
import { expect, test } from 'vitest'
import { answerStatistics, type Log, topQuestions } from './glossary/learningBoard'
import { formatAiDateTime, keyStatus, parseLimit } from './settings/aiSettings'

const log = (layer: string, ms: number, question: string | null = null): Log => ({ layer, ms, question })

test('the statistics count answers, the top questions everything that was asked', () => {
  const logs = [
    log('router', 100, 'Savdo '),
    log('cache', 200, '[ovoz]'),
    log('ai', 1700, 'foyda'),
    log('speech', 9000, 'savdo'),
    log('ai', 0),
  ]
  // The speech entry is left out: (100 + 200 + 1700 + 0) / 4 = 500, and two of the four are "ai".
  expect(answerStatistics(logs)).toEqual({ total: 4, shareWithoutAi: 50, shareOfAi: 50, averageMs: 500 })
  expect(answerStatistics([])).toEqual({ total: 0, shareWithoutAi: 0, shareOfAi: 0, averageMs: 0 })
  // "Savdo " and "savdo" count as one question; "[ovoz]" and null count as none.
  expect(topQuestions(logs)).toEqual([
    { text: 'savdo', count: 2 },
    { text: 'foyda', count: 1 },
  ])
})

test('only a limit from 1 to 100 dollars can be saved', () => {
  expect(['', '0', '101', 'x', '7.5', '100'].map(parseLimit)).toEqual([undefined, undefined, undefined, undefined, 7.5, 100])
})

test('a status that nobody knows counts as not tested, and no time is a dash', () => {
  // "toString" exists on every object's prototype, so a plain lookup would find a function instead
  // of a status.
  expect([keyStatus('toString').label, keyStatus('ok').label]).toEqual(['Tekshirilmagan', 'Ulangan'])
  // Built from local parts and read back as local time, so the result holds in any time zone.
  expect([formatAiDateTime(null), formatAiDateTime(new Date(2026, 0, 9, 7, 5).toISOString())]).toEqual(['—', '09/01, 07:05'])
})
