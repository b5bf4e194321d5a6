import '../../setup.ts'
import { startBackend } from '../../../local-backend/server.ts'
import { addPharmacy } from '../../../local-backend/testPeople.ts'
import { addCampaign } from '../campaigns.ts'
import { storeSession } from '../device.ts'
import { openBrowser } from '../openBrowser.ts'

// Prints in milliseconds how long the page of campaigns takes from the tap until the figures of 20,000 sales stand, how long a campaign of
// 2,000 units takes to make, and how long a number takes to be marked for a transfer on a processor four times slower. Build the
// application first. Figures of a busy machine say little.

const backend = await startBackend({ site: 'dist' })
const pharmacy = await addPharmacy(backend)
const { id, director, employee, branches } = pharmacy

await backend.database.owner.exec(`
  set session_replication_role = replica; -- without numbers for their units
  with campaigns as (
    insert into motivation_campaigns (pharmacy_id, branch_id, medicine_name, total_quantity, remaining_quantity, bonus_per_unit, start_date, end_date, status)
    select '${id}', '${branches[0]}', 'Dori ' || n, 200, 100, 5000, '2026-01-01', '2999-12-31', 'active' from generate_series(1, 200) n
    returning id
  )
  insert into motivation_sales (pharmacy_id, campaign_id, employee_id, branch_id, quantity, bonus_amount)
  select '${id}', campaigns.id, '${employee.id}', '${branches[0]}', 1, 5000 from campaigns, generate_series(1, 100);
  set session_replication_role = default;
`)

const start = performance.now()
await addCampaign(pharmacy, 'Analgin', 2000)
const newCampaign = performance.now() - start

const browser = await openBrowser()
const page = await (await browser.newContext({ viewport: { width: 390, height: 844 } })).newPage()
await page.goto(`${backend.url}/auth/v1/health`)
await storeSession(page, backend.accounts, director.id)

async function openList() {
  await page.goto(`${backend.url}/motivation/archive`)
  await page.waitForLoadState('networkidle')
  const start = performance.now()
  await page.getByRole('link', { name: 'Motivlar' }).click()
  await page.getByText('100,000,000').first().waitFor()
  return performance.now() - start
}
const figures = [await openList(), await openList(), await openList()]

await page.getByRole('button', { name: "Filialga o'tkazish" }).click()
await page.getByRole('dialog').getByLabel('Kampaniya').click()
await page.getByRole('button', { name: /^Analgin · Chilonzor/ }).click()
await page.getByRole('button', { name: '7', exact: true }).waitFor()
await (await page.context().newCDPSession(page)).send('Emulation.setCPUThrottlingRate', { rate: 4 })
const marking = await page.getByRole('button', { name: '7', exact: true }).evaluate((button) => {
  const start = performance.now()
  ;(button as HTMLElement).click()
  return new Promise<number>((done) => requestAnimationFrame(() => setTimeout(() => done(performance.now() - start))))
})

console.table({ newCampaign, figures: Math.min(...figures), marking })
process.exit()
