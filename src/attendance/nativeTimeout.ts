import { timeAsked, withinUnaskedTime } from '#/device/askUser'

const NATIVE_LIMIT_MS = 4000
const FLOW_LIMIT_MS = 30_000
/** With all that the phone asks. Whoever answers later had put it away, perhaps overnight. */
const LONGEST_FLOW_MS = 120_000

/** The phone answers at once, or its service hangs. While it asks its user something, the limit stands still. */
export function withNativeTimeout<T>(work: PromiseLike<T>, ms = NATIVE_LIMIT_MS): Promise<T> {
  return withinUnaskedTime(work, ms, () => new Error('Kutish vaqti tugadi. Holatni tekshirib, qayta urinib ko‘ring.'))
}

/** Null from a service that fails or hangs. */
export const orNoAnswer = <T>(work: PromiseLike<T>): Promise<T | null> => withNativeTimeout(work).catch(() => null)

export type AttendanceDeadline = (<T>(step: () => PromiseLike<T>) => Promise<T>) & { leftMs(): number }

/** One budget for all steps of a check-in or check-out. What the phone asks its user meanwhile costs nothing of it. */
export function createAttendanceDeadline(): AttendanceDeadline {
  const start = Date.now()
  const end = start + FLOW_LIMIT_MS - timeAsked()
  const leftMs = () => Math.max(0, Math.min(end + timeAsked(), start + LONGEST_FLOW_MS) - Date.now())
  async function run<T>(step: () => PromiseLike<T>): Promise<T> {
    const left = leftMs()
    if (left === 0) throw new Error('30 soniyada yakunlanmadi. Davomat holatini tekshirib, qayta urinib ko‘ring.')
    return withNativeTimeout(step(), left)
  }
  return Object.assign(run, { leftMs })
}
