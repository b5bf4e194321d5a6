import type { Database } from '#/core/backend/database'
import { logFailure } from '#/core/backend/requests'
import { createListeners } from '#/core/listeners'

type Notification = Database['public']['Tables']['notifications']['Row']
export type InboxRow = Pick<Notification, 'id' | 'title' | 'message' | 'is_read' | 'link' | 'type' | 'created_at'>

export const PAGE_SIZE = 20

export type InboxState = {
  /** The newest first; undefined until the first page has come. */
  rows: readonly InboxRow[] | undefined
  hasMore: boolean
  isLoading: boolean
  /** The first page, or the next one, could not be read. */
  isFailed: boolean
}

type Change = (rows: readonly InboxRow[]) => readonly InboxRow[]
/** As the backend reports it; a deleted row comes with its keys alone. */
export type InboxEvent = { eventType: 'INSERT' | 'UPDATE'; new: InboxRow } | { eventType: 'DELETE'; old: Partial<InboxRow> }

const changeOf = (event: InboxEvent): Change => {
  if (event.eventType === 'DELETE') return (rows) => rows.filter(({ id }) => id !== event.old.id)
  const { new: row, eventType } = event
  if (eventType === 'UPDATE') return (rows) => rows.map((held) => (held.id === row.id ? { ...held, ...row } : held))
  return (rows) => (rows.some(({ id }) => id === row.id) ? rows : [row, ...rows])
}

/**
 * The newest page takes the place of the rows that it covers. When it holds none of them, more has come than fits a page: the older
 * rows are given up, or those between would never be read.
 */
function joinNewest(held: readonly InboxRow[], page: readonly InboxRow[]): InboxRow[] {
  const ids = new Set(page.map(({ id }) => id))
  const lastShared = held.findLastIndex(({ id }) => ids.has(id))
  return page.length < PAGE_SIZE || lastShared < 0 ? [...page] : [...page, ...held.slice(lastShared + 1)]
}

function joinOlder(held: readonly InboxRow[], page: readonly InboxRow[]): InboxRow[] {
  const ids = new Set(held.map(({ id }) => id))
  return [...held, ...page.filter(({ id }) => !ids.has(id))]
}

/** The notifications of one user as far as they are loaded, kept in line with what happens at the backend. */
export function createInbox(readPage: (offset: number) => Promise<InboxRow[]>) {
  let state: InboxState = { rows: undefined, hasMore: true, isLoading: false, isFailed: false }
  const listeners = createListeners<InboxState>('inbox')
  let running: 'newest' | 'older' | undefined
  const waiting = { newest: false, older: false }
  /** What happened while a page was on its way: the page may not know of it yet. */
  let meanwhile: Change[] = []
  /** Rows that are shown as read although the backend has not confirmed it. */
  let unconfirmed = new Set<string>()

  function update(change: Partial<InboxState>) {
    state = { ...state, ...change }
    listeners.notify(state)
  }

  function apply(change: Change) {
    if (running) meanwhile.push(change)
    if (state.rows) update({ rows: change(state.rows) })
  }

  async function load(part: 'newest' | 'older'): Promise<void> {
    // The end of the list asks again when the running page has come.
    if (running) waiting[part] ||= part === 'newest' || running === 'newest'
    if (running) return
    running = part
    meanwhile = []
    update({ isLoading: true })
    try {
      const page = await readPage(part === 'newest' ? 0 : (state.rows?.length ?? 0))
      const rows = (part === 'newest' ? joinNewest : joinOlder)(state.rows ?? [], page)
      const reachesEnd = part === 'older' || rows.length === page.length
      update({
        rows: meanwhile.reduce((changed, change) => change(changed), rows as readonly InboxRow[]),
        hasMore: reachesEnd ? page.length === PAGE_SIZE : state.hasMore,
        isFailed: false,
      })
    } catch (error) {
      logFailure('inbox', error)
      update({ isFailed: state.isFailed || !state.rows || part === 'older' })
    }
    running = undefined
    update({ isLoading: false })
    const next = waiting.newest ? 'newest' : waiting.older && state.hasMore ? 'older' : undefined
    waiting[next ?? 'older'] = false
    if (next) await load(next)
  }

  return {
    getState: () => state,
    subscribe: listeners.subscribe,
    readNewest: () => void load('newest'),
    readOlder: () => void load('older'),

    receive(event: InboxEvent) {
      if (event.eventType === 'UPDATE') unconfirmed.delete(event.new.id)
      apply(changeOf(event))
    },

    /** All rows are read at once on screen, and unread again when `store` fails. */
    async markAllRead(store: () => Promise<unknown>): Promise<void> {
      const marked = new Set<string>()
      unconfirmed = marked
      apply((rows) =>
        rows.map((row) => {
          if (row.is_read) return row
          marked.add(row.id)
          return { ...row, is_read: true }
        }),
      )
      try {
        await store()
      } catch (error) {
        logFailure('markAllRead', error)
        apply((rows) => rows.map((row) => (marked.has(row.id) ? { ...row, is_read: false } : row)))
      }
    },
  }
}
