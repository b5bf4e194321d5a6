import { X } from 'lucide-react'
import * as Primitive from 'radix-ui/dialog'
import { type ComponentProps, createContext, type PointerEvent, use, useRef, useState } from 'react'
import { useFormEnterNavigation } from '#/core/ui/form/useFormEnterNavigation'
import { buttonClasses } from './Button'
import { classes } from './classes'
import { FingerCover } from './FingerCover'
import { returnFocus } from './returnFocus'
import { useKeyboardInset } from './useKeyboardInset'

const IsClosing = createContext(false)

/** One that closes takes no more taps: a busy phone shows it for longer than its buttons rest, and the next tap would store the same again. */
export const Dialog = (props: ComponentProps<typeof Primitive.Root>) => (
  <IsClosing value={props.open === false}>
    <Primitive.Root {...props} />
  </IsClosing>
)

export const DialogTrigger = Primitive.Trigger
/** Wrap a button in it with `asChild`: it closes the dialog. */
export const DialogClose = Primitive.Close

/**
 * A bottom sheet on phones, a centred card on wider screens, always above the keyboard. It needs a `DialogTitle`.
 * The field that is to be typed into at once carries `data-autofocus`; without one the keyboard stays down.
 */
export function DialogContent({ className, children, ...props }: ComponentProps<typeof Primitive.Content>) {
  const [panel, setPanel] = useState<HTMLDivElement | null>(null)
  const closeButton = useRef<HTMLButtonElement>(null)
  const keyboard = useKeyboardInset()
  useFormEnterNavigation(panel)

  return (
    <Primitive.Portal>
      <Primitive.Overlay className="dialog-place" style={keyboard ? { paddingBottom: keyboard } : undefined}>
        <Primitive.Content
          aria-describedby={undefined}
          onOpenAutoFocus={(event) => {
            returnFocus.remember(event)
            focusWhatWasAskedFor(event)
          }}
          onCloseAutoFocus={returnFocus.giveBack}
          {...props}
          inert={use(IsClosing)}
          className="dialog-frame"
          data-keyboard={keyboard > 0 || undefined}
          style={keyboard ? { maxHeight: `calc(100dvh - ${keyboard}px)` } : undefined}
          onPointerDownOutside={(event) => {
            if (isAbove(event.target)) event.preventDefault()
            props.onPointerDownOutside?.(event)
          }}
        >
          <FingerCover />
          <DragHandle onDragged={() => closeButton.current?.click()} />
          <div ref={setPanel} tabIndex={isOnlyText(panel) ? 0 : undefined} className={classes('dialog-panel', className)}>
            {children}
          </div>
          <Primitive.Close
            ref={closeButton}
            aria-label="Close"
            className={buttonClasses({ variant: 'link', size: 'icon' }, 'absolute top-2 right-2 bg-surface text-ink-3')}
          >
            <X aria-hidden />
          </Primitive.Close>
        </Primitive.Content>
      </Primitive.Overlay>
    </Primitive.Portal>
  )
}

/** Title and description. The title stays in sight while the dialog scrolls. */
export function DialogHeader({ className, ...props }: ComponentProps<'div'>) {
  return <div {...props} className={classes('dialog-header', className)} />
}

/** Stays in sight at the bottom. On phones the last button, the main one, stands on top. */
export function DialogFooter({ className, ...props }: ComponentProps<'div'>) {
  return <div {...props} className={classes('dialog-footer', className)} />
}

export function DialogTitle({ className, ...props }: ComponentProps<typeof Primitive.Title>) {
  return <Primitive.Title {...props} className={classes('dialog-title', className)} />
}

export function DialogDescription({ className, ...props }: ComponentProps<typeof Primitive.Description>) {
  return <Primitive.Description {...props} className={classes('dialog-description', className)} />
}

/** Closing a message must not close the dialog below it, nor must the second of two quick taps where another dialog has just closed. */
export const isAbove = (target: EventTarget | null) =>
  target instanceof Element && target.closest('[data-sonner-toaster], .dialog-place[data-state=closed]') !== null

function focusWhatWasAskedFor(event: Event) {
  event.preventDefault()
  const dialog = event.target as HTMLElement
  const field = dialog.querySelector<HTMLElement>('[data-autofocus]') ?? dialog
  field.focus()
}

/** Then the panel itself takes the focus, so that the keys can scroll it. */
const isOnlyText = (panel: HTMLElement | null) => panel !== null && !panel.querySelector('a, button, input, textarea, [tabindex]')

const DRAG_TO_CLOSE_PX = 90

/** The bar at the top of the sheet: pulled down, it closes it. Everybody else has the close button. */
export function DragHandle({ onDragged, className = 'sm:hidden' }: { onDragged: () => void; className?: string }) {
  const start = useRef<number>(undefined)

  const move = (event: PointerEvent<HTMLDivElement>) => {
    if (start.current === undefined) return 0
    const distance = Math.max(0, event.clientY - start.current)
    const sheet = event.currentTarget.parentElement
    if (sheet) sheet.style.translate = `0 ${distance}px`
    return distance
  }
  const release = (event: PointerEvent<HTMLDivElement>) => {
    const sheet = event.currentTarget.parentElement
    const dragged = move(event) > DRAG_TO_CLOSE_PX
    start.current = undefined
    if (dragged && event.type === 'pointerup') onDragged()
    // A dialog that closes slides on from where it is; one that stays goes back to its place.
    requestAnimationFrame(() => {
      if (sheet?.dataset.state === 'open') sheet.style.translate = ''
    })
  }

  return (
    <div
      aria-hidden
      className={classes('grid h-6 shrink-0 cursor-grab touch-none place-items-center', className)}
      onPointerDown={(event) => {
        event.currentTarget.setPointerCapture(event.pointerId)
        start.current = event.clientY
      }}
      onPointerMove={move}
      onPointerUp={release}
      onPointerCancel={release}
    >
      <span className="h-1 w-10 rounded-full bg-line" />
    </div>
  )
}
