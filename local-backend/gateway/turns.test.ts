import { setTimeout as wait } from 'node:timers/promises'
import { expect, it } from 'vitest'
import { takeTurns } from './turns.ts'

it('lets two at a time of each name, the others in their order, and goes on after a failure', async () => {
  const inTurn = takeTurns(2, 3)
  const begun: string[] = []
  const work = (name: string, number: number) =>
    inTurn(name, async () => {
      begun.push(`${name}${number}`)
      await wait(10 * number)
      if (number === 1) throw new Error('failed')
    }).catch((error: Error) => error.message)
  const answers = [...[1, 2, 3, 4, 5, 6].map((number) => work('a', number)), work('b', 1)]
  expect(begun).toEqual(['a1', 'a2', 'b1'])
  expect(await Promise.all(answers)).toEqual(['failed', undefined, undefined, undefined, undefined, '', 'failed'])
  expect(begun).toEqual(['a1', 'a2', 'b1', 'a3', 'a4', 'a5'])
})
