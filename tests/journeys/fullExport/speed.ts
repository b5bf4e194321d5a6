import '../../setup.ts'
import { startBackend } from '../../../local-backend/server.ts'
import { addPharmacy } from '../../../local-backend/testPeople.ts'
import { storeSession } from '../device.ts'
import { openBrowser } from '../openBrowser.ts'

// Prints how long the page stands still while the director takes all his data along, a workbook of 2 MB, in milliseconds. Build the
// application first. What an empty workbook takes is not the export's: the machine is busy.

const EXPORTS = 10

const backend = await startBackend({ site: 'dist' })
const { director } = await addPharmacy(backend)
const browser = await openBrowser()
const page = await browser.newPage()
await page.goto(`${backend.url}/auth/v1/health`)
await storeSession(page, backend.accounts, director.id)
await page.goto(`${backend.url}/settings?tab=admin`)
const button = page.getByRole('button', { name: "Barcha ma'lumotni Excel'ga yuklash" })
await button.waitFor()
await page.waitForTimeout(5000) // the warm-up is over

/** The longest moment without an answer to a message of the page to itself, for each export. */
async function measure(bytes: number): Promise<{ median?: number; longest?: number }> {
  const base64 = Buffer.alloc(bytes, 7).toString('base64')
  await page.route('**/functions/v1/telegram-backup', (route) =>
    route.fulfill({ json: { success: true, base64, filename: 'volmira.xlsx', rows: 40_000, sheets: 8 } }),
  )
  const stops: number[] = []
  for (let i = 0; i < EXPORTS; i++) {
    await page.waitForTimeout(1000) // the last export has ended
    await page.evaluate(watchForStops)
    const download = page.waitForEvent('download')
    await button.click()
    await download
    stops.push(await page.evaluate(() => Math.round((window as unknown as { endWatch(): number }).endWatch())))
  }
  stops.sort((a, b) => a - b)
  return { median: stops[EXPORTS / 2], longest: stops.at(-1) }
}

/** Runs in the page. */
function watchForStops(): void {
  const { port1, port2 } = new MessageChannel()
  let longest = 0
  let last = performance.now()
  port1.onmessage = () => {
    longest = Math.max(longest, performance.now() - last)
    last = performance.now()
    port2.postMessage(0)
  }
  port2.postMessage(0)
  Object.assign(window, {
    endWatch() {
      port1.close()
      return longest
    },
  })
}

console.table({ 'empty workbook': await measure(1), 'workbook of 2 MB': await measure(2 * 1024 * 1024) })
process.exit()
