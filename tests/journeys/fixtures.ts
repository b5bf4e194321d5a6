import '../setup.ts'
import { extname, join } from 'node:path'
import { test as base, type Page } from '@playwright/test'
import { preview } from 'vite'
import { type RunningBackend, startBackend } from '../../local-backend/server.ts'
import { addPharmacy, type Pharmacy, type SignedIn } from '../../local-backend/testPeople.ts'
import { moveClock, shift } from '../clock.ts'
import { buildPage } from './buildPage.ts'

moveClock(shift)

export type Clock = (day: string, time?: string) => Promise<void>

type Fixtures = {
  isNewPhone: boolean
  /** Whether the page loads the code of all others in its idle moments, as it always does on a phone. */
  warmsUp: boolean
  /** A pharmacy of this test alone: two branches, a director, and in the first branch a manager and an employee. */
  pharmacy: Pharmacy
  /** Opens the page with this person signed in, as after a sign-in of yesterday. */
  signIn(page: Page, person: SignedIn, path?: string): Promise<void>
  /** Opens a component that has no page yet, the one of `tests/pieces/<name>.tsx`, for this person. */
  openPiece(page: Page, person: SignedIn, name: string): Promise<void>
  /** Sets the backend and the page to noon of a day, or to another time. */
  goTo: Clock
}

function skipPermissions(): void {
  if (!location.protocol.startsWith('http')) return
  for (const name of ['perm_onboarding_done_v1', 'perm_banner_dismissed_v1']) localStorage.setItem(name, '1')
}

/** What an iPhone with iOS 16 lacks, neither the application nor its libraries may need. */
function forgetNewerCalls(): void {
  const iterators = Object.getPrototypeOf(Object.getPrototypeOf([].values()))
  for (const [owner, names] of [
    [AbortSignal, 'any'],
    [Array, 'fromAsync'],
    [Map, 'groupBy'],
    [Object, 'groupBy'],
    [Promise, 'try withResolvers'],
    [Response, 'json'],
    [Set.prototype, 'difference intersection isSubsetOf isSupersetOf union'],
    [URL, 'canParse'],
    [iterators, 'every filter find flatMap forEach map reduce some take toArray'],
  ]) {
    for (const name of names.split(' ')) Reflect.deleteProperty(owner, name)
  }
}

/** Without a graphics card, the blur behind a dialog costs more than all other drawing. */
function drawLess(): void {
  const sheet = new CSSStyleSheet()
  sheet.replaceSync('* { backdrop-filter: none !important }')
  document.adoptedStyleSheets.push(sheet)
}

/** What the warm-up asks for is known by how long it waits for an idle moment. */
function holdWarmUp(): void {
  const whenIdle = window.requestIdleCallback
  window.requestIdleCallback = (work, options) => (options?.timeout === 1200 ? 0 : whenIdle(work, options))
}

/**
 * Each worker has its own backend, which serves the built application too. What a worker keeps stands here for all tests: for those with
 * something of their own, others would be started.
 */
export const test = base.extend<Fixtures, { backend: RunningBackend; kitUrl: string }>({
  backend: [
    async ({}, use) => {
      const backend = await startBackend({ site: 'dist' })
      await use(backend)
      await backend.close()
    },
    { scope: 'worker', timeout: 60_000 },
  ],
  kitUrl: [
    async ({}, use) => {
      const outDir = await buildPage('kit.html')
      const server = await preview({ build: { outDir }, preview: { host: '127.0.0.1', port: 0 } })
      await use(`${server.resolvedUrls?.local[0]}kit.html`)
      await server.close()
    },
    { scope: 'worker', timeout: 60_000 },
  ],
  browser: [
    async ({ browser }, use) => {
      browser.on('context', (context) => context.addInitScript(moveClock, shift))
      await use(browser)
    },
    { scope: 'worker' },
  ],
  baseURL: ({ backend }, use) => use(backend.url),
  // A phone that has asked for its permissions long ago. With `isNewPhone` it asks now.
  isNewPhone: [false, { option: true }],
  warmsUp: [false, { option: true }],
  context: async ({ context, isNewPhone, warmsUp }, use) => {
    await context.addInitScript(forgetNewerCalls)
    await context.addInitScript(drawLess)
    if (!isNewPhone) await context.addInitScript(skipPermissions)
    if (!warmsUp) await context.addInitScript(holdWarmUp)
    await use(context)
  },
  pharmacy: async ({ backend }, use) => use(await addPharmacy(backend)),
  signIn: async ({ backend }, use) => {
    await use(async (page, { id }, path = '/') => {
      const session = { ...(await backend.accounts.openSession(id)), token_type: 'bearer', user: { id } }
      await page.addInitScript(
        ([key, stored]) => {
          if (!location.protocol.startsWith('http') || sessionStorage.getItem(key)) return
          sessionStorage.setItem(key, '1')
          localStorage.setItem('sb-127-auth-token', stored)
        },
        [`test-${session.access_token.slice(-12)}`, JSON.stringify(session)] as const,
      )
      await page.goto(path)
    })
  },
  openPiece: async ({ backend, signIn }, use) => {
    await use(async (page, person, name) => {
      const folder = await buildPage('tests/pieces/index.html', '/pieces/')
      await page.route(`${backend.url}/pieces/**`, (route) => {
        const path = new URL(route.request().url()).pathname.slice('/pieces/'.length)
        return route.fulfill({ path: join(folder, extname(path) ? path : 'tests/pieces/index.html') })
      })
      await signIn(page, person, `/pieces/${name}`)
    })
  },
  goTo: async ({ backend, page }, use) => {
    await use(async (day, time = '12:00') => {
      const moment = `${day}T${time}:00+05:00`
      await backend.database.owner.query(`select set_config('app.now', $1, false)`, [moment])
      await page.clock.setFixedTime(moment)
    })
    await backend.database.owner.exec('reset app.now')
  },
})

export { expect } from '@playwright/test'
