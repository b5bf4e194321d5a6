import { replaceEqualDeep } from '@tanstack/react-query'
import { useRef, useState } from 'react'
import { dismissError } from '#/core/ui/toast'
import { uuid } from '#/core/uuid'

/** Files are the same only as files: written as text, every photo equals the next one. */
const isSameEntry = (one: unknown, other: unknown) => replaceEqualDeep(one, other) === one

/**
 * Stores what a user enters, and stores it once. While it is on its way another `save` does nothing and answers undefined.
 * `store` gives the record the id that it gets here. An entry that is tried again unchanged keeps its id, since an attempt that
 * got no answer may have arrived: `isRepeated` tells `store` to expect that. Once an attempt has succeeded, the same entry is a
 * new one.
 */
export function useSaveOnce<Entry, Result extends { ok: boolean }>(
  store: (entry: Entry, id: string, isRepeated: boolean) => Promise<Result>,
) {
  const [isSaving, setIsSaving] = useState(false)
  const isBusy = useRef(false)
  const failed = useRef<{ id: string; entry: Entry }[]>([])

  async function save(entry: Entry): Promise<Result | undefined> {
    // A second tap can come before the button has changed.
    if (isBusy.current) return
    isBusy.current = true
    dismissError()
    const earlier = failed.current.find((other) => isSameEntry(other.entry, entry))
    const attempt = earlier ?? { id: uuid(), entry }
    if (!earlier) failed.current.push(attempt)
    try {
      // First the record, then the screen: the device writes while the page is drawn anew.
      const storing = store(entry, attempt.id, earlier !== undefined)
      setIsSaving(true)
      const result = await storing
      if (result.ok) failed.current = []
      return result
    } finally {
      isBusy.current = false
      setIsSaving(false)
    }
  }

  return { save, isSaving }
}
