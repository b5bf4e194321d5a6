import { CircleAlert, CircleCheck, Info, TriangleAlert, X } from 'lucide-react'
import type { CSSProperties, ReactNode } from 'react'
import { toast as show, Toaster } from 'sonner'
import { hapticError } from '#/core/haptics'

export type ToastOptions = {
  description?: ReactNode
  /** Milliseconds on screen. */
  duration?: number
  action?: { label: string; onClick: () => void }
  /** A toast with the id of one that is still shown takes its place. */
  id?: string
}

/** An error has to be read and understood, a confirmation only seen. */
const ERROR_DURATION_MS = 7000

/** A message in one line: `notify.success('Saqlandi')`. */
export const notify = {
  success: (text: string, options?: ToastOptions) => void show.success(text, options),
  info: (text: string, options?: ToastOptions) => void show.info(text, options),
  warning: (text: string, options?: ToastOptions) => void show.warning(text, options),
  error: (text: string, options?: ToastOptions) => {
    hapticError()
    show.error(text, { duration: ERROR_DURATION_MS, ...options })
  },
}

/** A message with a title. */
export function toast({ title, destructive = false, ...options }: ToastOptions & { title: string; destructive?: boolean }): void {
  if (destructive) notify.error(title, options)
  else notify.info(title, options)
}

/** Takes away what is shown: the user has gone on, and an old message would speak of the new state. */
export const dismissToasts = (): void => void show.dismiss()

/** Where the messages appear. Mounted once, by the application. */
export function ToastHost() {
  return (
    <Toaster
      position="top-center"
      closeButton
      expand
      containerAriaLabel="Xabarlar"
      offset={{ top: 'calc(env(safe-area-inset-top) + 16px)' }}
      mobileOffset={{ top: 'calc(env(safe-area-inset-top) + 12px)', left: 12, right: 12 }}
      style={{ '--width': '400px', fontFamily: 'inherit', pointerEvents: 'auto' } as CSSProperties}
      icons={{
        success: <CircleCheck aria-hidden className="text-[#7fd8b4]" />,
        info: <Info aria-hidden className="text-[#a9c6f5]" />,
        warning: <TriangleAlert aria-hidden className="text-[#f5c07a]" />,
        error: <CircleAlert aria-hidden className="text-[#f3a0a8]" />,
        close: <X aria-hidden className="size-4.5" />,
      }}
      toastOptions={{
        unstyled: true,
        closeButtonAriaLabel: 'Yopish',
        classNames: {
          toast: 'flex w-full items-start gap-3 rounded-card bg-ink py-3.5 pr-12 pl-4 text-white shadow-raised',
          icon: 'shrink-0 [&_svg]:size-5.5',
          content: 'min-w-0 flex-1',
          title: 'font-semibold',
          description: 'text-sm text-white/80',
          actionButton: 'min-h-11 -my-2.5 shrink-0 rounded-field px-3 font-semibold text-[#a9c6f5]',
          closeButton: 'absolute top-0.5 right-0.5 grid size-11 place-items-center rounded-field text-white/70',
        },
      }}
    />
  )
}
