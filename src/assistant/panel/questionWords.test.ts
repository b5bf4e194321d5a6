/*
 * Checks the word overlap that marks a repeated question and the topic guess. "Shu oy savdo" after
 * "Bugungi savdo" shares one of two counted words, exactly the 0.5 that suffices.
 */
import { expect, test } from 'vitest'
import { guessAiTopic, isSimilarQuestion } from './questionWords'

test.each([
  ['Shu oy savdo', 'Bugungi savdo', true],
  ['kelmadi kim bugun?', 'Bugun kim kelmadi', true],
  ['Bugungi xarajat qancha', 'Distribyutorlar qarzi', false],
  ['bu oy', 'bu oy', false],
])('"%s" after "%s"', (text, earlier, isSimilar) => {
  // "bu oy" fails even against itself: both words are too short to count.
  expect(isSimilarQuestion(text, earlier)).toBe(isSimilar)
})

test.each([
  ['Kecha savdo', 'Davomat'],
  ['Postavshik keldimi', 'Qarzlar'],
  ['Yangi hodim', 'Xodimlar'],
  ['Salom', ''],
])('"%s" seems to be about "%s"', (question, topic) => {
  expect(guessAiTopic(question)).toBe(topic)
})
