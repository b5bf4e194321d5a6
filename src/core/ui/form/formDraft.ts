import { readStoredSessionUser } from '#/core/backend/storedSession'
import { createListeners } from '#/core/listeners'

const SAVE_DELAY_MS = 500
const MAX_AGE_MS = 24 * 60 * 60 * 1000

/** The fields of a form by name. What the form keeps with them has a name that begins with `__` and is no entry of the user. */
export type DraftValues = Record<string, unknown>

export type DraftState = {
  /** A draft is stored that the form does not show. */
  hasDraft: boolean
  lastSaved: Date | null
}

/**
 * The draft of one form: kept on the device for the signed-in user while he types, offered when he comes back.
 * `onFirstSave` tells him that his entries are safe.
 */
export function createFormDraft(formKey: string, onFirstSave: () => void) {
  const account = currentAccount()
  const key = `form_draft_${account}_${formKey}`
  const sharedKey = `form_draft_${formKey}`

  let state: DraftState = { hasDraft: false, lastSaved: null }
  const listeners = createListeners<DraftState>('formDraft')
  let values: DraftValues = {}
  let untouched: string | undefined
  let current: string | undefined
  let offered: DraftValues | null = null
  let isAccepted = false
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
    if (currentAccount() !== account || !store(key, values)) return
    if (!state.lastSaved && !isAccepted) onFirstSave()
    update({ lastSaved: new Date() })
  }

  function offer(draft: DraftValues | null) {
    offered = draft && listEntries(draft).some((value) => !isBlank(value)) ? draft : null
    update({ hasDraft: offered !== null })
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

    wouldLoseEntries: () => !isAccepted && (timer !== undefined || state.lastSaved !== null) && hasContent(values),

    /** Looks for a draft, because the form opens. */
    refresh() {
      moveFromSharedKey(sharedKey, key)
      offer(read(key))
    },

    /** Looks again while the form is in use: what it holds itself, or has taken over, is no news to the user. */
    recheck() {
      const draft = read(key)
      const isKnown = draft !== null && (isAccepted || JSON.stringify(draft) === current)
      if (!isKnown) offer(draft)
    },

    get: () => offered ?? read(key),

    accept() {
      stopWaiting()
      isAccepted = true
      untouched = current
      // Values that the form started with may have taken the draft's place meanwhile.
      if (offered) store(key, offered)
      update({ hasDraft: false })
    },

    /** The entries are saved or given up; what is typed from now on is a new draft. */
    clear() {
      stopWaiting()
      remove(key)
      remove(sharedKey)
      offered = null
      isAccepted = false
      update({ hasDraft: false, lastSaved: null })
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

function read(key: string): DraftValues | null {
  try {
    const { __savedAt, ...values } = JSON.parse(localStorage.getItem(key) ?? '')
    const isFresh = Date.now() - Date.parse(__savedAt) <= MAX_AGE_MS
    if (!isFresh) localStorage.removeItem(key)
    return isFresh ? values : null
  } catch {
    return null
  }
}

/** False when the device refuses: a form works without drafts too. */
function store(key: string, values: DraftValues): boolean {
  try {
    localStorage.setItem(key, JSON.stringify({ ...values, __savedAt: new Date() }))
    return true
  } catch {
    return false
  }
}

function remove(key: string) {
  try {
    localStorage.removeItem(key)
  } catch {
    // A device that stores nothing has nothing to remove.
  }
}

/** Earlier versions kept one draft for all users of the device. */
function moveFromSharedKey(sharedKey: string, key: string) {
  try {
    const draft = localStorage.getItem(sharedKey)
    if (draft && !localStorage.getItem(key)) localStorage.setItem(key, draft)
    if (draft) localStorage.removeItem(sharedKey)
  } catch {
    // Nothing is stored here.
  }
}
