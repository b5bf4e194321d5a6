import { messageOf } from '#/core/backend/requests'
import { loadInTime } from '#/core/lateCode'
import { STARTED } from './workerStart'

type Failure = { ok: false; error: string }

/** What a worker answers. Its work takes as long as it needs, but a network that does not bring its script is none. */
export function workerAnswer<Answer>(worker: Worker): Promise<Answer | Failure> {
  return new Promise((resolve) => {
    const fail = (error: unknown) => resolve({ ok: false, error: messageOf(error) })
    const script = new Promise<void>((hasCome) => {
      worker.onmessage = ({ data }: MessageEvent<Answer | typeof STARTED>) => {
        hasCome()
        if (data !== STARTED) resolve(data)
      }
      // A script that cannot be loaded fails without a message.
      worker.onerror = ({ message = 'network: the script of a worker did not come' }) => {
        hasCome()
        fail(message)
      }
    })
    loadInTime(() => script).catch(fail)
  })
}
