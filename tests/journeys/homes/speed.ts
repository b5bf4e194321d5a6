import '../../setup.ts'
import { execFileSync } from 'node:child_process'
import { chromium, type Page } from '@playwright/test'
import { startBackend } from '../../../local-backend/server.ts'
import { storeSession } from '../device.ts'

// Prints for the home of each role how long it takes from the tap on "Bosh sahifa" to the page, in milliseconds, and how far its parts jump
// at a start and at that visit (as "layout shift", good below 0.02). Build the application first. Figures of a busy machine say little.

const HOMES = { aziza: 'Jami savdo aylanmasi', dilshod: 'Menejer paneli', madina: 'Mening oyligim' }
const TIME_TO_SETTLE = 4000
/** Of somebody who has answered all questions. */
const PHONE = { viewport: { width: 360, height: 640 }, isMobile: true, hasTouch: true, permissions: ['geolocation', 'notifications'] }

const backend = await startBackend({ content: 'demo', site: 'dist' })
const browser = await chromium.launch({ executablePath: execFileSync('node', ['tools/chromium.mjs'], { encoding: 'utf8' }).trim() })

async function openHome(login: string) {
  const { rows } = await backend.database.owner.query<{ id: string }>('select user_id as id from profiles where username = $1', [login])
  const page = await browser.newPage(PHONE)
  await page.goto(`${backend.url}/auth/v1/health`)
  await storeSession(page, backend.accounts, rows[0]?.id ?? '')
  await page.addInitScript(() => {
    new PerformanceObserver((list) => {
      for (const entry of list.getEntries()) {
        const { value, hadRecentInput } = entry as PerformanceEntry & { value: number; hadRecentInput: boolean }
        if (!hadRecentInput) window.name = String(Number(window.name) + value)
      }
    }).observe({ type: 'layout-shift', buffered: true })
  })
  await page.goto(backend.url)
  await page.waitForTimeout(TIME_TO_SETTLE) // the first visit has nothing to show yet
  return page
}

async function shiftOf(page: Page, visit: () => Promise<unknown>): Promise<number> {
  await page.evaluate(() => {
    window.name = '0'
  })
  await visit()
  await page.waitForTimeout(TIME_TO_SETTLE)
  return Number((await page.evaluate(() => Number(window.name))).toFixed(4))
}

const results: Record<string, object> = {}
for (const [login, mark] of Object.entries(HOMES)) {
  const page = await openHome(login)
  const atStart = await shiftOf(page, () => page.reload())
  await page.getByRole('link', { name: 'Savdo' }).first().tap()
  await page.getByRole('heading', { name: 'Kunlik savdo' }).waitFor()
  let milliseconds = 0
  const atVisit = await shiftOf(page, async () => {
    const start = performance.now()
    await page.getByRole('link', { name: 'Bosh sahifa' }).first().tap()
    await page.getByText(mark).first().waitFor()
    milliseconds = Math.round(performance.now() - start)
  })
  results[login] = { milliseconds, 'shift at a start': atStart, 'shift at a visit': atVisit }
  await page.close()
}
console.table(results)
process.exit()
