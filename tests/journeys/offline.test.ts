import type { Page } from '@playwright/test'
import { expect, test } from './fixtures.ts'
import { sale, type Write } from './outbox/writes.ts'

/** Without a network a browser could not reload the page, so only the backend is out of reach and the browser says "offline". */
async function setNetwork(page: Page, on: boolean): Promise<void> {
  await page.unrouteAll()
  if (!on) await page.route(/\/(rest|auth|storage|functions)\/v1\//, (route) => route.abort())
  await page.evaluate((on) => {
    localStorage.setItem('test-network', on ? 'on' : 'off')
    window.dispatchEvent(new Event(on ? 'online' : 'offline'))
  }, on)
}

/** Puts a record where the application keeps what it has not sent yet. */
async function queue(page: Page, { kind, payload, options }: Write): Promise<void> {
  const { id, userId, branchId, dedupeKey } = options
  const author = { user_id: userId, branch_id: branchId, dedupe_key: dedupeKey, entity_id: id }
  const fresh = { status: 'pending', retry_count: 0, next_attempt_at: 0, last_error: null, created_at: 1, updated_at: 1 }
  await openOutbox(page, { id, operation_type: kind, payload, ...author, ...fresh })
}

/** Adds a record, if there is one, and answers how many wait. */
function openOutbox(page: Page, record?: object): Promise<number> {
  return page.evaluate(
    (record) =>
      new Promise<number>((done) => {
        const opening = indexedDB.open('volmira_offline')
        opening.onsuccess = () => {
          const store = opening.result.transaction('offline_queue', 'readwrite').objectStore('offline_queue')
          if (record) store.put(record)
          const counting = store.count()
          store.transaction.oncomplete = () => done(counting.result)
          opening.result.close()
        }
      }),
    record,
  )
}

test('a sale entered without a network waits on the phone and is stored once', async ({ page, signIn, pharmacy, backend }) => {
  test.setTimeout(30_000)
  const write = sale({ id: pharmacy.employee.id, branch: pharmacy.branches[0] }, '2026-09-10', 700_000)
  const storedSales = async () => {
    const { rows } = await backend.database.owner.query('select id, client_event_id from sales where branch_id = $1', [
      pharmacy.branches[0],
    ])
    return rows
  }
  await page.addInitScript(() => {
    Object.defineProperty(navigator, 'onLine', { get: () => localStorage.getItem('test-network') !== 'off' })
  })
  await signIn(page, pharmacy.employee)
  const synced = page.getByRole('img', { name: "Barcha ma'lumotlar saqlandi" })
  await expect(synced).toBeVisible()

  await setNetwork(page, false)
  await queue(page, write)
  await page.reload()
  await expect(page.getByRole('img', { name: 'Internet yo‘q — 1 ta yozuv qurilmada saqlandi' })).toBeVisible()

  await setNetwork(page, true)
  await expect(synced).toBeVisible()
  const once = [{ id: write.options.id, client_event_id: write.options.id }]
  expect(await storedSales()).toEqual(once)

  await queue(page, write)
  await page.reload()
  await expect.poll(() => openOutbox(page)).toBe(0)
  expect(await storedSales()).toEqual(once)
})
