import { X } from 'lucide-react'
import * as Dialog from 'radix-ui/dialog'
import { type CSSProperties, useEffect, useRef, useState, useSyncExternalStore } from 'react'
import { useNavigate } from 'react-router'
import { buttonClasses } from '#/core/ui/Button'
import { classes } from '#/core/ui/classes'
import { DragHandle, isAbove } from '#/core/ui/Dialog'
import { FingerCover } from '#/core/ui/FingerCover'
import { returnFocus } from '#/core/ui/returnFocus'
import { useKeyboardInset } from '#/core/ui/useKeyboardInset'
import { useIsMobile } from '#/core/viewport'
import { useVoiceInput } from '../voice/useVoiceInput'
import { AiRobotAvatar } from './AiRobotAvatar'
import { startConversation } from './conversation'
import { Messages } from './Messages'
import { PanelFooter } from './PanelFooter'
import { ProgressSteps } from './ProgressSteps'
import { StartView } from './StartView'
import { useScrollToEnd } from './useScrollToEnd'

/** So long the director can read which page opens. */
const BEFORE_LEAVING_MS = 700

type ConversationSheetProps = { name: string; open: boolean; onOpenChange: (open: boolean) => void }

/** One opening of the assistant: a sheet on phones, a column at the right on wider screens. */
export function ConversationSheet({ name, open, onOpenChange }: ConversationSheetProps) {
  const navigate = useNavigate()
  const isMobile = useIsMobile()
  const keyboard = useKeyboardInset()
  const [conversation] = useState(() => startConversation((page) => void setTimeout(leaveFor, BEFORE_LEAVING_MS, page)))
  const view = useSyncExternalStore(conversation.subscribe, conversation.getView)
  const { messages, mic, progress, topic } = view
  const voice = useVoiceInput(conversation, open)
  const scroller = useRef<HTMLDivElement>(null)
  useScrollToEnd(scroller, messages.length)
  useEffect(() => () => conversation.close(), [conversation]) // also when the page goes without a closing

  function close() {
    conversation.close()
    onOpenChange(false)
  }
  function leaveFor(page: string) {
    close()
    navigate(page)
  }
  const ask = (text: string) => void conversation.sendAssistantTurn({ text })

  return (
    <Dialog.Root open={open} onOpenChange={(isOpen) => !isOpen && close()}>
      <Dialog.Portal>
        <Dialog.Overlay className="fixed inset-0 z-50 animate-fade-in bg-ink/45 data-[state=closed]:animate-fade-out">
          <FingerCover />
        </Dialog.Overlay>
        <Dialog.Content
          aria-describedby={undefined}
          onOpenAutoFocus={(event) => {
            event.preventDefault() // the keyboard stays down until somebody types
            returnFocus.remember(event)
            if (event.target instanceof HTMLElement) event.target.focus()
          }}
          onCloseAutoFocus={returnFocus.giveBack}
          onPointerDownOutside={(event) => isAbove(event.target) && event.preventDefault()}
          style={{ '--keyboard': `${keyboard}px` } as CSSProperties}
          className={classes(
            'fixed right-0 bottom-(--keyboard) z-50 flex flex-col overflow-hidden bg-page outline-none',
            isMobile
              ? 'left-0 h-[calc(100dvh-env(safe-area-inset-top)-12px-var(--keyboard))] animate-[rise-in_320ms_var(--ease-out)] rounded-t-sheet data-[state=closed]:animate-sink-out'
              : 'top-0 w-110 animate-[slide-from-right_320ms_var(--ease-out)] pt-safe data-[state=closed]:animate-slide-to-right',
          )}
        >
          {isMobile && <DragHandle onDragged={close} className="squeezed:hidden" />}
          <header className="flex items-center gap-3 border-b px-4 pb-2.5 squeezed:pt-1 squeezed:pb-1 md:pt-3">
            <AiRobotAvatar className="size-10 squeezed:size-7" />
            <div className="min-w-0 flex-1">
              <Dialog.Title className="truncate font-bold text-lg">Volmira AI</Dialog.Title>
              <p className="truncate text-ink-3 text-sm squeezed:hidden">Direktor yordamchisi</p>
            </div>
            <Dialog.Close aria-label="Yopish" className={buttonClasses({ variant: 'link', size: 'icon' }, '-mr-2 text-ink-3')}>
              <X aria-hidden />
            </Dialog.Close>
          </header>
          <div ref={scroller} className="flex min-h-0 flex-1 flex-col overflow-y-auto overscroll-contain px-4 py-4">
            {messages.length === 0 ? (
              <StartView name={name} open={open} mic={mic} voice={voice} onAsk={ask} />
            ) : (
              <div role="log" aria-relevant="additions">
                <ul className="grid grid-cols-[minmax(0,1fr)] gap-3.5">
                  <Messages conversation={conversation} view={view} onOpen={leaveFor} />
                  {progress >= 0 && (
                    <li className="animate-arrive">
                      <ProgressSteps current={progress} topic={topic} />
                    </li>
                  )}
                </ul>
              </div>
            )}
          </div>
          <PanelFooter view={view} voice={voice} onAsk={ask} />
        </Dialog.Content>
      </Dialog.Portal>
    </Dialog.Root>
  )
}
