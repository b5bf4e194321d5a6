import { statSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openTemporaryData, type Store } from '../dataFolder.ts'
import { createAccounts } from '../gateway/accounts.ts'
import { createTokens } from '../gateway/tokens.ts'
import { openTestDatabase } from '../testDatabase.ts'
import { demoSignIns } from './staff.ts'
import { dateAfter, todayInTashkent } from './stage.ts'

let store: Store
let test: Awaited<ReturnType<typeof openTestDatabase>>

beforeAll(async () => {
  store = await openTemporaryData('demo')
  test = await openTestDatabase(store)
}, 300_000)
afterAll(() => test.close())

it('shows three months of four branches, and a day that has begun', async () => {
  const branches = await test.stored<{ days: number; last: string; lowest: number }>(
    `select count(*)::int as days, max(sana)::text as last, least(c.current_balance, a.current_balance, click_money(branch_id))::float8 as lowest
     from sales join cash_ledger_balances c using (branch_id) join branch_assets a using (branch_id)
     where not is_deleted group by branch_id, c.current_balance, a.current_balance`,
  )
  expect(branches).toHaveLength(4)
  for (const { days, lowest } of branches) {
    expect(days).toBeGreaterThan(85)
    expect(lowest).toBeGreaterThan(0)
  }
  const today = todayInTashkent()
  const yesterday = dateAfter(today, -1)
  expect(branches.map(({ last }) => last).sort()).toEqual([yesterday, yesterday, today, today])
  expect(await test.stored('select from expenses where sana = $1', [today])).toHaveLength(4)
  expect(await test.stored('select from expenses where sana > $1', [today])).toEqual([])
})

it('has its files with it', async () => {
  const [logo] = await test.stored<{ content: string; size: number }>(
    `select content, size::int from storage.objects join app_settings on value ->> 'path' = path where key = 'pharmacy_logo'`,
  )
  expect(statSync(join(store.files, logo?.content ?? '')).size).toBe(logo?.size)
})

it('lets the people in whom the start command names', async () => {
  const accounts = createAccounts(test.database.owner, createTokens(''))
  for (const { role, name, login } of demoSignIns.people) {
    const [found] = await test.stored<{ user_id: string }>(
      `select user_id from profiles join pharmacies f on f.id = pharmacy_id where f.code = $1 and username = $2 and role = $3 and ism = $4`,
      [demoSignIns.pharmacy, login, role, name],
    )
    expect(await accounts.checkPassword(found?.user_id ?? '', demoSignIns.password)).toBe(true)
  }
})
