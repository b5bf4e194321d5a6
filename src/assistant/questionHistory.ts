import { readStoredSessionUser } from '#/core/backend/storedSession'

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
  try {
    if ((localStorage.getItem(OWNER_KEY) ?? user) !== user) return []
    const questions: unknown = JSON.parse(localStorage.getItem(KEY) ?? '[]')
    return Array.isArray(questions) ? questions.filter((question) => typeof question === 'string').slice(0, LIMIT) : []
  } catch {
    return []
  }
}

export function recordQuestion(question: string): void {
  const owner = currentUser()
  const questions = [question, ...readQuestionHistory().filter((other) => other !== question)].slice(0, LIMIT)
  try {
    // First whose they are: a list without its owner would be anybody's.
    if (localStorage.getItem(OWNER_KEY) !== owner) {
      localStorage.removeItem(KEY)
      localStorage.setItem(OWNER_KEY, owner)
    }
    localStorage.setItem(KEY, JSON.stringify(questions))
    unwritten = undefined
  } catch {
    unwritten = { owner, questions }
  }
}

export async function forgetQuestionHistory(): Promise<void> {
  unwritten = undefined
  localStorage.removeItem(KEY)
  localStorage.removeItem(OWNER_KEY)
}
