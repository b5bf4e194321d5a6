import { readStoredSessionUser } from '#/core/backend/storedSession'
import { deviceStore, readDeviceJson } from '#/core/deviceStore'

const KEY = 'qx_ai_history'
const OWNER_KEY = 'qx_ai_history_user'
const LIMIT = 10

/** What a full device could not take. */
let unwritten: { owner: string; questions: string[] } | undefined

const currentUser = () => readStoredSessionUser()?.id ?? ''

/** The last questions of the signed-in user, the newest first. A session may end without a sign-out: the next user never gets them. */
export function readQuestionHistory(): string[] {
  const user = currentUser()
  if (unwritten?.owner === user) return unwritten.questions
  if ((deviceStore.get(OWNER_KEY) ?? user) !== user) return []
  const questions = readDeviceJson<unknown>(KEY)
  return Array.isArray(questions) ? questions.filter((question) => typeof question === 'string').slice(0, LIMIT) : []
}

export function recordQuestion(question: string): void {
  const owner = currentUser()
  const questions = [question, ...readQuestionHistory().filter((other) => other !== question)].slice(0, LIMIT)
  if (deviceStore.get(OWNER_KEY) !== owner) deviceStore.remove(KEY)
  // First whose they are: a list without its owner would be anybody's.
  const isWritten = deviceStore.set(OWNER_KEY, owner) && deviceStore.set(KEY, JSON.stringify(questions))
  unwritten = isWritten ? undefined : { owner, questions }
}

export async function forgetQuestionHistory(): Promise<void> {
  unwritten = undefined
  deviceStore.remove(KEY)
  deviceStore.remove(OWNER_KEY)
}
