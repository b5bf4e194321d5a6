import { expect, test } from 'vitest'
import { addLiveMessage, type ChatMessage, expectGap, type HeldMessages, messagesOf, takeNewestPage, takeOlderPage } from './heldMessages'

const message = (n: number) => ({ id: String(n) }) as ChatMessage
const between = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, i) => message(from + i))
const page = (from: number, to: number) => between(from, to).toReversed()
const numbers = (held?: HeldMessages) => messagesOf(held).map(({ id }) => Number(id))
const range = (from: number, to: number) => between(from, to).map(({ id }) => Number(id))

const opened = takeNewestPage(undefined, page(71, 120))

test('messages of the feed alone are no first page', () => {
  const live = addLiveMessage(addLiveMessage(undefined, message(120)), message(121))
  expect([live.read, live.isCurrent]).toEqual([undefined, false])
  const read = takeNewestPage(live, page(71, 120))
  expect(numbers(read)).toEqual(range(71, 121))
  expect(read).toMatchObject({ isCurrent: true, hasOlder: true })
  expect(addLiveMessage(read, message(121))).toBe(read)
})

test('after a lost connection the pages join, or the newer one takes the place of what is held', () => {
  const gap = addLiveMessage(expectGap(opened), message(180)) // arrives while the newest page is read
  expect(numbers(takeNewestPage(gap, page(120, 169)))).toEqual([...range(71, 169), 180])
  const replaced = takeNewestPage(gap, page(131, 180))
  expect(numbers(replaced)).toEqual(range(131, 180))
  expect(replaced.hasOlder).toBe(true)
})

test('older pages come in front, unless what they belong to was replaced meanwhile', () => {
  const older = takeOlderPage(opened, message(71), page(51, 70))
  expect(numbers(older)).toEqual(range(51, 120))
  expect(older.hasOlder).toBe(false)
  expect(takeOlderPage(takeNewestPage(expectGap(opened), page(200, 249)), message(71), page(21, 70)).read).toHaveLength(50)
})
