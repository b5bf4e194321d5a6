const minute = 60_000
export const day = 24 * 60 * minute
const free = 5
/** Whoever fills this up with invented logins needs as long as the longest pause for it. */
const mostRows = 100_000

/** So many wrong passwords in a row cost a minute, each further one twice as long as the last, and at most an hour. */
const pauseAfter = (wrong: number) => (wrong < free ? 0 : Math.min(2 ** (wrong - free), 60) * minute)

/** Wrong passwords in a row, by who was tried from where. A day later they are forgotten. */
export function countWrongPasswords(pause = pauseAfter) {
  const rows = new Map<string, { wrong: number; openAt: number; at: number }>()
  return {
    /** Counts an attempt as wrong before anybody looks at it, so that many at once are not looked at either. */
    begin(name: string): { isRefused: boolean; openAt: number } {
      const now = Date.now()
      const { wrong, openAt, at } = rows.get(name) ?? { wrong: 0, openAt: 0, at: now }
      if (openAt > now) return { isRefused: true, openAt }
      const inRow = at > now - day ? wrong + 1 : 1
      const row = { wrong: inRow, openAt: now + pause(inRow), at: now }
      rows.delete(name) // the oldest stand first
      rows.set(name, row)
      const [oldest] = rows.keys()
      if (rows.size > mostRows && oldest !== undefined) rows.delete(oldest)
      return { isRefused: false, openAt: row.openAt }
    },
    end: (name: string) => rows.delete(name),
  }
}
