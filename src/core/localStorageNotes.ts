import { logFailure, withTimeout } from './backend/requests'
import { runInStore } from './localDatabase'

// The browser writes `localStorage` to the disk up to a minute late, and phones end applications without a word. The next start would find
// what stood there before: the session of a colleague who has signed out, an entry as if it had never been sent. So every text is also
// noted in the database, which writes at once.

/** The number of the last change. Read at a start, it tells up to which one the disk has them. */
const CHANGES_KEY = 'qx:changes'
const NOTE = 'localStorage:'
/** So many are not made before the disk has the first of them. */
const CHANGES_AT_ONCE = 1000
/** A phone whose database does not answer starts with what it has. */
const READ_LIMIT_MS = 3000

type Note = { key: string; value: { text: string | null; change: number }; updated_at: number }

/** When it is done, `localStorage` is as the last run has left it. Whoever reads it at the start waits for that. */
export const recalled: Promise<void> = 'Storage' in globalThis ? recall() : Promise.resolve()

async function recall(): Promise<void> {
  try {
    const reading: Promise<Note[]> = runInStore('native_kv', 'readonly', (store) => store.getAll(IDBKeyRange.bound(NOTE, `${NOTE}\uffff`)))
    const notes = await withTimeout(reading, READ_LIMIT_MS, 'localStorage notes')
    restore(notes)
    // A page that is left at once takes its last notes with it.
    const noted = new Map(notes.map(({ key, value }) => [key.slice(NOTE.length), value.text]))
    for (const name of new Set([...noted.keys(), ...Object.keys(localStorage)]))
      if ((noted.get(name) ?? null) !== localStorage.getItem(name)) note(name)
  } catch (error) {
    logFailure('localStorage notes', error)
  }
  noteChanges()
}

const lastChange = () => Number(localStorage.getItem(CHANGES_KEY) ?? 0)

function restore(notes: Note[]): void {
  const known = lastChange()
  const lost = notes.filter(({ value }) => value.change > known)
  for (const { key, value } of lost) {
    const name = key.slice(NOTE.length)
    if (value.text === null) localStorage.removeItem(name)
    else localStorage.setItem(name, value.text)
  }
  if (lost.length > 0) localStorage.setItem(CHANGES_KEY, String(Math.max(...lost.map(({ value }) => value.change))))
  const isDone = ({ value }: Note) => value.text === null && value.change < known - CHANGES_AT_ONCE
  void writeNotes((store) => notes.filter(isDone).map(({ key }) => store.delete(key)))
}

const changed = new Set<string>()

function note(name: string): void {
  if (name === CHANGES_KEY) return
  if (changed.size === 0) queueMicrotask(noteChanged)
  changed.add(name)
}

function noteChanged(): void {
  const change = lastChange() + 1
  const texts = [...changed].map((name) => [name, localStorage.getItem(name)] as const)
  changed.clear()
  void writeNotes((store) =>
    texts.map(([name, text]) => store.put({ key: NOTE + name, value: { text, change }, updated_at: Date.now() } satisfies Note)),
  )
  try {
    // Behind the changes, or the disk could have the number without them.
    localStorage.setItem(CHANGES_KEY, String(change))
  } catch {
    // On a full device the next start takes them for lost, and finds the same texts.
  }
}

type NoteStore = { put(note: Note): Promise<unknown>; delete(key: string): Promise<unknown> }

const writeNotes = (work: (store: NoteStore) => Promise<unknown>[]) =>
  runInStore('native_kv', 'readwrite', (store) => Promise.all(work(store))).catch((error) => logFailure('localStorage notes', error))

function noteChanges(): void {
  const { setItem, removeItem } = Storage.prototype
  Storage.prototype.setItem = function (name, text) {
    setItem.call(this, name, text)
    if (this === localStorage) note(name)
  }
  Storage.prototype.removeItem = function (name) {
    removeItem.call(this, name)
    if (this === localStorage) note(name)
  }
}
