const minute = 60_000
const free = 5
/** Whoever fills this up with invented logins needs as long as the longest pause for it. */
const mostRows = 100_000

/** So many wrong passwords in a row cost a minute, each further one twice as long as the last, and at most an hour. */
const pauseAfter = (wrong: number) => (wrong < free ? 0 : Math.min(2 ** (wrong - free), 60) * minute)

/** Wrong passwords in a row, by who was tried from where. */
export function countWrongPasswords() {
  const rows = new Map<string, { wrong: number; openAt: number }>()
  return {
    /** Counts an attempt as wrong before anybody looks at it, so that many at once are not looked at either. */
    begin(name: string): { isRefused: boolean; openAt: number } {
      const { wrong, openAt } = rows.get(name) ?? { wrong: 0, openAt: 0 }
      if (openAt > Date.now()) return { isRefused: true, openAt }
      const row = { wrong: wrong + 1, openAt: Date.now() + pauseAfter(wrong + 1) }
      rows.delete(name) // the oldest stand first
      rows.set(name, row)
      const [oldest] = rows.keys()
      if (rows.size > mostRows && oldest !== undefined) rows.delete(oldest)
      return { isRefused: false, openAt: row.openAt }
    },
    end: (name: string) => rows.delete(name),
  }
}
