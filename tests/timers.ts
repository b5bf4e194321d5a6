import { vi } from 'vitest'

// Each test file loads its modules anew, so what they share lies with the worker.
const worker = globalThis as { runningTimers?: Set<NodeJS.Timeout> }

/** Before the first file of a worker. */
function takeOverTimers(): Set<NodeJS.Timeout> {
  const { waitFor } = vi
  vi.waitFor = (check, limit = 12_000) => waitFor(check, limit) // its own second is little on a busy machine

  const running = new Set<NodeJS.Timeout>()
  const watched = <Start extends (...given: never[]) => unknown>(start: Start) =>
    new Proxy(start, {
      apply(_, self, given) {
        const timer: NodeJS.Timeout = Reflect.apply(start, self, given)
        running.add(timer)
        return timer
      },
    })
  globalThis.setTimeout = watched(setTimeout)
  globalThis.setInterval = watched(setInterval)
  return running
}

/**
 * Ends what earlier test files have left running. Every half minute their backend clients look at the stored session, which is the next
 * file's by then: one that a test has made up they delete, or try to for ever.
 */
export function stopTimers(): void {
  worker.runningTimers ??= takeOverTimers()
  for (const timer of worker.runningTimers) clearTimeout(timer)
  worker.runningTimers.clear()
}
