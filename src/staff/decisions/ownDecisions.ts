import { deviceStore, readDeviceJson } from '#/core/deviceStore'

/*
 * A decision whose answer got lost may stand all the same, and then has to be carried out: the money is lent, the colleague is told. It is
 * known again by its moment, also after the application was closed.
 */

const KEY = 'qx:decisions:v1'
const MOST_KEPT = 50

type Attempt = {
  id: string
  decided_at: string
  /** Decided on a home, which words it in its own way. */
  isFromHome?: boolean
}
type Decided = { id: string; decided_by: string | null; decided_at: string | null }

const readAttempts = () => readDeviceJson<Attempt[]>(KEY) ?? []
// Without storage only a decision without an answer suffers.
const writeAttempts = (attempts: Attempt[]) => deviceStore.set(KEY, JSON.stringify(attempts.slice(-MOST_KEPT)))

/** Its id while it is being decided: a change feed may bring the decided row before the answer comes. */
const underWay = new Set<string>()

/** Before a decision is sent. */
export function beginDecision(id: string, isFromHome?: boolean): string {
  const decided_at = new Date().toISOString()
  writeAttempts([...readAttempts(), { id, decided_at, isFromHome }])
  return decided_at
}

/** After all that follows from it has been done, or when somebody else was faster. */
export const completeDecision = (id: string) => writeAttempts(readAttempts().filter((attempt) => attempt.id !== id))

/** What may still have to be carried out, for screens that do not list what is decided. */
export const openDecisionIds = (): string[] => [...new Set(readAttempts().map(({ id }) => id))]

/** The attempt by which the user has decided this on this device, while what follows from it is not done yet. */
export function findOwnDecision({ id, decided_by, decided_at }: Decided, userId: string | null): Attempt | undefined {
  if (decided_by !== userId) return
  const moment = Date.parse(decided_at ?? '')
  return readAttempts().find((attempt) => attempt.id === id && Date.parse(attempt.decided_at) === moment)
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
