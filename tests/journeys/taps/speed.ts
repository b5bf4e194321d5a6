import '../../setup.ts'
import { startBackend } from '../../../local-backend/server.ts'
import { storeSession } from '../device.ts'
import { openBrowser } from '../openBrowser.ts'

// Prints how long a phone with a processor six times slower than this one takes from a touch or key to the picture that answers it, in
// milliseconds: at the first time, and in the middle of the later ones. Good is below 200. The empty page tells what is the browser's own.
// Build the application first. Figures of a busy machine say little.

const SLOWER = 6
const TIMES = 6
const EMPTY_PAGE = '<button onclick="this.append(1)">Savdo</button>'

const backend = await startBackend({ content: 'demo', site: 'dist' })
const browser = await openBrowser()
const { rows } = await backend.database.owner.query<{ id: string }>(`select user_id as id from profiles where username = 'aziza'`)
const page = await browser.newPage({ viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true })
await page.addInitScript(() => {
  new PerformanceObserver((list) => {
    for (const { duration } of list.getEntries()) window.name = String(Math.max(Number(window.name), duration))
  }).observe({ type: 'event', durationThreshold: 16 } as PerformanceObserverInit)
})
await page.goto(`${backend.url}/auth/v1/health`)
await storeSession(page, backend.accounts, rows[0]?.id ?? '')
const processor = await page.context().newCDPSession(page)
await processor.send('Emulation.setCPUThrottlingRate', { rate: SLOWER })

const results: Record<string, object> = {}
async function measure(what: string, act: () => Promise<void>, undo?: () => Promise<void>) {
  const times: number[] = []
  for (let i = 0; i < TIMES; i++) {
    await page.evaluate(() => {
      window.name = '0'
    })
    await act()
    await page.waitForTimeout(1500)
    times.push(Number(await page.evaluate(() => window.name)))
    await undo?.()
    await page.waitForTimeout(1000)
  }
  const [first, ...later] = times
  results[what] = { first, later: later.sort((a, b) => a - b)[later.length >> 1] }
}

const close = () => page.keyboard.press('Escape')
await page.setContent(EMPTY_PAGE)
await measure('empty page', () => page.getByRole('button').tap())
for (const address of ['/admin', '/sales', '/salary', '/reports']) {
  await page.goto(backend.url + address)
  await page.waitForLoadState('networkidle')
  await measure(`${address}: the menu opens`, () => page.getByRole('button', { name: 'Menyuni ochish' }).tap(), close)
}
await measure('the bottom menu: another page', async () => {
  const next = page.url().endsWith('/sales') ? 'Xarajatlar' : 'Savdo'
  await page.getByRole('navigation', { name: 'Pastki menyu' }).getByRole('link', { name: next }).tap()
})
await page.goto(`${backend.url}/reports`)
await page.waitForLoadState('networkidle')
await measure('/reports: another period', async () => {
  const chosen = page.getByRole('button', { name: 'Kecha', pressed: true })
  await page.getByRole('button', { name: (await chosen.count()) ? 'Hafta' : 'Kecha' }).tap()
})
await measure('/reports: a list of choices opens', () => page.getByRole('combobox').first().tap(), close)
console.table(results)
process.exit()
