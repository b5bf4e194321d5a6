import { ChevronDown, History } from 'lucide-react'
import { useState } from 'react'
import { hapticTap } from '#/core/haptics'
import { Button } from '#/core/ui/Button'
import { classes } from '#/core/ui/classes'
import { readQuestionHistory } from '../questionHistory'
import { AI_SUGGESTED_QUESTIONS } from '../suggestions'
import { AiMicButton } from '../voice/AiMicButton'
import { MicLevelBars } from '../voice/MicLevelBars'
import type { VoiceInput } from '../voice/useVoiceInput'
import { AiGreetingText } from './AiGreetingText'
import type { MicState } from './conversation'
import { PartialTranscript } from './PartialTranscript'
import { QuestionChip } from './QuestionChip'

type StartViewProps = { name: string; open: boolean; mic: MicState; voice: VoiceInput; onAsk: (question: string) => void }

/** Before the first question. */
export function StartView({ name, open, mic, voice, onAsk }: StartViewProps) {
  const greeting = `Assalomu alaykum, ${name ? `${name} aka, ` : ''}sizga qanday yordam bera olaman?`
  return (
    <div className="m-auto grid w-full max-w-md justify-items-center gap-5 py-2 text-center">
      <AiGreetingText text={greeting} open={open} />
      <StartMic mic={mic} voice={voice} />
      <div className="grid w-full">
        {/* They keep their room while somebody speaks: the microphone must not move away below his finger. */}
        <div className={classes('col-start-1 row-start-1 grid content-start gap-5', mic !== 'idle' && 'invisible')}>
          <div className="flex flex-wrap justify-center gap-2">
            {AI_SUGGESTED_QUESTIONS.map((question) => (
              <QuestionChip key={question} question={question} onAsk={onAsk} />
            ))}
          </div>
          <QuestionHistory onAsk={onAsk} />
        </div>
        {mic === 'listening' && voice.partial && (
          <PartialTranscript text={voice.partial} className="col-start-1 row-start-1 self-start font-semibold text-xl" />
        )}
      </div>
    </div>
  )
}

function StartMic({ mic, voice: { partial, toggleVoiceInput } }: { mic: MicState; voice: VoiceInput }) {
  const isListening = mic === 'listening'
  const listening = partial ? 'Eshityapman — tugatish uchun bosing' : 'Tinglayapman...'
  return (
    <div className="grid justify-items-center gap-1">
      <AiMicButton mic={mic} onClick={toggleVoiceInput} size="lg" />
      <div className="h-[32px]">
        <MicLevelBars active={isListening} />
      </div>
      <p className="text-ink-3 text-sm">{isListening ? listening : mic === 'processing' ? "O'ylayapman..." : 'Gapirish uchun bosing'}</p>
    </div>
  )
}

function QuestionHistory({ onAsk }: { onAsk: (question: string) => void }) {
  const [questions] = useState(readQuestionHistory)
  const [isOpen, setIsOpen] = useState(false)
  if (questions.length === 0) return null
  return (
    <div className="w-full">
      <Button variant="link" size="small" aria-expanded={isOpen} onClick={() => setIsOpen(!isOpen)} className="text-ink-2">
        <History aria-hidden />
        Tarix
        <ChevronDown aria-hidden className={classes('transition-transform', isOpen && 'rotate-180')} />
      </Button>
      {isOpen && (
        <ul className="mt-1 animate-fade-in divide-y rounded-card border bg-surface text-left">
          {questions.map((question) => (
            <li key={question}>
              <button
                type="button"
                onClick={() => {
                  hapticTap()
                  onAsk(question)
                }}
                className="wrap-anywhere min-h-11 w-full px-3.5 py-2.5 text-left"
              >
                {question}
              </button>
            </li>
          ))}
        </ul>
      )}
    </div>
  )
}
