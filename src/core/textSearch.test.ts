import { expect, test } from 'vitest'
import { searchFor } from './textSearch'

const CLIENT = ['Malika Yo‘ldosheva', '+998 94 309 19 90', 185_000] as const

test.each([
  ...["yo'ldosh", 'yo‘ldosh', 'yo’ldosh', 'yoʻldosh', 'yoʼldosh', 'yo`ldosh', 'YOLDOSH', 'йўлдош'],
  ...['943091990', '94 309', '998943', '+998943091990', '94309 1990', '185000', ' '],
  ...['yuldosheva malika', 'Malika  Yoldosh'],
])('%s finds her', (typed) => {
  expect(searchFor(typed)(...CLIENT)).toBe(true)
})

test.each(['yoldoshov', '943091991', 'm943', '185 000'])('%s does not', (typed) => {
  expect(searchFor(typed)(...CLIENT)).toBe(false)
})
