import type { AnswerEntity, AssistantAnswer } from '../assistantAnswer'
import { openablePage } from './openablePage'

/** One input of the director. */
export type AssistantTurn =
  /** `voice`: the phone itself has recognised what was said. */
  | { text: string; voice?: boolean }
  /** A recording, which the server recognises. */
  | { audio: Blob }
  | { reply: { value: string; label: string } }
  /** One of several that an answer has offered. */
  | { select: AnswerEntity }

type Answered = {
  /** What came after the step, which can no longer be answered then. */
  answered?: string
}

export type AgentContent =
  | (Answered & { ask: NonNullable<AssistantAnswer['ask']> })
  | (Answered & { confirm: NonNullable<AssistantAnswer['confirm']> })
  | { done: NonNullable<AssistantAnswer['done']> }
  | { info: string }
  | { help: NonNullable<AssistantAnswer['help']> }
  | { state: AssistantAnswer; queryId: string; understood?: string; text: string }

export type UserMessage = { id: string; role: 'user'; text: string; heard?: string }
export type AgentMessage = { id: string; role: 'agent' } & AgentContent
export type PanelMessage = UserMessage | AgentMessage

/** Also for an answer that says nothing. */
export const NETWORK_ERROR = "Tarmoq xatosi. Internetni tekshirib qayta urinib ko'ring."

/** A failure of which the server knows nothing. */
export const localError = (message: string, text = ''): AgentContent => ({ state: { status: 'error', message }, queryId: '', text })

/** What the panel shows for an answer. One that lacks what its status promises is as good as none. */
export function readAnswer(answer: AssistantAnswer | undefined, question: string): AgentContent {
  const { status, ask, confirm, done, help, nav, message } = answer ?? {}
  if (status === 'ask' && ask?.text) return { ask }
  if (status === 'confirm' && confirm) return { confirm }
  if (status === 'done' && done) return { done }
  if (status === 'info' && message) return { info: message }
  if (status === 'help' && help?.title) return { help }
  if (status === 'nav' && nav?.to) return { info: openablePage(nav.to) ? message || 'Sahifa ochilmoqda…' : 'Sahifa ochilmadi' }
  if (answer && (status === 'ok' || status === 'empty' || status === 'error')) {
    return { state: answer, queryId: answer.query_id ?? '', understood: answer.understood, text: question }
  }
  return localError(NETWORK_ERROR, question)
}

export const isFailure = (content: AgentContent): boolean => 'state' in content && content.state.status === 'error'
