/** The line is too long to wait in. */
export class Crowded extends Error {}

/** Lets at most so many works of one name run at once. The others wait in their order, and who would make the line too long is refused. */
export function takeTurns(atOnce: number, mostWaiting = Number.POSITIVE_INFINITY) {
  const lines = new Map<string, { running: number; waiting: (() => void)[] }>()
  return async <T>(name: string, work: () => Promise<T>): Promise<T> => {
    const line = lines.get(name) ?? { running: 0, waiting: [] }
    lines.set(name, line)
    if (line.running < atOnce) line.running += 1
    else if (line.waiting.length < mostWaiting) await new Promise<void>((go) => line.waiting.push(go))
    else throw new Crowded()
    try {
      return await work()
    } finally {
      const next = line.waiting.shift()
      if (next) next()
      else line.running -= 1
      if (line.running === 0) lines.delete(name)
    }
  }
}
