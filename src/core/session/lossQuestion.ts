/** What would stay behind on this device. */
export type Unfinished = {
  /** Records that have never reached the backend: they would be lost. */
  unsent: number
  /** Arrivals and departures that have not reached it either. They wait for the user here: no colleague's session sends them. */
  attendance: number
  /** Payments of which the backend has a part. They wait for the user here, and until he signs in again the till is wrong. */
  halfDone: number
}
/** Gets what stays behind as soon as it is known, and answers whether the user still signs out. */
type LossQuestion = (left: Promise<Unfinished>) => Promise<boolean>

export const isNothing = ({ unsent, attendance, halfDone }: Unfinished): boolean => unsent + attendance + halfDone === 0

/** "Davomat va 2 ta yozuv hali yuborilmadi"; the empty text when all has been sent. */
export function describeUnsent({ unsent, attendance }: Unfinished): string {
  const what = [attendance > 0 && 'Davomat', unsent > 0 && `${unsent} ta yozuv`].filter(Boolean).join(' va ')
  return what && `${what} hali yuborilmadi`
}

let ask: LossQuestion = async (left) => isNothing(await left)

/** Registers the question that is put before anything stays behind. */
export function askBeforeLosingRecords(question: LossQuestion): void {
  ask = question
}

export const mayLose: LossQuestion = (left) => ask(left)
