import '../../setup.ts'
import { rmSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import type { BrowserContext, Page } from '@playwright/test'
import { build } from 'vite'
import { createAccounts } from '../../../local-backend/gateway/accounts.ts'
import { createTokens, signingKey } from '../../../local-backend/gateway/tokens.ts'
import { startBackend } from '../../../local-backend/server.ts'
import { addPharmacy } from '../../../local-backend/testPeople.ts'
import { storeSession } from '../device.ts'
import type { App } from './page.ts'

declare global {
  var app: App
}

export type OutboxBackend = Awaited<ReturnType<typeof startOutboxBackend>>

const path = (relative: string) => fileURLToPath(new URL(relative, import.meta.url))

/** The local backend with one pharmacy, serving a page that holds the outbox and no screens. */
export async function startOutboxBackend() {
  const site = path(`../../../.data/outbox-page-${process.pid}`)
  const configFile = path('../../../vite.config.ts')
  await build({ root: path('.'), configFile, logLevel: 'warn', build: { outDir: site, emptyOutDir: true } })
  // The client renews a token in its last 90 seconds, so these are renewed every few seconds.
  const backend = await startBackend({ site, tokenSeconds: 95 })
  const { employee, branches } = await addPharmacy(backend)
  const { owner } = backend.database

  async function openPage(context: BrowserContext): Promise<Page> {
    const page = await context.newPage()
    await page.goto(backend.url)
    await page.waitForFunction(() => 'app' in window)
    return page
  }

  async function expiredToken(): Promise<string> {
    const lateAccounts = createAccounts(owner, createTokens(await signingKey(owner)), -60)
    return (await lateAccounts.openSession(employee.id)).access_token
  }

  /** What the backend holds: the record's id on the device and its amount. */
  async function storedRows() {
    const { rows } = await owner.query<{ id: string; amount: number }>(
      `select client_event_id as id, naxt::int as amount from sales union all select client_event_id, miqdor::int from expenses`,
    )
    return rows
  }

  async function close(): Promise<void> {
    await backend.close()
    rmSync(site, { recursive: true, force: true })
  }

  return {
    author: { id: employee.id, branch: branches[0] },
    otherBranch: branches[1],
    endSession: () => backend.accounts.endSessions(employee.id),
    openPage,
    signIn: (page: Page) => storeSession(page, backend.accounts, employee.id),
    expiredToken,
    storedRows,
    close,
  }
}
