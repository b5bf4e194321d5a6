/*
 * Pins the edges of the badge text, where 1000 is the first capped count, and the labels by kind,
 * where a status outside the kind's list shows as it is stored.
 */
import { expect, it } from 'vitest'
import { badgeCountText, submissionStatusLabel } from './customerRelations'

it.each([
  [-1, ''],
  [0, ''],
  [999, '999'],
  [1000, '999+'],
])('counts %i unread messages as "%s"', (count, text) => {
  expect(badgeCountText(count)).toBe(text)
})

it.each([
  ['feedback', 'in_progress', 'in_progress'],
  ['complaint', 'in_progress', "Ko'rib chiqilmoqda"],
  ['medicine_request', 'new', '🆕 Yangi'],
  ['question', 'resolved', 'Hal qilindi'],
])('names the state of a %s "%s" as "%s"', (kind, status, label) => {
  expect(submissionStatusLabel(kind, status)).toBe(label)
})
