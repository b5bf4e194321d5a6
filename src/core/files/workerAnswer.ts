type Failure = { ok: false; error: string }

const LIMIT_MS = 60_000

/** What a worker says first: its script is there. */
export const STARTED = 'started'

/** What a worker answers. Its work takes as long as it needs, but a network that does not bring its script is none. */
export function workerAnswer<Answer>(worker: Worker): Promise<Answer | Failure> {
  return new Promise((resolve) => {
    const fail = (error: string) => resolve({ ok: false, error })
    const limit = setTimeout(() => fail('network: the script of a worker did not come'), LIMIT_MS)
    worker.onmessage = ({ data }: MessageEvent<Answer | typeof STARTED>) => {
      clearTimeout(limit)
      if (data !== STARTED) resolve(data)
    }
    worker.onerror = ({ message }) => fail(message)
  })
}
