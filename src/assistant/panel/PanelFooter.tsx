import { useState } from 'react'
import { AiMicButton } from '../voice/AiMicButton'
import { MicLevelBars } from '../voice/MicLevelBars'
import type { VoiceInput } from '../voice/useVoiceInput'
import type { ConversationView } from './conversation'
import { PartialTranscript } from './PartialTranscript'
import { QuestionForm } from './QuestionForm'

const MIC_STATUS = {
  idle: 'Gapirish uchun bosing',
  listening: 'Tinglayapman... tugatish uchun bosing',
  processing: "O'ylayapman...",
}

type PanelFooterProps = { view: ConversationView; voice: VoiceInput; onAsk: (question: string) => void }

/** Where the next question is typed or said. Before the first one the microphone stands below the greeting. */
export function PanelFooter({ view: { messages, mic, isAsked }, voice, onAsk }: PanelFooterProps) {
  const [isTyping, setIsTyping] = useState(false)
  const [text, setText] = useState('')
  const spoken = messages.length > 0 ? voice : undefined
  const isListening = mic === 'listening'
  const partial = isListening && spoken?.partial
  return (
    <footer className="grid grid-cols-[minmax(0,1fr)] gap-2 border-t bg-surface px-4 pt-2.5 pb-[max(0.625rem,env(safe-area-inset-bottom))]">
      {partial && <PartialTranscript text={partial} className="text-center font-medium" />}
      {spoken && isListening && !partial && isTyping && (
        <p className="text-center text-sm text-warning">Tinglayapman... tugatish uchun mikrofonni bosing</p>
      )}
      {/* What comes and goes stands above the microphone, so that it never moves away below the finger. */}
      {spoken && !isTyping && (
        <div className="grid justify-items-center text-center text-ink-3 text-sm">
          {!partial && <p>{MIC_STATUS[mic]}</p>}
          <MicLevelBars active={isListening} />
          <AiMicButton mic={mic} onClick={spoken.toggleVoiceInput} size="md" />
        </div>
      )}
      <QuestionForm
        text={text}
        onChange={setText}
        onFocusChange={setIsTyping}
        isAsked={isAsked}
        mic={mic}
        onMic={isTyping ? spoken?.toggleVoiceInput : undefined}
        onAsk={onAsk}
      />
    </footer>
  )
}
