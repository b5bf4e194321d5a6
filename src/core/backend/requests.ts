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

/** More ids would make the address of a request too long. */
const IDS_AT_ONCE = 100

/** For filters by many ids: reads them in groups, and answers what each has brought. */
export function readInGroups<Answer>(
  ids: readonly string[],
  readGroup: (ids: readonly string[]) => PromiseLike<Answer>,
): Promise<Answer[]> {
  const starts = Array.from({ length: Math.ceil(ids.length / IDS_AT_ONCE) }, (_, group) => group * IDS_AT_ONCE)
  return Promise.all(starts.map((start) => readGroup(ids.slice(start, start + IDS_AT_ONCE))))
}
