import { VolmiraSpeech } from './speechInput'

const SPEECH_LANGUAGE = 'uz-UZ'
/** So long after `stop` the phone may still think about what it has heard. */
const RESULT_MS = 2500
/** With these the phone often gives up at the end of a sentence that it has understood. */
const ENDS_A_SENTENCE = ['no_match', 'speech_timeout', 'client']

type NativeSpeechCallbacks = {
  onPartial: (text: string) => void
  onFinal: (text: string) => void
  onLevel: (level: number) => void
  onError: (name: string) => void
}

type NativeSpeechSession = {
  /** The director has said all: the result follows. */
  stop(): void
  /** Nobody wants the result any more. */
  cancel(): void
}

/** The phone recognises for one at a time. */
let newestSession = 0

/**
 * The phone recognises what is said. It ends once, with a text or an error, whatever the phone reports later. Whoever no longer wants it
 * before it begins gets null.
 */
export async function startNativeSpeechSession(
  { onPartial, onFinal, onLevel, onError }: NativeSpeechCallbacks,
  isStillWanted: () => boolean,
): Promise<NativeSpeechSession | null> {
  let partial = ''
  /** From `start` to the result: what the phone reports before belongs to an earlier recognition. */
  let isRunning = false
  let isGivenUp = false
  let resultTimer: ReturnType<typeof setTimeout> | undefined

  const listeners = await Promise.all([
    VolmiraSpeech.addListener('partial', ({ text }) => {
      if (!isRunning) return
      partial = text || partial
      onPartial(partial)
    }),
    VolmiraSpeech.addListener('final', ({ text }) => finish(() => onFinal((text || partial).trim()))),
    VolmiraSpeech.addListener('level', ({ value = 0 }) => {
      if (isRunning) onLevel(value)
    }),
    VolmiraSpeech.addListener('error', ({ name }) => {
      const isUnderstood = partial && name && ENDS_A_SENTENCE.includes(name)
      finish(() => (isUnderstood ? onFinal(partial.trim()) : onError(name || 'error')))
    }),
  ])
  const removeListeners = () => {
    for (const listener of listeners) void listener.remove()
  }
  function finish(tell: () => void) {
    if (!isRunning) return
    isRunning = false
    clearTimeout(resultTimer)
    removeListeners()
    tell()
  }
  function giveUp() {
    isGivenUp = true
    VolmiraSpeech.cancel().catch(() => {})
  }

  if (!isStillWanted()) {
    removeListeners()
    return null
  }
  isRunning = true
  const session = ++newestSession
  // Nobody waits for it: while the phone asks for its permission, the panel may close and must be able to cancel.
  VolmiraSpeech.start({ language: SPEECH_LANGUAGE }).then(
    () => {
      // Allowed only now, it listens although it was cancelled.
      if (isGivenUp && session === newestSession) giveUp()
    },
    (error) => finish(() => onError(error?.code === 'PERMISSION' ? 'permission' : 'start_failed')),
  )
  return {
    stop() {
      if (!isRunning || resultTimer) return
      VolmiraSpeech.stop().catch(() => {})
      resultTimer = setTimeout(() => {
        giveUp()
        finish(() => onFinal(partial.trim()))
      }, RESULT_MS)
    },
    cancel() {
      if (!isRunning) return
      finish(() => {})
      giveUp()
    },
  }
}
