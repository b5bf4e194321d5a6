import '../../setup.ts'
import { writeFileSync } from 'node:fs'
import { startBackend } from '../../../local-backend/server.ts'
import { storeSession } from '../device.ts'
import { openBrowser } from '../openBrowser.ts'

// Makes docs/homes.webp: the demo's director, manager and employee, each on the first screen that they see. Build the application first.
// It looks as on a phone where the machine has the phone's fonts, Roboto and Noto Color Emoji.

const LOGINS = ['aziza', 'dilshod', 'madina']
const SHARPNESS = 1.5
const PHONE = {
  viewport: { width: 390, height: 844 },
  deviceScaleFactor: SHARPNESS,
  isMobile: true,
  hasTouch: true,
  locale: 'uz-UZ',
  timezoneId: 'Asia/Tashkent',
}

const backend = await startBackend({ content: 'demo', site: 'dist' })
const browser = await openBrowser()

async function takeHome(login: string): Promise<string> {
  const { rows } = await backend.database.owner.query<{ id: string }>('select user_id as id from profiles where username = $1', [login])
  const page = await browser.newPage(PHONE)
  await page.addInitScript(() => {
    if (!location.protocol.startsWith('http')) return
    for (const name of ['perm_onboarding_done_v1', 'perm_banner_dismissed_v1']) localStorage.setItem(name, '1')
  })
  await page.goto(`${backend.url}/auth/v1/health`)
  await storeSession(page, backend.accounts, rows[0]?.id ?? '')
  await page.goto(backend.url)
  await page.locator('main [data-unit]').first().waitFor()
  await page.waitForLoadState('networkidle')
  await page.waitForTimeout(2000) // figures count up, cards fade in
  const picture = await page.screenshot()
  await page.close()
  return `<img src="data:image/png;base64,${picture.toString('base64')}">`
}

const homes = []
for (const login of LOGINS) homes.push(await takeHome(login))
const size = { width: 1248, height: 854 }
const sheet = await browser.newPage({ viewport: size })
await sheet.setContent(`<style>
  body { margin: 0; display: flex; gap: 24px }
  img { width: 390px; border: 5px solid #1f2937; border-radius: 28px }
</style>${homes.join('')}`)
const camera = await sheet.context().newCDPSession(sheet)
await camera.send('Emulation.setDefaultBackgroundColorOverride', { color: { r: 0, g: 0, b: 0, a: 0 } })
const clip = { x: 0, y: 0, ...size, scale: SHARPNESS }
const { data } = await camera.send('Page.captureScreenshot', { format: 'webp', quality: 80, clip })
const picture = Buffer.from(data, 'base64')
writeFileSync('docs/homes.webp', picture)
console.log(`docs/homes.webp, ${Math.round(picture.length / 1000)} kB`)
process.exit()
