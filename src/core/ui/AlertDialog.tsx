import * as Primitive from 'radix-ui/alert-dialog'
import type { ReactNode } from 'react'
import { Button } from './Button'
import { FingerCover } from './FingerCover'
import { returnFocus } from './returnFocus'

type AlertDialogProps = {
  open: boolean
  onOpenChange: (open: boolean) => void
  title: ReactNode
  description: ReactNode
  /** What else has to be told with the answer. */
  children?: ReactNode
  confirmLabel: string
  cancelLabel?: string
  destructive?: boolean
  /** While the answer is being carried out, it can neither be repeated nor left. The caller closes the question. */
  busy?: boolean
  /** False while what has to be known before the answer is still being read. */
  isReady?: boolean
  /** A button with a third answer. */
  otherAnswer?: ReactNode
  onConfirm: () => void
}

/** A question that has to be answered: a tap beside it does not close it. */
export function AlertDialog(props: AlertDialogProps) {
  const {
    open,
    onOpenChange,
    title,
    description,
    children,
    confirmLabel,
    cancelLabel = 'Bekor qilish',
    destructive,
    busy,
    isReady = true,
    otherAnswer,
    onConfirm,
  } = props
  return (
    <Primitive.Root open={open} onOpenChange={(next) => !busy && onOpenChange(next)}>
      <Primitive.Portal>
        <Primitive.Overlay className="dialog-place">
          <Primitive.Content
            inert={!open}
            className="dialog-frame"
            onOpenAutoFocus={returnFocus.remember}
            onCloseAutoFocus={returnFocus.giveBack}
          >
            <FingerCover />
            <div className="dialog-panel gap-1 pt-6 sm:max-w-md">
              <div className="grid gap-1 text-center sm:text-left">
                <Primitive.Title className="text-xl font-bold wrap-anywhere">{title}</Primitive.Title>
                <Primitive.Description className="text-ink-2 wrap-anywhere">{description}</Primitive.Description>
              </div>
              {children && <div className="mt-4">{children}</div>}
              <div className="mt-5 flex flex-col-reverse gap-2.5 sm:flex-row sm:justify-end">
                <Primitive.Cancel asChild>
                  <Button variant="outline" disabled={busy}>
                    {cancelLabel}
                  </Button>
                </Primitive.Cancel>
                {otherAnswer}
                <Button variant={destructive ? 'destructive' : 'primary'} busy={busy} disabled={!isReady} onClick={onConfirm}>
                  {confirmLabel}
                </Button>
              </div>
            </div>
          </Primitive.Content>
        </Primitive.Overlay>
      </Primitive.Portal>
    </Primitive.Root>
  )
}
