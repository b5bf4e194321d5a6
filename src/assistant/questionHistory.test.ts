/*
 * Runs the question history against the real localStorage, with only the signed-in user replaced.
 * The cases cover order and length, the change of account, and a store that cannot be read or
 * written.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { forgetQuestionHistory, readQuestionHistory, recordQuestion } from './questionHistory'

/**
 * Hoisted because the mock factory runs before the module body; changing `user` later switches the
 * account.
 */
const session = vi.hoisted(() => ({ user: 'aziza' }))
vi.mock('#/core/backend/storedSession', () => ({ readStoredSessionUser: () => ({ id: session.user }) }))

beforeEach(async () => {
  session.user = 'aziza'
  // Also clears the list held in memory, which would otherwise outlive a test with a failed write.
  await forgetQuestionHistory()
})

test('the last ten questions are kept, each once', () => {
  // Question 11 pushes out 1; the second 5 moves to the front.
  for (const number of [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 5]) recordQuestion(`Savol ${number}`)
  const kept = [5, 11, 10, 9, 8, 7, 6, 4, 3, 2].map((number) => `Savol ${number}`)
  expect(readQuestionHistory()).toEqual(kept)
  expect(JSON.parse(localStorage.getItem('qx_ai_history') ?? '')).toEqual(kept)
})

test('another account never gets them, and they go at the sign-out', async () => {
  recordQuestion('Alining qarzi')
  session.user = 'bobur'
  expect(readQuestionHistory()).toEqual([])
  recordQuestion('Bugungi savdo')
  expect(readQuestionHistory()).toEqual(['Bugungi savdo'])
  await forgetQuestionHistory()
  expect(readQuestionHistory()).toEqual([])
  expect(localStorage.getItem('qx_ai_history')).toBeNull()
})

test('a full or spoiled store keeps nobody from asking', () => {
  // No owner is stored here, so the read passes the owner check and reaches the broken text.
  localStorage.setItem('qx_ai_history', '{broken')
  expect(readQuestionHistory()).toEqual([])
  vi.spyOn(localStorage, 'setItem').mockImplementationOnce(() => {
    throw new Error('full')
  })
  recordQuestion('Bugungi savdo')
  expect(readQuestionHistory()).toEqual(['Bugungi savdo'])
})
