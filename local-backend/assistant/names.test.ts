import { expect, it } from 'vitest'
import { isCalled } from './names.ts'

it('finds a name whose words are written as one, and is soon done with one of thousands of words', () => {
  expect(isCalled(['toshkentfarm'], ['yangi', 'toshkent', 'farm'])).toBe(true)
  expect(isCalled(['toshkentfarm'], Array(2000).fill('farm'))).toBe(false)
})
