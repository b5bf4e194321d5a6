/*
 * Turns a message into a short text to be read aloud. The kind of message is told by which key it
 * has; what has none of the keys asked for is an answer with a state, where data is shortened to
 * title, total and a little of the summary.
 */
import type { AnswerData } from '../assistantAnswer'
import type { AgentContent } from '../panel/panelMessage'

/** What the assistant says aloud of a message. */
export function toSpeakableText(message: AgentContent): string {
  if ('ask' in message) return message.ask.text
  if ('confirm' in message) {
    const { title, lines = [] } = message.confirm
    const spoken = lines.slice(0, 3).map(({ label, value }) => `${label}: ${value}`)
    return [title, ...spoken, 'Tasdiqlaysizmi?'].join('. ')
  }
  if ('done' in message) return `Bajarildi. ${message.done.title}.`
  if ('info' in message) return message.info.replace(/^✅\s*/, '')
  if ('help' in message) return `${message.help.title}. ${message.help.text ?? ''}`
  return message.state.status === 'ok' ? speakableData(message.state.data) : (message.state.message ?? '')
}

function speakableData({ title, total, summary = '' }: Partial<AnswerData> = {}): string {
  const hasTotal = typeof total?.value === 'number'
  // Splits only where whitespace follows the mark, so "3.5 mln! Yaxshi." gives "3.5 mln!" and
  // "Yaxshi.".
  const sentences = summary.replace(/([.!?])\s+/g, '$1\n').split('\n')
  // Such a sentence is spoken even beside a total, which otherwise leaves the summary out.
  const isCorrection = sentences[0]?.startsWith('Aslida')
  return [
    title && `${title}.`,
    hasTotal && `${total.label}: ${total.value} ${total.currency ?? ''}.`,
    ...sentences.slice(0, isCorrection ? 1 : hasTotal ? 0 : 2),
  ]
    .filter(Boolean)
    .join(' ')
}
