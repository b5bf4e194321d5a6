export class TimeoutError extends Error {
  override name = 'TimeoutError'

  constructor(label: string, ms: number) {
    super(`TIMEOUT:${label} (${ms}ms)`)
  }
}

/** Rejects when the limit passes first. The work itself goes on: its answer only finds nobody waiting. */
export async function withTimeout<T>(work: PromiseLike<T>, ms = 10_000, label = 'request'): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const limit = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new TimeoutError(label, ms)), ms)
  })
  try {
    return await Promise.race([work, limit])
  } finally {
    clearTimeout(timer)
  }
}

/** Also of the backend's errors, which are plain records. */
export function messageOf(error: unknown): string {
  return error && typeof error === 'object' && 'message' in error ? String(error.message) : String(error)
}

export function logFailure(where: string, error: unknown): void {
  console.error(`[${where}] failed:`, messageOf(error))
}

type Page<T> = { data: T[] | null; error: unknown }

/** Reads page after page until a short one. A failed page fails the whole read: half a list would give wrong sums. */
export async function fetchAllPages<T>(
  readPage: (from: number, to: number) => PromiseLike<Page<T>>,
  { pageSize = 500, signal }: { pageSize?: number; signal?: AbortSignal } = {},
): Promise<T[]> {
  const rows: T[] = []
  for (let from = 0; ; from += pageSize) {
    signal?.throwIfAborted()
    const { data, error } = await readPage(from, from + pageSize - 1)
    if (error) throw error
    const page = data ?? []
    rows.push(...page)
    if (page.length < pageSize) return rows
  }
}
