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

export type NativeSpeechSession = {
  /** The director has said all: the result follows. */
  stop(): void
  /** Nobody wants the result any more. */
  cancel(): void
}

/** The phone recognises what is said. It ends once, with a text or an error, whatever the phone reports later. */
export async function startNativeSpeechSession({
  onPartial,
  onFinal,
  onLevel,
  onError,
}: NativeSpeechCallbacks): Promise<NativeSpeechSession> {
  let partial = ''
  let isFinished = false
  let resultTimer: ReturnType<typeof setTimeout> | undefined

  const listeners = await Promise.all([
    VolmiraSpeech.addListener('partial', ({ text }) => {
      if (isFinished) return
      partial = text || partial
      onPartial(partial)
    }),
    VolmiraSpeech.addListener('final', ({ text }) => finish(() => onFinal((text || partial).trim()))),
    VolmiraSpeech.addListener('level', ({ value = 0 }) => {
      if (!isFinished) onLevel(value)
    }),
    VolmiraSpeech.addListener('error', ({ name }) => {
      const isUnderstood = partial && name && ENDS_A_SENTENCE.includes(name)
      finish(() => (isUnderstood ? onFinal(partial.trim()) : onError(name || 'error')))
    }),
  ])
  function finish(tell: () => void) {
    if (isFinished) return
    isFinished = true
    clearTimeout(resultTimer)
    for (const listener of listeners) void listener.remove()
    tell()
  }
  const cancelPlugin = () => void VolmiraSpeech.cancel().catch(() => {})

  // Nobody waits for it: while the phone asks for its permission, the panel may close and must be able to cancel.
  VolmiraSpeech.start({ language: SPEECH_LANGUAGE }).catch((error) =>
    finish(() => onError(error?.code === 'PERMISSION' ? 'permission' : 'start_failed')),
  )
  return {
    stop() {
      if (isFinished || resultTimer) return
      VolmiraSpeech.stop().catch(() => {})
      resultTimer = setTimeout(() => {
        cancelPlugin()
        finish(() => onFinal(partial.trim()))
      }, RESULT_MS)
    },
    cancel() {
      if (isFinished) return
      finish(() => {})
      cancelPlugin()
    },
  }
}
