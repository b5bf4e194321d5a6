import { expect, test } from '@playwright/test'
import { type OutboxBackend, startOutboxBackend } from './backend.ts'
import { expense, type Write } from './writes.ts'

const OWN = 60
const OF_OTHERS = 1000

let backend: OutboxBackend

test.beforeAll(async () => {
  backend = await startOutboxBackend()
})
test.afterAll(() => backend?.close())

// Times are held against each other, so that a busy machine changes nothing.
test('a long outbox is as quick as an empty one, and the page stays usable while it is sent', { tag: '@long' }, async ({ context }) => {
  test.setTimeout(60_000)
  const page = await backend.openPage(context)
  await backend.signIn(page)
  const writes = (count: number, author = backend.author) => Array.from({ length: count }, (_, i) => expense(author, i + 1))

  const queue = (list: Write[]) =>
    page.evaluate(async (list) => {
      const times: number[] = []
      for (const { kind, payload, options } of list) {
        const start = performance.now()
        await app.enqueueOutboxRecord(kind, payload, options)
        times.push(performance.now() - start)
      }
      // What else the machine does only ever adds to a time, so the quick ones tell most.
      return times.sort((a, b) => a - b)[Math.floor(times.length / 10)] as number
    }, list)

  const addToEmpty = await queue(writes(OWN))
  await queue(writes(OF_OTHERS, { ...backend.author, id: crypto.randomUUID() }))
  const addToFull = await queue(writes(OWN))

  const figures = await page.evaluate(
    async (rows) => {
      const timeOf = async (work: () => Promise<unknown>) => {
        const start = performance.now()
        await work()
        return performance.now() - start
      }
      const insertAll = async () => {
        for (const row of rows) await app.backendClient.from('expenses').insert(row as never)
      }
      const freezes = [0]
      new PerformanceObserver((list) => freezes.push(...list.getEntries().map(({ duration }) => duration))).observe({ type: 'longtask' })
      const before = await timeOf(insertAll)
      const sync = await timeOf(() => app.syncNow())
      const after = await timeOf(insertAll)
      return { sync, bare: before + after, longestFreeze: Math.max(...freezes) }
    },
    writes(OWN).map(({ payload }) => payload.row),
  )
  console.log({ addToEmpty, addToFull, ...figures })
  expect(addToFull).toBeLessThan(2 * addToEmpty + 1)
  expect(figures.sync).toBeLessThan(3 * figures.bare)
  expect(figures.longestFreeze).toBeLessThan(100)
})
