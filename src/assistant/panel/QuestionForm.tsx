import { LoaderCircle, Mic, SendHorizontal, Square } from 'lucide-react'
import { type FormEvent, useRef } from 'react'
import { Button } from '#/core/ui/Button'
import { classes } from '#/core/ui/classes'
import { useIsMobile } from '#/core/viewport'
import type { MicState } from './conversation'

type QuestionFormProps = {
  text: string
  onChange: (text: string) => void
  onFocusChange: (hasFocus: boolean) => void
  isAsked: boolean
  mic: MicState
  /** Shows a microphone in the row. */
  onMic?: () => void
  onAsk: (question: string) => void
}

export function QuestionForm({ text, onChange, onFocusChange, isAsked, mic, onMic, onAsk }: QuestionFormProps) {
  const field = useRef<HTMLInputElement>(null)
  const isMobile = useIsMobile()
  const question = text.trim()
  const isBusy = mic === 'processing'

  function submit(event: FormEvent) {
    event.preventDefault()
    if (!question || isBusy) return
    onChange('')
    if (isMobile) field.current?.blur() // the keyboard would cover the answer
    onAsk(question)
  }

  return (
    <form onSubmit={submit} className="flex items-center gap-2">
      <input
        ref={field}
        aria-label="Savol"
        placeholder={isAsked ? 'Javobingizni yozing yoki tanlang...' : 'Savol yoki buyruq yozing...'}
        enterKeyHint="send"
        autoComplete="off"
        value={text}
        onChange={(event) => onChange(event.target.value)}
        onFocus={() => onFocusChange(true)}
        onBlur={() => onFocusChange(false)}
        className="field min-w-0 flex-1 text-ellipsis rounded-full"
      />
      {onMic && <SmallMic mic={mic} onClick={onMic} />}
      <Button type="submit" size="icon" aria-label="Yuborish" disabled={!question || isBusy} className="size-12 rounded-full">
        <SendHorizontal aria-hidden />
      </Button>
    </form>
  )
}

function SmallMic({ mic, onClick }: { mic: MicState; onClick: () => void }) {
  const isListening = mic === 'listening'
  const Icon = mic === 'processing' ? LoaderCircle : isListening ? Square : Mic
  return (
    <Button
      variant="quiet"
      size="icon"
      aria-label={isListening ? "To'xtatish" : 'Gapirish'}
      disabled={mic === 'processing'}
      onPointerDown={(event) => event.preventDefault()}
      onMouseDown={(event) => event.preventDefault()} // the field keeps the focus, and the keyboard stays
      onClick={onClick}
      className={classes('size-12 rounded-full', isListening && 'text-destructive')}
    >
      <Icon aria-hidden className={mic === 'processing' ? 'animate-spin' : undefined} />
    </Button>
  )
}
