import type { AnswerEntity, AssistantRequest } from '#/assistant/assistantAnswer'
import { textsOf } from '../gateway/fields.ts'

/** Longer texts are no questions. */
const LONGEST = 500

/** What a device has sent, reduced to what a request may hold. */
export function readRequest(body: unknown): AssistantRequest {
  const sent = (typeof body === 'object' && body !== null ? body : {}) as Record<string, unknown>
  const { text, reply } = textsOf(sent, 'text', 'reply')
  const { question } = textsOf(sent.prev, 'question')
  return {
    text: text.trim().slice(0, LONGEST),
    reply,
    state: sent.state,
    context: toEntity(sent.context) ?? null,
    select: toEntity(sent.select),
    prev: question ? { question: question.slice(0, LONGEST) } : null,
  }
}

function toEntity(sent: unknown): AnswerEntity | undefined {
  const { type, id, name } = textsOf(sent, 'type', 'id', 'name')
  return type && id ? { type, id, name } : undefined
}
