import { expect, test } from 'vitest'
import { gradientOf, initialsOf } from './initials'

test.each([
  ['dilnoza', 'D'],
  ['  Dilnoza   Karimova  Aliyevna ', 'DK'],
  ['', '?'],
  ['  ', '?'],
])('"%s" gives "%s"', (name, initials) => {
  expect(initialsOf(name)).toBe(initials)
})

// Worked out by hand: 0, 3105 and 5129170667, where only the shift is cut to 32 bits.
test.each([
  ['', '#e11d48'],
  ['ab', '#b45309'],
  ['Dilnoza Karimova', '#a21caf'],
])('the colours of "%s" begin with %s', (name, colour) => {
  expect(gradientOf(name)).toContain(colour)
})
