import { useEffect, useRef, useState } from 'react'
import { dismissError } from '#/core/ui/toast'
import { beginAttempt, beginSheet } from './unanswered'

type RecordForm<Entry> = {
  /** Of this form alone. A draft with the same key belongs to it: taken up, it is still the same entry. */
  name: string
  /**
   * Whom or what a record is about: while that stays, a corrected entry is the same record. With null it is the same whatever is corrected,
   * also the person; with 'itself' a changed entry is always another one.
   */
  about: ((entry: Entry) => string) | 'itself' | null
  /** Remarks, and what the form only knows of the record: whatever they say, it is still the same one. */
  beside?: readonly (keyof Entry)[] | ((entry: Entry) => readonly (keyof Entry)[])
  /** The entry as the last release described it, if otherwise: what that one has sent without an answer must be found again for a day. */
  formerly?: (entry: Entry) => unknown
  /** Of a form that is empty whenever it opens. Without it the fields keep what was typed until it is stored. */
  open?: boolean
}

type Saving<Entry, Result> = {
  save: (entry: Entry) => Promise<Result | undefined>
  /** Disables the button that saves, also for a moment after a success: the second of two quick taps would store the same again. */
  isSaving: boolean
  /** Ends with the answer. For fields in which the next entry may begin while the button still rests. */
  isUnderWay: boolean
}

const REST_MS = 500

/** Does one thing at a time: while it is on its way another `save` does nothing and answers undefined. */
export function useSaveOnce<Entry, Result extends { ok: boolean }>(work: (entry: Entry) => Promise<Result>): Saving<Entry, Result>

/**
 * Also stores what a user enters once. `store` gives the record the id that it gets here, and the device keeps that id until an attempt
 * has succeeded, since one that got no answer may have arrived: `isRepeated` tells `store` to expect that. Whoever enters the same again
 * gets the same id, also after a restart, and so does an entry that was corrected before it was tried again, unless its `about` has
 * changed. The backend takes an id once: the attempt that arrives first stands, and `store` tells the user.
 */
export function useSaveOnce<Entry, Result extends { ok: boolean }>(
  store: (entry: Entry, id: string, isRepeated: boolean) => Promise<Result>,
  form: RecordForm<Entry>,
): Saving<Entry, Result>

export function useSaveOnce<Entry, Result extends { ok: boolean }>(
  store: (entry: Entry, id: string, isRepeated: boolean) => Promise<Result>,
  form?: RecordForm<Entry>,
): Saving<Entry, Result> {
  const [phase, setPhase] = useState<'ready' | 'saving' | 'saved'>('ready')
  const isBusy = useRef(false)
  const name = form?.name
  const isOpen = form?.open ?? true
  useEffect(() => {
    if (name && isOpen) beginSheet(name)
  }, [name, isOpen])
  useEffect(() => {
    if (phase !== 'saved') return
    const rest = setTimeout(setPhase, REST_MS, 'ready')
    return () => clearTimeout(rest)
  }, [phase])

  async function save(entry: Entry): Promise<Result | undefined> {
    // A second tap can come before the button has changed.
    if (isBusy.current) return
    isBusy.current = true
    dismissError()
    const attempt = form && beginAttempt(form.name, ...describe(entry, form))
    let isSaved = false
    try {
      // First the record, then the screen: the device writes while the page is drawn anew.
      const storing = store(entry, attempt?.id ?? '', attempt?.isRepeated ?? false)
      setPhase('saving')
      const result = await storing
      isSaved = result.ok
      if (isSaved) attempt?.stands()
      return result
    } finally {
      isBusy.current = false
      setPhase(isSaved ? 'saved' : 'ready')
    }
  }

  return { save, isSaving: phase !== 'ready', isUnderWay: phase === 'saving' }
}

function describe<Entry>(entry: Entry, { about, beside = [], formerly }: RecordForm<Entry>): [descriptions: unknown[], about?: unknown] {
  const remarks = typeof beside === 'function' ? beside(entry) : beside
  const record = remarks.length > 0 ? { ...entry, ...Object.fromEntries(remarks.map((name) => [name, undefined])) } : entry
  return [[record, formerly?.(entry) ?? entry], about === 'itself' ? record : about?.(entry)]
}
