import { countStored, cutNetwork, putIntoOutbox, restoreNetwork } from './device.ts'
import { expect, test } from './fixtures.ts'
import { sale, type Write } from './outbox/writes.ts'

/** The record as the application writes it. */
function recordOf({ kind, payload, options }: Write) {
  const { id, userId, branchId, dedupeKey } = options
  const author = { user_id: userId, branch_id: branchId, dedupe_key: dedupeKey, entity_id: id }
  const fresh = { status: 'pending', retry_count: 0, next_attempt_at: 0, last_error: null, created_at: 1, updated_at: 1 }
  return { id, operation_type: kind, payload, ...author, ...fresh }
}

test('a sale entered without a network waits on the phone and is stored once', async ({ page, signIn, pharmacy, backend }) => {
  const write = sale({ id: pharmacy.employee.id, branch: pharmacy.branches[0] }, '2026-09-10', 700_000)
  const storedSales = async () => {
    const { rows } = await backend.database.owner.query('select id, client_event_id from sales where branch_id = $1', [
      pharmacy.branches[0],
    ])
    return rows
  }
  await signIn(page, pharmacy.employee)
  const synced = page.getByRole('img', { name: "Barcha ma'lumotlar saqlandi" })
  await expect(synced).toBeVisible()

  await cutNetwork(page)
  await putIntoOutbox(page, recordOf(write))
  await page.reload()
  await expect(page.getByRole('img', { name: 'Internet yo‘q — 1 ta yozuv qurilmada saqlandi' })).toBeVisible()

  await restoreNetwork(page)
  await expect(synced).toBeVisible()
  const once = [{ id: write.options.id, client_event_id: write.options.id }]
  expect(await storedSales()).toEqual(once)

  await putIntoOutbox(page, recordOf(write))
  await page.reload()
  await expect.poll(() => countStored(page, 'offline_queue')).toBe(0)
  expect(await storedSales()).toEqual(once)
})
