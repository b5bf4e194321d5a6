import { useRef } from 'react'
import { messageOf } from '#/core/backend/requests'

type Attempt<Sent> = { id: string; client: string; sent: Sent; opening: number }

/**
 * Remembers what was sent without an answer: it may have been stored, and sent again it would be there twice. The next entry for the same
 * client must first look for it. Once the dialog was closed only the very same entry does, for another one is meant as a new record.
 */
export function useUnanswered<Sent>() {
  const last = useRef<Attempt<Sent>>(undefined)
  /** How often the dialog was closed, now and when the save began that is under way: a save goes on behind a closed dialog. */
  const opening = useRef({ now: 0, ofSave: 0 })
  return {
    /** Every save begins with it. */
    find: (id: string, client: string) => {
      const { now } = opening.current
      opening.current.ofSave = now
      const attempt = last.current
      const isMeant = attempt && (attempt.id === id || (attempt.opening === now && attempt.client === client))
      return isMeant ? attempt : undefined
    },
    keep: (id: string, client: string, sent: Sent) => {
      last.current = { id, client, sent, opening: opening.current.ofSave }
    },
    forget: () => {
      last.current = undefined
    },
    /** The dialog closes. */
    leave: () => {
      opening.current.now += 1
    },
  }
}

/**
 * The backend has said no. Everything else leaves open whether the record has arrived; a request that was broken off has a code too, but
 * none of the database's.
 */
export function isRefusal(error: unknown): boolean {
  const code = error && typeof error === 'object' && 'code' in error ? String(error.code) : ''
  return /^(PGRST\d+|[\dA-Z]{5})$/.test(code)
}

/** What is to be deleted is not there: after a try without an answer, that one has done it. */
export const isGone = (error: unknown): boolean => /topilmadi/.test(messageOf(error))
