/*
 * A decision whose answer got lost may stand all the same, and then has to be carried out: the money is lent, the colleague is told. It is
 * known again by its moment, also after the application was closed.
 */

const KEY = 'qx:decisions:v1'
const MOST_KEPT = 50

type Attempt = { id: string; decided_at: string }
type Decided = { id: string; decided_by: string | null; decided_at: string | null }

function readAttempts(): Attempt[] {
  try {
    return JSON.parse(localStorage.getItem(KEY) ?? '[]')
  } catch {
    return []
  }
}

function writeAttempts(attempts: Attempt[]): void {
  try {
    localStorage.setItem(KEY, JSON.stringify(attempts.slice(-MOST_KEPT)))
  } catch {
    // Without storage only a decision without an answer suffers.
  }
}

/** Its id while it is being decided: a change feed may bring the decided row before the answer comes. */
const underWay = new Set<string>()

/** Before a decision is sent. */
export function beginDecision(id: string): string {
  const decided_at = new Date().toISOString()
  writeAttempts([...readAttempts(), { id, decided_at }])
  return decided_at
}

/** After all that follows from it has been done. */
export const completeDecision = (id: string): void => writeAttempts(readAttempts().filter((attempt) => attempt.id !== id))

/** Whether the user has decided this on this device, and what follows from it is not done yet. */
export function isOwnOpenDecision(row: Decided, userId: string): boolean {
  const moment = Date.parse(row.decided_at ?? '')
  return row.decided_by === userId && readAttempts().some(({ id, decided_at }) => id === row.id && Date.parse(decided_at) === moment)
}

/** Runs the work unless the same entry is being worked on; then it answers undefined. */
export async function decideAlone<Result>(id: string, work: () => Promise<Result>): Promise<Result | undefined> {
  if (underWay.has(id)) return
  underWay.add(id)
  try {
    return await work()
  } finally {
    underWay.delete(id)
  }
}
