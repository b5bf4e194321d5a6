import { keepTraces, tracesOf } from '#/core/query/unanswered'
import { withTimeout } from './requests'

const LIMIT_MS = 10_000

type Traces<Row> = { count: number | null; data: Row[] }

type Call<Entry, Row, Answer> = {
  /** The first mistake of the entry, or ''. An attempt that has arrived may itself have made it wrong: it has taken what the entry is about. */
  check?: (entry: Entry) => string
  /** What the call leaves: this user's rows with the values of the entry, the newest first, and how many they are. */
  traces: (entry: Entry) => PromiseLike<Traces<Row>>
  call: (entry: Entry, signal: AbortSignal) => PromiseLike<Answer>
  limitMs?: number
}

/** With `sent`, an earlier attempt had arrived: that is what is stored, and `row` its newest trace. */
type Outcome<Entry, Row, Answer> = { answer: Answer; sent?: undefined } | { sent: Entry; row: Row }

/**
 * For procedures that take no id: a second call would book the same thing once more. When an attempt got no answer, the next one for the
 * same id (of `useSaveOnce`) first looks whether there is one row more than before, also after a restart.
 */
export function callOnce<Entry, Row, Answer>({ check, traces, call, limitMs = LIMIT_MS }: Call<Entry, Row, Answer>) {
  return async (entry: Entry, id: string): Promise<Outcome<Entry, Row, Answer>> => {
    const attempts = tracesOf<{ entry: Entry; before: number }[]>(id) ?? []
    for (const attempt of attempts) {
      const { count, data } = await withTimeout(traces(attempt.entry))
      const [row] = data
      if (row === undefined || (count ?? 0) <= attempt.before) continue
      keepTraces(id, [])
      return { sent: attempt.entry, row }
    }
    const mistake = check?.(entry)
    if (mistake) throw new Error(mistake)
    const { count } = await withTimeout(traces(entry))
    keepTraces(id, [...attempts, { entry, before: count ?? 0 }])
    // What has not left the phone by then must not leave it behind the next attempt.
    const answer = await withTimeout(call(entry, AbortSignal.timeout(limitMs)), limitMs + 1000)
    keepTraces(id, [])
    return { answer }
  }
}
