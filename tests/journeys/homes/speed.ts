import '../../setup.ts'
import type { Page, Request } from '@playwright/test'
import { startBackend } from '../../../local-backend/server.ts'
import { storeSession } from '../device.ts'
import { openBrowser } from '../openBrowser.ts'

// Prints for the home of each role, on a network that takes 300 ms for an answer: when its first figures stand at a start, when the first
// answer with money had come, and how many reads were broken off; how far its parts jump (as "layout shift", good below 0.02) at the first
// start after signing in, at the next one and at a visit; and how long it takes from the tap on "Bosh sahifa" to the page. Times are
// milliseconds. Build the application first. Figures of a busy machine say little.

const HOMES = { aziza: 'Jami savdo aylanmasi', dilshod: 'Menejer paneli', madina: 'Mening oyligim' }
const TIME_TO_SETTLE = 5000
const LATENCY = 300
const MONEY = /rest\/v1\/(sales|branch_assets|employee_loans)/
/** Of somebody who has answered all questions. */
const PHONE = { viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true, permissions: ['geolocation', 'notifications'] }

const backend = await startBackend({ content: 'demo', site: 'dist' })
const browser = await openBrowser()

async function signIn(login: string) {
  const { rows } = await backend.database.owner.query<{ id: string }>('select user_id as id from profiles where username = $1', [login])
  const page = await browser.newPage(PHONE)
  await page.goto(`${backend.url}/auth/v1/health`)
  await storeSession(page, backend.accounts, rows[0]?.id ?? '')
  const network = await page.context().newCDPSession(page)
  await network.send('Network.emulateNetworkConditions', { offline: false, latency: LATENCY, downloadThroughput: -1, uploadThroughput: -1 })
  await page.addInitScript(() => {
    window.name = '0'
    new PerformanceObserver((list) => {
      for (const entry of list.getEntries()) {
        const { value, hadRecentInput } = entry as PerformanceEntry & { value: number; hadRecentInput: boolean }
        if (!hadRecentInput) window.name = String(Number(window.name) + value)
      }
    }).observe({ type: 'layout-shift', buffered: true })
  })
  return page
}

async function shiftOf(page: Page): Promise<number> {
  await page.waitForTimeout(TIME_TO_SETTLE)
  return Number((await page.evaluate(() => Number(window.name))).toFixed(4))
}

async function start(page: Page) {
  const begin = performance.now()
  const passed = () => Math.round(performance.now() - begin)
  let answer = 0
  let brokenOff = 0
  const onAnswer = (request: Request) => {
    if (MONEY.test(request.url())) answer ||= passed()
  }
  // The browser reports an answer without a body as broken off.
  const onFailure = (request: Request) => {
    if (request.method() !== 'HEAD' && /\/rest\/v1\//.test(request.url())) brokenOff++
  }
  page.on('requestfinished', onAnswer).on('requestfailed', onFailure)
  await page.goto(backend.url)
  await page.locator('main [data-unit]').first().waitFor()
  const figures = passed()
  const shift = await shiftOf(page)
  page.off('requestfinished', onAnswer).off('requestfailed', onFailure)
  return { figures, answer, 'broken off': brokenOff, shift }
}

async function visit(page: Page, mark: string) {
  await page.getByRole('link', { name: 'Savdo' }).first().tap()
  await page.getByRole('heading', { name: 'Kunlik savdo' }).waitFor()
  await page.evaluate(() => {
    window.name = '0'
  })
  const begin = performance.now()
  await page.getByRole('link', { name: 'Bosh sahifa' }).first().tap()
  await page.getByText(mark).first().waitFor()
  return { figures: Math.round(performance.now() - begin), shift: await shiftOf(page) }
}

const results: Record<string, object> = {}
for (const [login, mark] of Object.entries(HOMES)) {
  const page = await signIn(login)
  results[`${login}, first start`] = await start(page)
  results[`${login}, next start`] = await start(page)
  results[`${login}, visit`] = await visit(page, mark)
  await page.close()
}
console.table(results)
process.exit()
