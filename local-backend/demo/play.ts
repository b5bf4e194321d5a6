import type { Transaction } from '@electric-sql/pglite'
import type { Database } from '../database.ts'
import type { Accounts } from '../gateway/accounts.ts'
import { addOldReserveRows, answerCustomers, hearCustomers, openBranch, places, startReserve, writeOffExpiredGoods } from './branches.ts'
import { spendMoney } from './finance.ts'
import { closeShift, takeReturns } from './sales.ts'
import { addApplicant, demoSignIns, hireDirector, hireTeam, makeAccounts } from './staff.ts'
import { type Branch, type BranchDay, dateAfter, type Pharmacy, playDay, todayInTashkent } from './stage.ts'

const daysPlayed = 92

/**
 * What happens in a branch on a day, by the clock: balances follow the order in which records come. The sale closes the shift; whatever
 * came after it would belong to the next day.
 */
async function playBranchDay(day: BranchDay): Promise<void> {
  await hearCustomers(day)
  await takeReturns(day)
  await spendMoney(day)
  await writeOffExpiredGoods(day)
  await closeShift(day)
}

async function foundPharmacy(tx: Transaction, accounts: Map<string, string>, firstDay: string): Promise<Pharmacy> {
  const opened = dateAfter(firstDay, -400)
  await tx.query(`select set_config('app.now', $1, true)`, [`${opened}T09:00:00+05:00`])
  const { rows } = await tx.query<{ id: string }>(
    `insert into pharmacies (code, name, inn, director_name, phone) values ($1, 'Shifo Baraka', '305817264', 'Aziza Karimova', '+998 90 185 42 10')
     returning id`,
    [demoSignIns.pharmacy],
  )
  const pharmacy_id = rows[0]?.id ?? ''
  const director = await hireDirector(tx, accounts, pharmacy_id)
  const branches: Branch[] = []
  for (const place of places) {
    const branch_id = await openBranch(tx, pharmacy_id, place)
    const workplace = { pharmacy_id, branch_id, name: place.nom }
    branches.push({ id: branch_id, name: place.nom, takings: place.takings, ...(await hireTeam(tx, accounts, { ...workplace, opened })) })
    await addApplicant(tx, accounts, workplace, dateAfter(firstDay, daysPlayed - 2))
  }
  return { id: pharmacy_id, director, branches }
}

/** Fills an empty database with the demo pharmacy: three months that end yesterday. */
export async function playDemo(database: Database, accounts: Accounts): Promise<void> {
  const firstDay = dateAfter(todayInTashkent(), -daysPlayed)
  const accountIds = await makeAccounts(accounts)
  const pharmacy = await database.as({ role: 'service_role' }, (tx) => foundPharmacy(tx, accountIds, firstDay))

  const [oldest] = pharmacy.branches
  if (oldest) await addOldReserveRows(database, oldest, firstDay)
  await playDay(database, pharmacy, firstDay, startReserve)
  for (let i = 0; i < daysPlayed; i++) await playDay(database, pharmacy, dateAfter(firstDay, i), playBranchDay)
  await answerCustomers(database)
  await database.owner.query(`update notifications set is_read = true where created_at < now() - interval '3 days'`)
}
