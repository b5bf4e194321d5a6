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

const LONG_PAGE = 1000
const BEFORE_ALL = '00000000-0000-0000-0000-000000000000'

type RowsToRead<Row> = {
  gt: (column: 'id', id: string) => { order: (column: 'id') => { limit: (count: number) => PromiseLike<Page<Row>> } }
}

/**
 * Reads a long list by the ids of its rows. Unlike its place in the list, the id of a row stays when others are entered or deleted
 * meanwhile: none comes twice, and none is left out.
 */
export async function fetchRowsById<Row extends { id: string }>(
  select: () => RowsToRead<Row>,
  { signal }: { signal?: AbortSignal } = {},
): Promise<Row[]> {
  const rows: Row[] = []
  while (true) {
    signal?.throwIfAborted()
    const { data, error } = await select()
      .gt('id', rows.at(-1)?.id ?? BEFORE_ALL)
      .order('id')
      .limit(LONG_PAGE)
    if (error) throw error
    const page = data ?? []
    rows.push(...page)
    if (page.length < LONG_PAGE) return rows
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
