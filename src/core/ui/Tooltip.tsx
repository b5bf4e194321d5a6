import * as Primitive from 'radix-ui/tooltip'
import type { ReactNode } from 'react'

type TooltipProps = { text: ReactNode; children: ReactNode; side?: 'top' | 'bottom'; delayMs?: number }

/** Explains a control to a mouse or keyboard user. A phone never shows it, so nothing may depend on it. */
export function Tooltip({ text, children, side = 'top', delayMs = 400 }: TooltipProps) {
  return (
    <Primitive.Provider delayDuration={delayMs}>
      <Primitive.Root>
        <Primitive.Trigger asChild>{children}</Primitive.Trigger>
        <Primitive.Portal>
          <Primitive.Content
            side={side}
            sideOffset={6}
            collisionPadding={12}
            className="z-50 max-w-72 animate-fade-in rounded-field bg-ink px-3 py-2 text-sm text-white"
          >
            {text}
          </Primitive.Content>
        </Primitive.Portal>
      </Primitive.Root>
    </Primitive.Provider>
  )
}
