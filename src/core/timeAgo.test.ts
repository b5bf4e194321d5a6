/*
 * Checks the wording just below and at each border: minute, hour and day.
 */
import { expect, test } from 'vitest'
import { timeAgo } from './timeAgo'

test.each([
  [0.5, 'hozirgina'],
  [59, '59 daqiqa oldin'],
  [60, '1 soat oldin'],
  [24 * 60, '1 kun oldin'],
])('%s minutes ago in words', (minutes, words) => {
  expect(timeAgo(new Date(0), minutes * 60_000)).toBe(words)
})
