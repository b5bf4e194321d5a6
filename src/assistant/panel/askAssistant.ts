import { backendClient } from '#/core/backend/client'
import { readRefusal } from '#/core/backend/errors'
import type { AssistantAnswer } from '../assistantAnswer'

/** Asks the server function. A refusal may carry an answer like any other; nothing when there is none that can be read. */
export async function askAssistant(body: FormData | Record<string, unknown>, signal: AbortSignal): Promise<AssistantAnswer | undefined> {
  const { data, error } = await backendClient.functions.invoke('ai-assistant', { body, signal })
  const answer = error ? await readRefusal(error) : data
  return answer && typeof answer === 'object' ? answer : undefined
}
