import * as Dialog from 'radix-ui/dialog'
import { Suspense, useState, useTransition } from 'react'
import { hapticTap } from '#/core/haptics'
import { FingerCover } from '#/core/ui/FingerCover'
import { lazyDialog } from '#/core/ui/lazyDialog'
import { AiRobotAvatar } from './AiRobotAvatar'

const ConversationSheet = lazyDialog(async () => (await import('./ConversationSheet')).ConversationSheet)

/** The robot in the header, and the panel that it opens: each time with a new conversation. */
export function AiAssistantPanel({ name }: { name: string }) {
  const [opening, setOpening] = useState(0)
  const [isOpen, setIsOpen] = useState(false)
  // React would show what takes the place of late code for 300 ms at least, also when the code is here already.
  const [isLoading, startLoading] = useTransition()

  function open() {
    hapticTap()
    startLoading(() => {
      setOpening(opening + 1)
      setIsOpen(true)
    })
  }

  return (
    <>
      <button
        type="button"
        aria-label="AI yordamchi"
        onClick={open}
        className="relative grid size-10 shrink-0 place-items-center rounded-full border border-gold-line bg-gold-soft before:absolute before:-inset-1"
      >
        <AiRobotAvatar className="size-6.5" />
      </button>
      {isLoading && (
        // On a slow network the panel may take minutes: whoever wants his page back has it by a tap, or by the phone's back button.
        <Dialog.Root open onOpenChange={() => setOpening(0)}>
          <Dialog.Portal>
            <Dialog.Overlay className="fixed inset-0 z-50 animate-fade-in bg-ink/45">
              <FingerCover />
            </Dialog.Overlay>
            <Dialog.Content aria-describedby={undefined} onOpenAutoFocus={(event) => event.preventDefault()}>
              <Dialog.Title className="sr-only">Yuklanmoqda…</Dialog.Title>
            </Dialog.Content>
          </Dialog.Portal>
        </Dialog.Root>
      )}
      <Suspense>{opening > 0 && <ConversationSheet key={opening} name={name} open={isOpen} onOpenChange={setIsOpen} />}</Suspense>
    </>
  )
}
