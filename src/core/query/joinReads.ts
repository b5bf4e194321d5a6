/** What a screen needs of a query to show its answer. */
export type Read<Data> = {
  data: Data | undefined
  isEnabled: boolean
  isError: boolean
  isFetching: boolean
  refetch: () => unknown
}

/** Several reads as one, for figures made of all of them: it has answered when all have, and has failed when one has. */
export function joinReads<Answers extends Record<string, unknown>>(reads: { [Name in keyof Answers]: Read<Answers[Name]> }): Read<Answers> {
  const all: Read<unknown>[] = Object.values(reads)
  const answers = Object.entries<Read<unknown>>(reads).map(([name, read]) => [name, read.data])
  return {
    data: all.every((read) => read.data !== undefined) ? (Object.fromEntries(answers) as Answers) : undefined,
    // One that waits for another is switched off until then.
    isEnabled: all.some((read) => read.isEnabled),
    isError: all.some((read) => read.isError),
    isFetching: all.some((read) => read.isFetching),
    refetch: () => {
      for (const read of all) if (read.isError) read.refetch()
    },
  }
}

/** Two reads that tell the same, the quick one first: the other takes its place when it has failed, or knows something sooner. */
export function eitherRead<Data>(quick: Read<Data>, whole: Read<Data>): Read<Data> {
  const [first, second] = quick.isError ? [whole, quick] : [quick, whole]
  return first.data === undefined && second.data !== undefined ? second : first
}
