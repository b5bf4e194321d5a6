import { expect, test } from 'vitest'
import { callOnce } from './callOnce'

/** A backend whose answers can get lost, before or after it has booked the amount. */
function startBackend() {
  const rows: number[] = []
  const lost = { before: false, after: false }
  const book = callOnce({
    traces: async (amount: number) => {
      const own = rows.filter((row) => row === amount)
      return { count: own.length, data: own.slice(0, 1) }
    },
    call: async (amount: number) => {
      if (lost.before) throw new Error('network')
      rows.push(amount)
      if (lost.after) throw new Error('network')
      return 'booked'
    },
  })
  return { rows, lost, book }
}

test('what has arrived without an answer is not sent again, also when it was corrected since', async () => {
  const { rows, lost, book } = startBackend()
  expect(await book(5, 'a')).toEqual({ answer: 'booked' })
  lost.after = true
  await expect(book(5, 'b')).rejects.toThrow('network')
  expect(await book(7, 'b')).toEqual({ sent: 5, row: 5 })
  expect(rows).toEqual([5, 5])
})

test('what has not arrived is sent, and the same again is a new one', async () => {
  const { rows, lost, book } = startBackend()
  lost.before = true
  await expect(book(5, 'a')).rejects.toThrow('network')
  lost.before = false
  for (const id of ['a', 'b']) expect(await book(5, id)).toEqual({ answer: 'booked' })
  expect(rows).toEqual([5, 5])
})
