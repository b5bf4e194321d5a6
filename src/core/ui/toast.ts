import type { ReactNode } from 'react'
import type { toast as Show } from 'sonner'
import { hapticError } from '#/core/haptics'
import { keepUnread, listUnread, markRead } from './unreadMessages'

type ToastOptions = {
  description?: ReactNode
  /** Milliseconds on screen. */
  duration?: number
  action?: { label: string; onClick: () => void }
  /** A toast with the id of one that is still shown takes its place. */
  id?: string
  /** For an error that only says what is still missing: the phone does not vibrate. */
  isQuiet?: boolean
}

type Message = ToastOptions & { kind: 'success' | 'info' | 'warning' | 'error'; text: string; onRead?: () => void }

/** An error has to be read and understood, a confirmation only seen. */
const ERROR_DURATION_MS = 7000

let connect: (show: typeof Show) => void
const host = new Promise<typeof Show>((resolve) => {
  connect = resolve
})

/** The host comes after the first screen. Until it calls this, the messages wait. */
export const showToastsWith = (show: typeof Show): void => connect(show)

let shown: { message: Message; close: () => void } | undefined
let waiting: Message[] = []

/**
 * There is one message at a time, the newest. A confirmation waits until an error has been read; one that has to be
 * answered or read comes back when the newer one has gone.
 */
function put(message: Message, show: typeof Show) {
  const before = shown
  const isReplaced = (other: Message) => other.id !== undefined && other.id === message.id
  waiting = waiting.filter((other) => !isReplaced(other))
  if (before && !isReplaced(before.message)) {
    if (before.message.action) waiting.push(before.message)
    else if (before.message.kind === 'error' && message.kind !== 'error') {
      waiting.push(message)
      return
    }
  }

  const { kind, text, description, duration, action } = message
  const onGone = () => {
    if (shown !== current) return
    shown = undefined
    message.onRead?.()
    const next = waiting.pop()
    if (next) put(next, show)
  }
  const answer = () => {
    onGone()
    action?.onClick()
  }
  const id = show[kind](text, {
    icon: /\p{Extended_Pictographic}/u.test(text) ? null : undefined, // an emoji is the sign
    description,
    duration,
    action: action && { label: action.label, onClick: answer },
    onAutoClose: onGone,
    onDismiss: onGone,
  })
  // The host draws a message a moment late, and cannot take away what is not there yet.
  const current = { message, close: () => void setTimeout(() => show.dismiss(id)) }
  shown = current
  before?.close()
}

/** A message in one line: `notify.success('Saqlandi')`. */
export const notify = {
  success: (text: string, options?: ToastOptions) => void host.then((show) => put({ kind: 'success', text, ...options }, show)),
  info: (text: string, options?: ToastOptions) => void host.then((show) => put({ kind: 'info', text, ...options }, show)),
  warning: (text: string, options?: ToastOptions) => void host.then((show) => put({ kind: 'warning', text, ...options }, show)),
  error: (text: string, options?: ToastOptions) => {
    if (!options?.isQuiet) hapticError()
    void host.then((show) => put({ kind: 'error', text, duration: ERROR_DURATION_MS, ...options }, show))
  },
}

/** For what must not be missed, such as money that was not booked. It stays until its user closes it, also over a restart. */
export function notifyUntilRead(kind: 'info' | 'warning', text: string, description: string): void {
  showUntilRead({ kind, text, description, id: keepUnread({ kind, text, description }) })
}

/** Shows at the start what was not read before. */
export const showUnread = (): void => listUnread().forEach(showUntilRead)

function showUntilRead(message: Message & { id: string }): void {
  const untilRead = {
    action: { label: 'Tushunarli', onClick: () => {} },
    duration: Number.POSITIVE_INFINITY,
    onRead: () => markRead(message.id),
  }
  void host.then((show) => {
    if (shown?.message.id !== message.id) put({ ...message, ...untilRead }, show) // the start may list what has just been told
  })
}

/** A message with a title. */
export function toast({ title, destructive = false, ...options }: ToastOptions & { title: string; destructive?: boolean }): void {
  if (destructive) notify.error(title, options)
  else notify.info(title, options)
}

/** The usual message of a failure. */
export const showError = (text: string, options?: ToastOptions): void => notify.error('Xatolik', { description: text, ...options })

/** Takes an error away when the user tries again; one with a button stays. */
export const dismissError = (): void =>
  void host.then(() => {
    if (shown?.message.kind === 'error' && !shown.message.action) shown.close()
  })

/** Takes away what is shown: the user has gone on, and an old message would speak of the new state. */
export const dismissToasts = (): void =>
  void host.then(() => {
    waiting = []
    const last = shown
    shown = undefined
    last?.close()
  })
