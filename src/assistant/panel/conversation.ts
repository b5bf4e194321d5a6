import { TimeoutError, withTimeout } from '#/core/backend/requests'
import { createListeners } from '#/core/listeners'
import { transliterateForSearch } from '#/core/textSearch'
import { uuid } from '#/core/uuid'
import type { AnswerEntity, AssistantAnswer, AssistantRequest } from '../assistantAnswer'
import { recordQuestion } from '../questionHistory'
import { askAssistant } from './askAssistant'
import { openablePage } from './openablePage'
import {
  type AgentContent,
  type AgentMessage,
  type AssistantTurn,
  isFailure,
  NETWORK_ERROR,
  type PanelMessage,
  readAnswer,
  type UserMessage,
} from './panelMessage'
import { guessAiTopic, isSimilarQuestion } from './questionWords'
import { logAiSignal, noteRephrased } from './signals'

const ANSWER_LIMIT_MS = 45_000
const SLOW_ANSWER_MS = 8000
/** So long the server is told what was asked before. */
const PREVIOUS_QUESTION_MS = 120_000
/** Who asks again so soon has not got his answer. */
const REPHRASE_MS = 30_000
const ABANDON_MS = 3000
const READING_MS = 350
const CALCULATING_MS = 2500

export type MicState = 'idle' | 'listening' | 'processing'

export type ConversationView = {
  messages: readonly PanelMessage[]
  mic: MicState
  /** The server waits for an answer to its question. */
  isAsked: boolean
  /** Which of the steps of an answer is under way; -1 when there is none. */
  progress: number
  topic: string
}

/** What the voice does beside the conversation. */
export type VoiceSide = {
  /** A turn begins, or the panel closes: the reply that is being spoken ends, and listening too. */
  interrupt(): void
  /** The answer to a spoken turn stands in the panel. */
  reply(message: AgentMessage): void
}

/** The state that an ask or confirm step wants back. */
type AgentState = { value: unknown; isConfirm: boolean }
type LastQuestion = { qid: string; question: string; at: number }

const START: ConversationView = { messages: [], mic: 'idle', isAsked: false, progress: -1, topic: '' }

export type Conversation = ReturnType<typeof startConversation>

/** One conversation with the assistant, from the opening of the panel until it closes. `openPage` is called for a page to which an answer leads. */
export function startConversation(openPage: (path: string) => void, ask: typeof askAssistant = askAssistant) {
  let view = START
  const listeners = createListeners<void>('conversation')
  let voiceSide: VoiceSide | undefined

  let turnNumber = 0
  let running: AbortController | undefined
  let progressTimers: ReturnType<typeof setTimeout>[] = []
  let pending: AgentState | undefined
  let context: AnswerEntity | null = null
  let last: LastQuestion | undefined
  /** The turn behind the newest error, with the state that went with it. */
  let failed: { turn: AssistantTurn; state: unknown } | undefined

  function show(change: Partial<ConversationView>) {
    view = { ...view, ...change }
    listeners.notify()
  }
  const setPending = (state: AgentState | undefined) => {
    pending = state
    show({ isAsked: state !== undefined })
  }
  const lastWithin = (ms: number) => (last && Date.now() - last.at < ms ? last : undefined)

  function endRequest() {
    for (const timer of progressTimers) clearTimeout(timer)
    running?.abort()
    running = undefined
  }

  function addMessage(content: AgentContent): AgentMessage {
    const message: AgentMessage = { id: uuid(), role: 'agent', ...content }
    show({ messages: [...view.messages, message] })
    return message
  }

  /** It goes with the next turn, whatever that is; what a confirm step holds only with its own buttons. */
  function takeState(turn: AssistantTurn): unknown {
    const state = pending
    setPending(undefined)
    const isDecision = 'reply' in turn && (turn.reply.value === '__confirm' || turn.reply.value === '__cancel')
    return state?.isConfirm && !isDecision ? undefined : state?.value
  }

  async function runTurn(turn: AssistantTurn, state: unknown): Promise<void> {
    const number = ++turnNumber
    voiceSide?.interrupt()
    endRequest()
    const request = new AbortController()
    running = request
    failed = undefined

    const shown = shownText(turn)
    const userMessage = userMessageOf(turn, shown)
    show({
      mic: 'processing',
      messages: [...view.messages.map((message) => closeStep(message, shown || '—')), userMessage],
      progress: 0,
      topic: guessAiTopic(shown),
    })
    if (shown) recordQuestion(shown)
    const body = requestOf(turn, { state, context, prev: lastWithin(PREVIOUS_QUESTION_MS), last })
    reportTurn(turn)

    const startedAt = Date.now()
    progressTimers = [setTimeout(() => show({ progress: 1 }), READING_MS), setTimeout(() => show({ progress: 2 }), CALCULATING_MS)]
    const answer = await withTimeout(ask(body, request.signal), ANSWER_LIMIT_MS).catch(failedAnswer)
    // A newer turn or the closing came in between: this answer must change nothing any more.
    if (number !== turnNumber) return
    endRequest()

    const { question = shown, heard } = answer ?? {}
    const content = interpret(answer, heard || question)
    const queryId = 'state' in content ? content.queryId : ''
    const ms = Date.now() - startedAt
    if (ms > SLOW_ANSWER_MS) logAiSignal('slow', queryId, { ms, question })
    // What was heard once need not be recognised again.
    if (isFailure(content)) failed = { turn: 'audio' in turn && heard ? { text: heard } : turn, state }
    else last = { qid: queryId, question: ('select' in turn && last?.question) || heard || question, at: Date.now() }

    const messages = view.messages.map((message) =>
      heard && message.id === userMessage.id ? { ...userMessage, text: heard, heard } : message,
    )
    show({ mic: 'idle', progress: -1, messages })
    const message = addMessage(content)
    if ('audio' in turn || ('text' in turn && turn.voice)) voiceSide?.reply(message)
  }

  function interpret(answer: AssistantAnswer | undefined, question: string): AgentContent {
    if (answer?.entity) context = answer.entity
    if (answer?.status === 'error') console.error('AI xatosi', answer.stage, answer.message)
    const content = readAnswer(answer, question)
    const isConfirm = 'confirm' in content
    if (isConfirm || 'ask' in content) setPending(answer?.state == null ? undefined : { value: answer.state, isConfirm })
    const page = answer?.status === 'nav' && openablePage(answer.nav?.to)
    if (page) openPage(page)
    return content
  }

  /** What the server learns from the way in which its answers are used. */
  function reportTurn(turn: AssistantTurn) {
    if ('select' in turn) {
      const { type, id, name } = turn.select
      logAiSignal('choice_selected', last?.qid, { entity_type: type, entity_id: id, name, question: last?.question })
    } else if ('text' in turn) {
      const before = lastWithin(REPHRASE_MS)
      if (!before || !isSimilarQuestion(turn.text, before.question)) return
      logAiSignal('rephrase', before.qid, { prev: before.question, text: turn.text })
      noteRephrased(before.question)
    }
  }

  return {
    getView: () => view,
    subscribe: listeners.subscribe,
    /** Runs one turn; completes when its answer stands in the panel. */
    sendAssistantTurn(typed: AssistantTurn): Promise<void> {
      const turn = (pending?.isConfirm && decisionIn(typed)) || typed
      return runTurn(turn, takeState(turn))
    },
    /** Repeats the turn that has failed as it was. The server books nothing twice that comes with the same state. */
    async retry(): Promise<void> {
      if (failed) await runTurn(failed.turn, failed.state)
    },
    close(): void {
      const question = lastWithin(ABANDON_MS)
      if (question) logAiSignal('abandon', question.qid, { question: question.question })
      last = undefined
      turnNumber++
      endRequest()
      voiceSide?.interrupt()
    },
    /** For the voice: what it has to tell, and whether it listens. */
    addMessage,
    setMic: (mic: MicState): void => show({ mic }),
    joinVoice(side: VoiceSide): () => void {
      voiceSide = side
      return () => {
        if (voiceSide === side) voiceSide = undefined
      }
    },
  }
}

/** A typed "ha" presses the button of a confirm step. What was heard may be another word. */
function decisionIn(turn: AssistantTurn): AssistantTurn | undefined {
  if (!('text' in turn) || turn.voice) return undefined
  const typed = transliterateForSearch(turn.text.replace(/[.!\s]+$/, ''))
  const isOne = (...words: string[]) => words.some((word) => transliterateForSearch(word) === typed)
  const value = isOne('ha', 'tasdiqlayman') ? '__confirm' : isOne("yo'q", 'bekor') ? '__cancel' : undefined
  return value && { reply: { value, label: turn.text } }
}

function failedAnswer(error: unknown): AssistantAnswer {
  const isLate = error instanceof TimeoutError
  return { status: 'error', message: isLate ? "Javob berish vaqti tugadi. Qayta urinib ko'ring." : NETWORK_ERROR }
}

/** A step that waits for its answer has got another one. */
function closeStep(message: PanelMessage, answered: string): PanelMessage {
  const isOpen = ('ask' in message || 'confirm' in message) && message.answered === undefined
  return isOpen ? { ...message, answered } : message
}

function userMessageOf(turn: AssistantTurn, shown: string): UserMessage {
  const message: UserMessage = { id: uuid(), role: 'user', text: 'audio' in turn ? '🎤 Ovozli savol' : shown }
  return 'text' in turn && turn.voice ? { ...message, heard: shown } : message
}

function shownText(turn: AssistantTurn): string {
  if ('reply' in turn) return turn.reply.label
  if ('select' in turn) return turn.select.name
  return 'text' in turn ? turn.text : ''
}

type Circumstances = { state: unknown; context: AnswerEntity | null; prev: LastQuestion | undefined; last: LastQuestion | undefined }

function requestOf(turn: AssistantTurn, { state, context, prev, last }: Circumstances): FormData | AssistantRequest {
  const previous = prev ? { question: prev.question } : null
  if ('audio' in turn) return formOf(turn.audio, { state, context, prev: previous })
  const common = { state, context, prev: previous }
  if ('select' in turn) return { ...common, select: turn.select, learn: last?.question }
  if ('reply' in turn) return { ...common, text: turn.reply.label, reply: turn.reply.value }
  return { ...common, text: turn.text }
}

function formOf(audio: Blob, fields: Record<string, unknown>): FormData {
  const form = new FormData()
  const extension = audio.type.includes('mp4') ? 'm4a' : audio.type.includes('ogg') ? 'ogg' : 'webm'
  form.append('audio', new File([audio], `savol.${extension}`, { type: audio.type || 'audio/webm' }))
  for (const [name, value] of Object.entries(fields)) if (value !== undefined && value !== null) form.append(name, JSON.stringify(value))
  return form
}
