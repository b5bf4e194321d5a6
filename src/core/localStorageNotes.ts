import { logFailure, withTimeout } from './backend/requests'
import { runInStore } from './localDatabase'

// The browser writes `localStorage` to the disk up to a minute late, and phones end applications without a word. The next start would find
// what stood there before: the session of a colleague who has signed out, an entry as if it had never been sent. So every change is also
// noted in the database, which writes at once.

/** The number of the last change. Read at a start, it tells up to which one the disk has them. */
const CHANGES_KEY = 'qx:changes'
const NOTE = 'localStorage:'
/** By then the disk has it. */
const WRITTEN_AFTER_MS = 3600_000
/** A phone whose database does not answer starts with what it has. */
const READ_LIMIT_MS = 1000

type Note = { key: string; value: { text: string | null; change: number }; updated_at: number }

const lastChange = () => Number(localStorage.getItem(CHANGES_KEY) ?? 0)

/** When it is done, `localStorage` is as the last run has left it. Whoever reads it at the start waits for that. */
export const recalled: Promise<void> = 'Storage' in globalThis ? recall() : Promise.resolve()

async function recall(): Promise<void> {
  try {
    const reading: Promise<Note[]> = runInStore('native_kv', 'readonly', (store) => store.getAll(IDBKeyRange.bound(NOTE, `${NOTE}\uffff`)))
    restore(await withTimeout(reading, READ_LIMIT_MS, 'localStorage notes'))
  } catch (error) {
    logFailure('localStorage notes', error)
  }
  noteChanges()
}

function restore(notes: Note[]): void {
  const known = lastChange()
  const lost = notes.filter(({ value }) => value.change > known)
  for (const { key, value } of lost) {
    const name = key.slice(NOTE.length)
    if (value.text === null) localStorage.removeItem(name)
    else localStorage.setItem(name, value.text)
  }
  if (lost.length > 0) localStorage.setItem(CHANGES_KEY, String(Math.max(...lost.map(({ value }) => value.change))))
  const isOnDisk = ({ value, updated_at }: Note) => value.change <= known && Math.abs(Date.now() - updated_at) > WRITTEN_AFTER_MS
  void runInStore('native_kv', 'readwrite', (store) => Promise.all(notes.filter(isOnDisk).map(({ key }) => store.delete(key))))
}

function noteChanges(): void {
  const { setItem, removeItem } = Storage.prototype
  const changed = new Set<string>()

  function writeNotes() {
    const change = lastChange() + 1
    const notes = [...changed].map(
      (name): Note => ({ key: NOTE + name, value: { text: localStorage.getItem(name), change }, updated_at: Date.now() }),
    )
    changed.clear()
    const noted = runInStore('native_kv', 'readwrite', (store) => Promise.all(notes.map((note) => store.put(note))))
    noted.catch((error) => logFailure('localStorage notes', error))
    // Behind the changes, or the disk could have the number without them.
    setItem.call(localStorage, CHANGES_KEY, String(change))
  }

  function note(storage: Storage, name: string) {
    if (storage !== localStorage) return
    if (changed.size === 0) queueMicrotask(writeNotes)
    changed.add(name)
  }

  Storage.prototype.setItem = function (name, text) {
    setItem.call(this, name, text)
    note(this, name)
  }
  Storage.prototype.removeItem = function (name) {
    removeItem.call(this, name)
    note(this, name)
  }
}
