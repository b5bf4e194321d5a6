import { expect, test } from 'vitest'
import { figureParts } from './figureParts'

test.each([
  { value: 1_250_000, parts: { digits: '1\u00a0250\u00a0000', unit: "so'm", short: '1,25 mln' } },
  { value: 99_999, parts: { digits: '99\u00a0999', unit: "so'm" } },
  { value: "-12\u00a0400\u00a0000 so'm", parts: { digits: '-12\u00a0400\u00a0000', unit: "so'm", short: '-12,4 mln' } },
  { value: 15_500_000_000, parts: { digits: '15\u00a0500\u00a0000\u00a0000', unit: "so'm", short: '15,5 mlrd' } },
  { value: 155_500, parts: { digits: '155\u00a0500', unit: "so'm" } },
  { value: "128 mlrd so'm", parts: { digits: '128 mlrd', unit: "so'm" } },
  { value: '3 / 5', parts: { digits: '3 / 5' } },
  { value: undefined, parts: { digits: '...' } },
])('$value is shown as $parts', ({ value, parts }) => {
  expect(figureParts(value, "so'm")).toEqual(parts)
  if (value !== undefined) expect(figureParts(value, "so'm", true)).toEqual({ digits: '••• •••' })
})
