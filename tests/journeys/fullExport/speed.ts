import '../../setup.ts'
import { execFileSync } from 'node:child_process'
import { chromium } from '@playwright/test'
import { startBackend } from '../../../local-backend/server.ts'
import { addPharmacy } from '../../../local-backend/testPeople.ts'
import { storeSession } from '../device.ts'

// Prints how long the page stands still while the director takes all his data along, a workbook of 2 MB, in milliseconds. Build the
// application first. Figures of a busy machine say little.

const WORKBOOK_BYTES = 2 * 1024 * 1024
const EXPORTS = 10

const backend = await startBackend({ site: 'dist' })
const { director } = await addPharmacy(backend)
const browser = await chromium.launch({ executablePath: execFileSync('node', ['tools/chromium.mjs'], { encoding: 'utf8' }).trim() })
const page = await browser.newPage()
const base64 = Buffer.alloc(WORKBOOK_BYTES, 7).toString('base64')
await page.route('**/functions/v1/telegram-backup', (route) =>
  route.fulfill({ json: { success: true, base64, filename: 'volmira.xlsx', rows: 40_000, sheets: 8 } }),
)
await page.goto(`${backend.url}/auth/v1/health`)
await storeSession(page, backend.accounts, director.id)
await page.goto(`${backend.url}/settings?tab=admin`)
const button = page.getByRole('button', { name: "Barcha ma'lumotni Excel'ga yuklash" })
await button.waitFor()
await page.waitForTimeout(5000) // the warm-up is over

const stops: number[] = []
for (let i = 0; i < EXPORTS; i++) {
  await page.evaluate(() => {
    const watch = { longest: 0, last: performance.now(), isOver: false }
    Object.assign(window, { watch })
    const { port1, port2 } = new MessageChannel()
    port1.onmessage = () => {
      const now = performance.now()
      watch.longest = Math.max(watch.longest, now - watch.last)
      watch.last = now
      if (!watch.isOver) port2.postMessage(0)
    }
    port2.postMessage(0)
  })
  const download = page.waitForEvent('download')
  await button.click()
  await download
  stops.push(
    await page.evaluate(() => {
      const { watch } = window as unknown as { watch: { longest: number; isOver: boolean } }
      watch.isOver = true
      return Math.round(watch.longest)
    }),
  )
}
stops.sort((a, b) => a - b)
console.table({ median: stops[EXPORTS / 2], longest: stops.at(-1) })
process.exit()
