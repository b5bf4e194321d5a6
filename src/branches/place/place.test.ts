/*
 * Checks how typed coordinates are tidied, and which field is blamed for a wrong place.
 */
import { expect, it } from 'vitest'
import { checkPlace, tidyPlace } from './place'

// "0-33.86, 151.2" is a pair pasted behind a 0; it fits no pattern and stays as typed.
it.each([
  ['41.2757, 69.2041', '', '41.2757', '69.2041'],
  ['', ' 41.2757,69.2041\n', '41.2757', '69.2041'],
  ['41,2757, 69,2041', '', '41.2757', '69.2041'],
  ['(41.2757° 69.2041°)', '', '41.2757', '69.2041'],
  ['0-33.86, 151.2', '0', '0-33.86, 151.2', '0'],
  ['-33,86', '151,2', '-33.86', '151.2'],
  ['', '', '', ''],
])('reads the place "%s" and "%s"', (lat, lng, ...tidy) => {
  expect(Object.values(tidyPlace({ lat, lng }))).toEqual(tidy)
})

// "41°16′" is not a number, and NaN fails the range check.
it.each([
  ['', '', []],
  ['41.2757', '69.2041', []],
  ['-90', '-180', []],
  ['412757', '69.2041', ['lat']],
  ['41.2757692041', '', ['lng']],
  ['41.2757', '180.1', ['lng']],
  ['0', '69.2041', ['lat']],
  ['41°16′', '69.2041', ['lat']],
])('checks the place "%s" and "%s"', (lat, lng, wrong) => {
  expect(Object.keys(checkPlace({ lat, lng }))).toEqual(wrong)
})
