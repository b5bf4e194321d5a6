import type { ReactNode } from 'react'
import type { toast as Show } from 'sonner'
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

let connect: (show: typeof Show) => void
const host = new Promise<typeof Show>((resolve) => {
  connect = resolve
})

/** The host comes after the first screen. Until it calls this, the messages wait. */
export const showToastsWith = (show: typeof Show): void => connect(show)

/** A message in one line: `notify.success('Saqlandi')`. */
export const notify = {
  success: (text: string, options?: ToastOptions) => void host.then((show) => show.success(text, options)),
  info: (text: string, options?: ToastOptions) => void host.then((show) => show.info(text, options)),
  warning: (text: string, options?: ToastOptions) => void host.then((show) => show.warning(text, options)),
  error: (text: string, options?: ToastOptions) => {
    hapticError()
    void host.then((show) => show.error(text, { duration: ERROR_DURATION_MS, ...options }))
  },
}

/** A message with a title. */
export function toast({ title, destructive = false, ...options }: ToastOptions & { title: string; destructive?: boolean }): void {
  if (destructive) notify.error(title, options)
  else notify.info(title, options)
}

/** The usual message of a failure. */
export const showError = (text: string, options?: ToastOptions): void => notify.error('Xatolik', { description: text, ...options })

/** Takes away what is shown: the user has gone on, and an old message would speak of the new state. */
export const dismissToasts = (): void => void host.then((show) => show.dismiss())
