import { expect, test } from 'vitest'
import { countHalfDone, halfDoneKey } from '#/core/halfDone'
import { startWork } from './startWork'

test('a payment left half done counts once, although a slow start has asked for the work twice', () => {
  localStorage.setItem('sb-local-auth-token', JSON.stringify({ user: { id: 'vali' } }))
  localStorage.setItem(halfDoneKey('doctor_payments', 'vali', '1'), 'true')
  startWork()
  startWork()
  expect(countHalfDone()).toBe(1)
})
