import { expect, test } from 'vitest'
import { labelStep, mostTelling } from './chartRules'

test.each([
  { what: 'each of a week of bars', count: 7, isBar: true, step: 1 },
  { what: 'each month of a year of bars', count: 12, isBar: true, room: 12, step: 1 },
  { what: 'every second month where twelve have no room', count: 12, isBar: true, room: 9, step: 2 },
  { what: 'every fourth hour', count: 24, isBar: true, room: 12, step: 4 },
  { what: 'every fifth of thirty days', count: 30, isBar: false, room: 7, step: 5 },
  { what: 'every eighth of thirty days in a large font', count: 30, isBar: false, room: 4, step: 8 },
  { what: 'each of six points of a line', count: 6, isBar: false, step: 1 },
])('below a chart stands $what', ({ count, isBar, room, step }) => {
  expect(labelStep(count, isBar, room)).toBe(step)
})

test('a chart begins with the latest value of its first line, or with its highest bars', () => {
  const series = [
    { name: 'Dekabr', values: [5, 9, null, null] },
    { name: 'Noyabr', values: [8, 1, 7, 2] },
  ]
  expect(mostTelling(series, false)).toBe(1)
  expect(mostTelling(series, true)).toBe(0)
})
