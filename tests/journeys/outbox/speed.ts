import { openBrowser } from '../openBrowser.ts'
import { startOutboxBackend } from './backend.ts'
import { expense } from './writes.ts'

// Prints how long the outbox takes, in milliseconds. Figures of a busy machine say little.

const OWN = 60
const OF_OTHERS = 1000

const backend = await startOutboxBackend()
const browser = await openBrowser()
const context = await browser.newContext()
await context.addInitScript('globalThis.__name = (value) => value') // what runs this file names functions by such a helper
const page = await backend.openPage(context)
await backend.signIn(page)
const writes = (count: number, author = backend.author) => Array.from({ length: count }, (_, i) => expense(author, i + 1))

const addOne = (list: ReturnType<typeof writes>) =>
  page.evaluate(async (list) => {
    const start = performance.now()
    for (const { kind, payload, options } of list) await app.enqueueOutboxRecord(kind, payload, options)
    return (performance.now() - start) / list.length
  }, list)

const addToEmpty = await addOne(writes(OWN))
await addOne(writes(OF_OTHERS, { ...backend.author, id: crypto.randomUUID() }))
const addToFull = await addOne(writes(OWN))

const sending = await page.evaluate(
  async (rows) => {
    const freezes = [0]
    new PerformanceObserver((list) => freezes.push(...list.getEntries().map(({ duration }) => duration))).observe({ type: 'longtask' })
    let start = performance.now()
    for (const row of rows) await app.backendClient.from('expenses').insert(row as never)
    const bareInsert = (performance.now() - start) / rows.length
    start = performance.now()
    const { sent } = await app.syncNow()
    return { bareInsert, sendOne: (performance.now() - start) / sent, longestFreeze: Math.max(...freezes) }
  },
  writes(OWN).map(({ payload }) => payload.row),
)
console.table({ addToEmpty, addToFull, ...sending })

await browser.close()
await backend.close()
