import type { Database } from '../database.ts'
import { describeError } from './errors.ts'

/** Runs the procedures of `gateway.jobs` at once and then on their intervals. Returns the call that ends them. */
export async function startJobs(database: Database): Promise<() => void> {
  const { rows } = await database.owner.query<{ name: string; seconds: number }>(
    'select procedure::text as name, every_seconds as seconds from gateway.jobs order by 1',
  )
  const timers = new Map<string, NodeJS.Timeout>()
  let ended = false

  async function run(name: string, seconds: number) {
    try {
      // The name comes from the catalogue, already quoted.
      await database.as({ role: 'service_role' }, async (tx) => {
        await tx.exec('set local statement_timeout = 0') // nobody waits for it, as for a request
        await tx.query(`select ${name}()`)
      })
    } catch (error) {
      if (!ended) console.error(`Job ${name}: ${describeError(error)}`)
    }
    if (!ended) timers.set(name, setTimeout(run, seconds * 1000, name, seconds))
  }

  for (const { name, seconds } of rows) void run(name, seconds)
  return () => {
    ended = true
    for (const timer of timers.values()) clearTimeout(timer)
  }
}
