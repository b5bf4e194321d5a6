/*
 * Checks the spoken form of the assistant's messages, one row for each case, with the message on
 * the left and the exact sentence on the right.
 */
import { expect, test } from 'vitest'
import type { AnswerData, AssistantAnswer } from '../assistantAnswer'
import type { AgentContent } from '../panel/panelMessage'
import { toSpeakableText } from './speakableText'

/**
 * Four such lines go into the confirmation below and three are spoken, so "d" is missing from the
 * result.
 */
const line = (label: string) => ({ label, value: '1' })
const data = (state: AssistantAnswer): AgentContent => ({ state, queryId: '', text: '' })
/**
 * The total silences an ordinary summary, but not one that begins with "Aslida"; without a total
 * two sentences are spoken. "3.5" must stay in one piece.
 */
const ok = (answer: Partial<AnswerData>) => data({ status: 'ok', data: { type: 'sales', title: 'Savdo', ...answer } })
const total = { label: 'Jami', value: 2_000_000, currency: "so'm" }

test.each<[AgentContent, string]>([
  [{ ask: { text: 'Qaysi filial?' } }, 'Qaysi filial?'],
  [{ confirm: { title: 'Xarajat', lines: ['a', 'b', 'c', 'd'].map(line) } }, 'Xarajat. a: 1. b: 1. c: 1. Tasdiqlaysizmi?'],
  [{ done: { title: 'Xarajat yozildi' } }, 'Bajarildi. Xarajat yozildi.'],
  [{ info: '✅  Yozildi' }, 'Yozildi'],
  [{ help: { title: "Xodim qo'shish", text: 'Sahifani oching' } }, "Xodim qo'shish. Sahifani oching"],
  [data({ status: 'empty', message: "Savdo yo'q" }), "Savdo yo'q"],
  [data({ status: 'error' }), ''],
  [ok({ total, summary: "O'sish bor. Yaxshi." }), "Savdo. Jami: 2000000 so'm."],
  [ok({ total, summary: 'Aslida 3.5 mln! Yaxshi.' }), "Savdo. Jami: 2000000 so'm. Aslida 3.5 mln!"],
  [ok({ summary: 'Bir. Ikki? Uch.' }), 'Savdo. Bir. Ikki?'],
])('%j is spoken as "%s"', (message, text) => {
  expect(toSpeakableText(message)).toBe(text)
})
