import { readdirSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import type { Database, Transaction } from '../database.ts'
import type { Accounts } from '../gateway/accounts.ts'
import type { Files } from '../gateway/files.ts'
import { openBranch, places } from './branches.ts'
import { addApplicant, demoSignIns, hireDirector, hireTeam, makeAccounts } from './staff.ts'
import { type AreaDemo, type Branch, dateAfter, type Pharmacy, playDay, type Stage, todayInTashkent } from './stage.ts'

const daysPlayed = 92

/** What the files of this folder bring, each area in its own. */
async function findAreas(): Promise<AreaDemo[]> {
  const names = readdirSync(fileURLToPath(new URL('.', import.meta.url))).filter((name) => /^\w+\.ts$/.test(name))
  const modules: { demo?: AreaDemo }[] = await Promise.all(names.sort().map((name) => import(new URL(name, import.meta.url).href)))
  return modules.flatMap(({ demo }) => demo ?? [])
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
    const team = await hireTeam(tx, accounts, { ...workplace, opened })
    await tx.query('update branches set manager_user_id = $2 where id = $1', [branch_id, team.manager.id])
    branches.push({ id: branch_id, name: place.nom, takings: place.takings, ...team })
    await addApplicant(tx, accounts, workplace, dateAfter(firstDay, daysPlayed - 2))
  }
  return { id: pharmacy_id, director, branches }
}

/** Fills an empty database with the demo pharmacy: three months that end yesterday. */
export async function playDemo(database: Database, accounts: Accounts, files: Files): Promise<void> {
  const firstDay = dateAfter(todayInTashkent(), -daysPlayed)
  const accountIds = await makeAccounts(accounts)
  const pharmacy = await database.as({ role: 'service_role' }, (tx) => foundPharmacy(tx, accountIds, firstDay))

  const stage: Stage = { database, files, pharmacy, firstDay }
  const areas = await findAreas()

  for (const area of areas) await area.prepare?.(stage)
  const parts = areas.flatMap(({ day = [] }) => day).sort((a, b) => a.time.localeCompare(b.time))
  for (let i = 0; i < daysPlayed; i++) await playDay(stage, dateAfter(firstDay, i), parts)
  for (const area of areas) await area.finish?.(stage)
  await database.owner.query(`update notifications set is_read = true where created_at < now() - interval '3 days'`)
}
