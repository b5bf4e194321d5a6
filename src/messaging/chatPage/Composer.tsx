import { Image, SendHorizontal, Smile } from 'lucide-react'
import { type FormEvent, type KeyboardEvent, type RefObject, useRef, useState } from 'react'
import { Button } from '#/core/ui/Button'
import { Popover, PopoverContent, PopoverTrigger } from '#/core/ui/Popover'
import { CHAT_STICKERS } from './stickers'

type ComposerProps = {
  field: RefObject<HTMLTextAreaElement | null>
  text: string
  onChange: (text: string) => void
  onSend: () => void
  onSticker: (sticker: string) => void
  onImage: (file: File) => void
  isSending: boolean
  isUploading: boolean
}

export function Composer({ field, text, onChange, onSend, onSticker, onImage, isSending, isUploading }: ComposerProps) {
  const chooser = useRef<HTMLInputElement>(null)

  function submit(event: FormEvent) {
    event.preventDefault()
    onSend()
  }

  function sendOnEnter(event: KeyboardEvent<HTMLTextAreaElement>) {
    if (event.key !== 'Enter' || event.shiftKey) return
    submit(event)
  }

  return (
    <form onSubmit={submit} className="flex items-end border-t bg-surface px-1.5 py-2 sm:px-2.5">
      <input
        ref={chooser}
        type="file"
        accept="image/*"
        aria-label="Rasm tanlash"
        className="hidden"
        onChange={(event) => {
          const file = event.target.files?.[0]
          event.target.value = '' // the same picture may be chosen again
          if (file) onImage(file)
        }}
      />
      <Button
        variant="link"
        size="icon"
        aria-label="Rasm"
        className="text-ink-2"
        busy={isUploading}
        disabled={isSending}
        onClick={() => chooser.current?.click()}
      >
        <Image aria-hidden />
      </Button>
      <StickerButton disabled={isSending} onChoose={onSticker} />
      <textarea
        ref={field}
        rows={1}
        aria-label="Xabar"
        placeholder="Xabar yozing..."
        enterKeyHint="send"
        value={text}
        onChange={(event) => onChange(event.target.value)}
        onKeyDown={sendOnEnter}
        className="field field-sizing-content h-auto max-h-32 min-h-11 flex-1 resize-none rounded-[22px] px-3.5 py-2.25"
      />
      <Button type="submit" size="icon" aria-label="Yuborish" className="ml-1.5 rounded-full" disabled={!text.trim() || isSending}>
        <SendHorizontal aria-hidden />
      </Button>
    </form>
  )
}

function StickerButton({ disabled, onChoose }: { disabled: boolean; onChoose: (sticker: string) => void }) {
  const [isOpen, setIsOpen] = useState(false)
  const hasChosen = useRef(false)
  // After a sticker the focus belongs to the text field.
  function keepFocus(event: Event) {
    if (hasChosen.current) event.preventDefault()
    hasChosen.current = false
  }
  return (
    <Popover open={isOpen} onOpenChange={setIsOpen}>
      <PopoverTrigger asChild>
        <Button variant="link" size="icon" aria-label="Stikerlar" className="text-ink-2" disabled={disabled}>
          <Smile aria-hidden />
        </Button>
      </PopoverTrigger>
      <PopoverContent side="top" onCloseAutoFocus={keepFocus} aria-label="Stikerlar" className="grid grid-cols-8 p-1.5!">
        {CHAT_STICKERS.map((sticker) => (
          <button
            key={sticker}
            type="button"
            className="grid size-[min(2.75rem,calc((100vw-2.5rem)/8))] place-items-center rounded-field text-2xl active:bg-sunken"
            onClick={() => {
              hasChosen.current = true
              setIsOpen(false)
              onChoose(sticker)
            }}
          >
            {sticker}
          </button>
        ))}
      </PopoverContent>
    </Popover>
  )
}
