import { X } from 'lucide-react'
import * as Primitive from 'radix-ui/dialog'
import type { ReactNode } from 'react'
import { buttonClasses } from './Button'
import { classes } from './classes'
import { isAbove } from './Dialog'
import { FingerCover } from './FingerCover'
import { returnFocus } from './returnFocus'

type SheetProps = {
  open: boolean
  onOpenChange: (open: boolean) => void
  title: ReactNode
  side?: 'left' | 'right'
  className?: string
  children: ReactNode
}

/** A panel as tall as the screen that slides in from its side, for lists and filters beside the page. */
export function Sheet({ open, onOpenChange, title, side = 'right', className, children }: SheetProps) {
  return (
    <Primitive.Root open={open} onOpenChange={onOpenChange}>
      <Primitive.Portal>
        <Primitive.Overlay className="fixed inset-0 z-50 animate-fade-in bg-ink/45 data-[state=closed]:animate-fade-out">
          <FingerCover />
        </Primitive.Overlay>
        <Primitive.Content
          onOpenAutoFocus={returnFocus.remember}
          onCloseAutoFocus={returnFocus.giveBack}
          onPointerDownOutside={(event) => isAbove(event.target) && event.preventDefault()}
          aria-describedby={undefined}
          inert={!open}
          data-side={side}
          className={classes('side-sheet', className)}
        >
          <div className="flex min-h-14 items-center gap-2 border-b pr-2 pl-4">
            <Primitive.Title className="min-w-0 flex-1 text-lg">{title}</Primitive.Title>
            <Primitive.Close aria-label="Yopish" className={buttonClasses({ variant: 'link', size: 'icon' }, 'text-ink-3')}>
              <X aria-hidden />
            </Primitive.Close>
          </div>
          <div className="min-h-0 flex-1 overflow-y-auto overscroll-contain p-4 pb-[max(1rem,env(safe-area-inset-bottom))]">{children}</div>
        </Primitive.Content>
      </Primitive.Portal>
    </Primitive.Root>
  )
}
