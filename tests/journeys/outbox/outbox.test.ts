import { setTimeout as wait } from 'node:timers/promises'
import type { BrowserContext, Page, Route } from '@playwright/test'
import { seededRandom } from '../../../local-backend/demo/random.ts'
import { expect, test } from '../fixtures.ts'
import { type OutboxBackend, startOutboxBackend } from './backend.ts'
import { expense, sale, type Write } from './writes.ts'

const WRITES = 300
const seed = process.env.SEED ?? String(Math.floor(Math.random() * 1e9))

/** The way to the backend, on which a third of the requests or of their answers gets lost. */
async function badNetwork(context: BrowserContext, expiredToken: string) {
  const random = seededRandom(`network ${seed}`).next
  const network = { broken: true }
  const handle = async (route: Route) => {
    const luck = network.broken ? random() : 1
    if (luck < 0.1) return route.abort('connectionfailed')
    if (luck < 0.2) {
      await route.fetch()
      return route.abort('connectionreset')
    }
    if (luck < 0.21) return route.fulfill({ status: 503, body: 'upstream limit exceeded' })
    if (luck < 0.23) {
      await route.fetch()
      return route.fulfill({ status: 502, contentType: 'text/html', body: '<h1>Bad Gateway</h1>' })
    }
    if (luck < 0.235) return // nobody ever answers
    if (luck < 0.26) return route.continue({ headers: { ...route.request().headers(), authorization: `Bearer ${expiredToken}` } })
    if (luck < 0.4) await wait(luck * 200)
    return route.continue()
  }
  // A page that dies takes its requests along.
  await context.route(/\/(rest|auth)\/v1\//, (route) => handle(route).catch(() => {}))
  return network
}

/** The page stops in the middle of whatever it does, as when a phone ends an application. */
async function kill(page: Page): Promise<void> {
  const crashed = page.waitForEvent('crash')
  const debug = await page.context().newCDPSession(page)
  debug.send('Page.crash').catch(() => {}) // nobody is left to answer
  await crashed
  await page.close()
}

let backend: OutboxBackend

test.beforeAll(async () => {
  backend = await startOutboxBackend()
})
test.afterAll(() => backend?.close())

test('nothing entered is lost or doubled, whatever happens to network, pages and session', async ({ context }) => {
  test.setTimeout(180_000)
  console.log(`SEED=${seed}`)
  const { next: random, whole } = seededRandom(seed)
  const below = (limit: number) => whole(0, limit - 1)
  const network = await badNetwork(context, await backend.expiredToken())
  const pages: [Page, Page] = [await backend.openPage(context), await backend.openPage(context)]
  await backend.signIn(pages[0])

  const entered: Write[] = []
  // Entered while their page was dying: nobody was told that they are safe, so they may be there or not.
  const unsure: Write[] = []

  function newWrite(): Write {
    const amount = 1 + below(1_000_000)
    const luck = random()
    if (luck < 0.3) return sale(backend.author, `2026-0${1 + below(3)}-${10 + below(15)}`, amount)
    return expense(backend.author, amount, luck < 0.35 ? backend.otherBranch : undefined)
  }

  async function enter(page: Page): Promise<void> {
    const write = newWrite()
    try {
      const { duplicate } = await page.evaluate(({ kind, payload, options }) => app.enqueueOfflineOperation(kind, payload, options), write)
      if (!duplicate) entered.push(write)
    } catch {
      unsure.push(write)
    }
  }

  async function reopen(index: number): Promise<void> {
    await context.setOffline(false) // a browser without a network opens no page
    pages[index] = await backend.openPage(context)
  }

  async function disturb(): Promise<void> {
    const index = below(2)
    const page = pages[index] as Page
    const luck = random()
    if (luck < 0.3) await context.setOffline(true)
    else if (luck < 0.6) await context.setOffline(false)
    else if (luck < 0.75) page.evaluate(() => void app.syncNow()).catch(() => {})
    else if (luck < 0.9) await Promise.all([enter(page), kill(page)]).then(() => reopen(index))
    else if (luck < 0.93) await backend.endSession()
    else await backend.signIn(page)
  }

  for (let i = 0; i < WRITES; i++) {
    await enter(pages[below(2)] as Page)
    if (random() < 0.2) await disturb()
  }

  network.broken = false
  await context.setOffline(false)
  await backend.signIn(pages[0])
  const left = await sendTheRest(pages[0])

  const stored = new Map((await backend.storedRows()).map(({ id, amount }) => [id, amount]))
  const kept = new Map(left.map(({ id, last_error }) => [id, last_error]))
  const daysWithSale = new Set(
    [...entered, ...unsure].filter(({ options }) => stored.has(options.id)).map(({ options }) => options.dedupeKey),
  )

  function isWhereItBelongs({ options, amount }: Write): boolean {
    const reason = kept.get(options.id)
    if (!reason) return stored.get(options.id) === amount
    const isDayTaken = options.dedupeKey && daysWithSale.has(options.dedupeKey) // a day keeps its first sale
    return !stored.has(options.id) && (options.branchId === backend.otherBranch || Boolean(isDayTaken))
  }
  expect(entered.filter((write) => !isWhereItBelongs(write))).toEqual([])

  const known = new Set([...entered, ...unsure].map(({ options }) => options.id))
  expect([...stored.keys()].filter((id) => !known.has(id))).toEqual([])
  expect(stored.size).toBeGreaterThan(WRITES / 2)
})

/** What stays on the device once everything works again. */
async function sendTheRest(page: Page) {
  await expect.poll(async () => (await page.evaluate(() => app.syncNow())).remaining, { timeout: 90_000 }).toBe(0)
  return page.evaluate(() => app.listOutboxRecords())
}
