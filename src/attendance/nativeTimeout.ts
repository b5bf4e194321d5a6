const NATIVE_LIMIT_MS = 4000
const FLOW_LIMIT_MS = 30_000

/** For a call that asks nobody: the phone answers at once, or its service hangs. */
export async function withNativeTimeout<T>(work: PromiseLike<T>, ms = NATIVE_LIMIT_MS): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const limit = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error('Kutish vaqti tugadi. Holatni tekshirib, qayta urinib ko‘ring.')), ms)
  })
  try {
    return await Promise.race([work, limit])
  } finally {
    clearTimeout(timer)
  }
}

/** Null from a service that fails or hangs. */
export const orNoAnswer = <T>(work: PromiseLike<T>): Promise<T | null> => withNativeTimeout(work).catch(() => null)

export type AttendanceDeadline = (<T>(step: () => PromiseLike<T>) => Promise<T>) & { leftMs(): number }

/** One budget for all steps of a check-in or check-out. */
export function createAttendanceDeadline(): AttendanceDeadline {
  const end = Date.now() + FLOW_LIMIT_MS
  const leftMs = () => Math.max(0, end - Date.now())
  async function run<T>(step: () => PromiseLike<T>): Promise<T> {
    const left = leftMs()
    if (left === 0) throw new Error('30 soniyada yakunlanmadi. Davomat holatini tekshirib, qayta urinib ko‘ring.')
    return withNativeTimeout(step(), left)
  }
  return Object.assign(run, { leftMs })
}
