import { readStoredSessionUser } from '#/core/backend/storedSession'
import { DAY_MS } from '#/core/days'
import { deviceStore } from '#/core/deviceStore'
import { createListeners } from '#/core/listeners'
import { sheetOf, takeUpSheet } from '#/core/query/unanswered'

const SAVE_DELAY_MS = 500
const MAX_AGE_MS = DAY_MS

/** The fields of a form by name. What the form keeps with them has a name that begins with `__` and is no entry of the user. */
export type DraftValues = Record<string, unknown>

export const besideEntries = (fields: object): DraftValues =>
  Object.fromEntries(Object.entries(fields).map(([name, value]) => [`__${name}`, value]))

/** What the user has entered, and the fields that the form has kept beside it, under their own names. */
export function splitDraft<Entries, Beside>(draft: DraftValues): [Partial<Entries>, Partial<Beside>] {
  const [entries, beside]: [DraftValues, DraftValues] = [{}, {}]
  for (const [name, value] of Object.entries(draft)) {
    if (name.startsWith('__')) beside[name.slice(2)] = value
    else entries[name] = value
  }
  return [entries as Partial<Entries>, beside as Partial<Beside>]
}

type DraftState = {
  /** A draft is stored that the form does not show. */
  hasDraft: boolean
  /** The form has taken a draft over. */
  isTakenUp: boolean
  lastSaved: Date | null
}

const FRESH: DraftState = { hasDraft: false, isTakenUp: false, lastSaved: null }

/**
 * The draft of one form: kept on the device for the signed-in user while he types, offered when he comes back.
 * `onFirstSave` tells him that his entries are safe. It knows the sheet on which they were typed: what was sent from there without an
 * answer is still the same record when the draft is taken up.
 */
export function createFormDraft(formKey: string, onFirstSave: () => void) {
  const account = currentAccount()
  const key = `form_draft_${account}_${formKey}`
  const sharedKey = `form_draft_${formKey}`
  /** What is typed while an earlier draft is still offered. */
  const besideKey = `${key}:beside`

  let state = FRESH
  const listeners = createListeners<DraftState>('formDraft')
  let values: DraftValues = {}
  let untouched: string | undefined
  let current: string | undefined
  let written: string | undefined
  let offered: DraftValues | null = null
  let isAside = false
  let timer: ReturnType<typeof setTimeout> | undefined

  function update(change: Partial<DraftState>) {
    state = { ...state, ...change }
    listeners.notify(state)
  }

  function stopWaiting() {
    clearTimeout(timer)
    timer = undefined
  }

  function save() {
    stopWaiting()
    // The next user of this phone must not find these figures, even if he came while they were being typed.
    if (currentAccount() !== account || !store(state.hasDraft ? besideKey : key, values, sheetOf(formKey))) return
    written = current
    isAside = false
    if (!state.lastSaved && !state.isTakenUp) onFirstSave()
    update({ lastSaved: new Date() })
  }

  function offer(draft: DraftValues | null) {
    offered = draft && listEntries(draft).some((value) => !isBlank(value)) ? draft : null
    update({ hasDraft: offered !== null })
  }

  /** Offers what is stored, unless the form holds it itself or has taken it over: that is no news to the user. */
  function recheck() {
    const draft = read(key)
    const isKnown = draft !== null && (state.isTakenUp || [current, written].includes(JSON.stringify(draft)))
    if (!isKnown) offer(draft)
  }

  function clear() {
    stopWaiting()
    for (const name of [key, besideKey, sharedKey]) remove(name)
    offered = null
    update(FRESH)
  }

  return {
    getState: () => state,
    subscribe: listeners.subscribe,

    /** What the form holds now. It is stored once it has rested for half a second. */
    setValues(newValues: DraftValues) {
      const text = JSON.stringify(newValues)
      if (text === current) return
      values = newValues
      current = text
      untouched ??= text
      stopWaiting()
      if (text !== untouched && hasContent(values)) timer = setTimeout(save, SAVE_DELAY_MS)
    },

    /** The form goes out of sight, perhaps for good: no time to wait. */
    saveNow() {
      if (timer) save()
    },

    wouldLoseEntries: () => !state.isTakenUp && (timer !== undefined || state.lastSaved !== null) && hasContent(values),

    /** Looks for a draft, because the form opens. */
    refresh() {
      move(sharedKey, key)
      if (!read(key)) move(besideKey, key)
      offer(read(key))
    },

    recheck,

    get: () => offered ?? read(key),

    /** The form takes the offered draft over; what was typed beside it goes. */
    accept() {
      stopWaiting()
      const sheet = readStored(key)?.__sheet
      if (sheet) takeUpSheet(formKey, sheet)
      untouched = current
      remove(besideKey)
      update({ hasDraft: false, isTakenUp: true })
    },

    /** The offered draft goes; what was typed beside it takes its place. */
    discard() {
      remove(key)
      offer(null)
      move(besideKey, key)
      recheck()
    },

    /** The entries are saved; what is typed from now on is a new draft. */
    clear() {
      // What is stored since they were set aside belongs to a form that was opened while these were being saved.
      if (!isAside) clear()
      isAside = false
    },

    /** The entries are safe elsewhere for the moment. Answers what brings all of it back. */
    setAside(): () => void {
      const stored = [key, besideKey].map((name) => [name, readText(name)] as const)
      const before = { state, offered }
      const sheet = sheetOf(formKey)
      clear()
      isAside = true
      return () => {
        isAside = false
        if (currentAccount() !== account) return
        if (readText(key)) return void store(besideKey, values, sheet) // of a form that was opened meanwhile
        for (const [name, text] of stored) if (text) storeText(name, text)
        offered = before.offered
        update(before.state)
        // They may have been saved before they had rested.
        if (current !== untouched && hasContent(values)) save()
      }
    },
  }
}

const currentAccount = () => readStoredSessionUser()?.id ?? 'anon'

const listEntries = (values: DraftValues) => Object.keys(values).flatMap((name) => (name.startsWith('__') ? [] : [values[name]]))

const isBlank = (value: unknown) => value === '' || value === 0 || value == null

/** Worth storing. Any value that is neither text nor number counts. */
function hasContent(values: DraftValues): boolean {
  return listEntries(values).some((value) => {
    if (typeof value === 'string') return value.trim() !== ''
    if (typeof value === 'number') return value > 0
    return value != null
  })
}

type Stored = DraftValues & { __savedAt: string; __sheet?: string }

function readStored(key: string): Stored | null {
  try {
    return JSON.parse(readText(key) ?? 'null')
  } catch {
    return null
  }
}

function read(key: string): DraftValues | null {
  const stored = readStored(key)
  if (!stored) return null
  const { __savedAt, __sheet, ...values } = stored
  const isFresh = Date.now() - Date.parse(__savedAt) <= MAX_AGE_MS
  if (!isFresh) remove(key)
  return isFresh ? values : null
}

const store = (key: string, values: DraftValues, sheet: string) =>
  storeText(key, JSON.stringify({ ...values, __savedAt: new Date(), __sheet: sheet }))

const { get: readText, set: storeText, remove } = deviceStore

/** Unless there is a draft already. Earlier versions kept one for all users of the device. */
function move(from: string, to: string) {
  const draft = readText(from)
  if (draft && !readText(to)) storeText(to, draft)
  if (draft) remove(from)
}
