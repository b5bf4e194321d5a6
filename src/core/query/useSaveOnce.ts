import { replaceEqualDeep } from '@tanstack/react-query'
import { useEffect, useRef, useState } from 'react'
import { dismissError } from '#/core/ui/toast'
import { uuid } from '#/core/uuid'

/** Files are the same only as files: written as text, every photo equals the next one. */
const isSameEntry = (one: unknown, other: unknown) => replaceEqualDeep(one, other) === one

type Correctable<Entry> = {
  open: boolean
  /** Whom the record is about, where the user can choose. */
  about?: (entry: Entry) => string
}

/**
 * Stores what a user enters, and stores it once. While it is on its way another `save` does nothing and answers undefined.
 * `store` gives the record the id that it gets here. An entry that is tried again unchanged keeps its id, since an attempt that
 * got no answer may have arrived: `isRepeated` tells `store` to expect that. Once an attempt has succeeded, the same entry is a
 * new one.
 *
 * With `correctable`, an entry that was changed before it is tried again keeps its id too, as long as the dialog stays open and the record
 * is about the same one. The backend takes an id once: the attempt that arrives first stands, and `store` tells the user.
 */
export function useSaveOnce<Entry, Result extends { ok: boolean }>(
  store: (entry: Entry, id: string, isRepeated: boolean) => Promise<Result>,
  correctable?: Correctable<Entry>,
) {
  const [isSaving, setIsSaving] = useState(false)
  const isBusy = useRef(false)
  const failed = useRef<{ id: string; entry: Entry; opening: number }[]>([])
  const opening = useRef(0)
  const isOpen = correctable?.open
  useEffect(() => {
    if (isOpen) opening.current += 1
  }, [isOpen])

  /** The attempt whose record this entry is. */
  function findEarlier(entry: Entry) {
    const same = failed.current.find((other) => isSameEntry(other.entry, entry))
    if (same || !correctable) return same
    const { about } = correctable
    return failed.current.findLast((other) => other.opening === opening.current && about?.(other.entry) === about?.(entry))
  }

  async function save(entry: Entry): Promise<Result | undefined> {
    // A second tap can come before the button has changed.
    if (isBusy.current) return
    isBusy.current = true
    dismissError()
    const earlier = findEarlier(entry)
    const id = earlier?.id ?? uuid()
    failed.current.push({ id, entry, opening: opening.current })
    try {
      // First the record, then the screen: the device writes while the page is drawn anew.
      const storing = store(entry, id, earlier !== undefined)
      setIsSaving(true)
      const result = await storing
      // What is about others may still have arrived.
      if (result.ok) failed.current = failed.current.filter((other) => correctable?.about?.(other.entry) !== correctable?.about?.(entry))
      return result
    } finally {
      isBusy.current = false
      setIsSaving(false)
    }
  }

  return { save, isSaving }
}
