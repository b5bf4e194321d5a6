import { SendHorizontal } from 'lucide-react'
import { type FormEvent, useState } from 'react'
import { Button } from '#/core/ui/Button'

type QuestionFormProps = { isAsked: boolean; isBusy: boolean; onAsk: (question: string) => void }

export function QuestionForm({ isAsked, isBusy, onAsk }: QuestionFormProps) {
  const [text, setText] = useState('')
  const question = text.trim()

  function submit(event: FormEvent) {
    event.preventDefault()
    if (!question || isBusy) return
    setText('')
    onAsk(question)
  }

  return (
    <form onSubmit={submit} className="flex items-center gap-2">
      <input
        aria-label="Savol"
        placeholder={isAsked ? 'Javobingizni yozing yoki tanlang...' : 'Savol yoki buyruq yozing...'}
        enterKeyHint="send"
        autoComplete="off"
        value={text}
        onChange={(event) => setText(event.target.value)}
        className="field min-w-0 flex-1 text-ellipsis rounded-full"
      />
      <Button type="submit" size="icon" aria-label="Yuborish" disabled={!question || isBusy} className="size-12 rounded-full">
        <SendHorizontal aria-hidden />
      </Button>
    </form>
  )
}
