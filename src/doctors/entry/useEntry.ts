import { useEffect, useRef, useState } from 'react'
import { NO_CONNECTION, toFriendlyError } from '#/core/backend/errors'
import { logFailure } from '#/core/backend/requests'
import type { Attempt } from '#/core/backend/storeOnce'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { notify } from '#/core/ui/toast'
import { LostAnswer } from './storeNew'

type EntryOptions<Entry, Answer> = {
  /** Names the dialog, and whom it is about where the entry itself does not say it. */
  form: string
  /** As in `useSaveOnce`. */
  beside?: readonly (keyof Entry)[]
  /** Throws what the user is told. */
  write: (entry: Entry, attempt: Attempt) => Promise<Answer>
  /** Says what was stored, and prints it. The dialog stays busy meanwhile: another press would be another record. */
  onStored: (entry: Entry, answer: Answer) => unknown
  /** Reads again what the page shows. */
  onChanged: () => void
  onClose: () => void
  /** Takes away what an attempt without an answer may have left. Answers whether it was complete, and so stands. A constant function. */
  undo?: (id: string) => Promise<boolean>
  /** For a failure that says nothing. */
  failure: string
}

export type EntryState = {
  isSaving: boolean
  /** There after an attempt without an answer: sends the same again. Until then its fields stay as they were sent. */
  retry?: () => void
  leave: () => void
}

function undoInSilence(undo: EntryOptions<never, never>['undo'], id: string | undefined): void {
  if (undo && id) undo(id).catch((error) => logFailure('useEntry: undo', error))
}

/** What a dialog writes, once, whatever the network loses. Hold it outside the form: an entry that is typed anew is known again. */
export function useEntry<Entry, Answer>({ form, beside, write, onStored, onChanged, onClose, undo, failure }: EntryOptions<Entry, Answer>) {
  const [unsure, setUnsure] = useState<{ id: string; entry: Entry }>()
  const unsureId = useRef<string>(undefined)
  const hasLeft = useRef(false)

  function settle(next?: { id: string; entry: Entry }) {
    unsureId.current = next?.id
    setUnsure(next)
    if (hasLeft.current) undoInSilence(undo, next?.id)
  }

  // Who leaves the page gives up too, also while the answer is still awaited.
  useEffect(() => {
    hasLeft.current = false
    return () => {
      hasLeft.current = true
      undoInSilence(undo, unsureId.current)
    }
  }, [undo])

  const { save, isSaving } = useSaveOnce(
    async (entry: Entry, id, isRepeated) => {
      // Nothing leaves the phone now, so this attempt cannot be the one that has arrived.
      if (!navigator.onLine) {
        notify.error(NO_CONNECTION)
        return { ok: false }
      }
      let answer: Answer
      try {
        answer = await write(entry, { id, isRepeated })
      } catch (error) {
        settle(error instanceof LostAnswer ? { id, entry } : undefined)
        notify.error(toFriendlyError(error, failure))
        return { ok: false }
      }
      settle()
      await onStored(entry, answer)
      onChanged()
      onClose()
      return { ok: true }
    },
    { name: form, about: 'itself', beside },
  )

  const { save: giveUp, isSaving: isLeaving } = useSaveOnce(async (id: string) => {
    try {
      return { ok: true, stands: (await undo?.(id)) === true }
    } catch (error) {
      notify.error(toFriendlyError(error))
      return { ok: false, stands: false }
    }
  })

  async function leave() {
    if (isSaving) return
    const left = unsure && (await giveUp(unsure.id))
    if (unsure && !left?.ok) return
    // All of it is there: saved once more it is found, and ends as it should have.
    if (unsure && left?.stands) return void save(unsure.entry)
    settle()
    if (unsure) onChanged()
    onClose()
  }

  const state: EntryState = {
    isSaving: isSaving || isLeaving,
    retry: unsure && (() => void save(unsure.entry)),
    leave: () => void leave(),
  }
  return { save, state }
}
