import '../../setup.ts'
import type { BrowserContext, Page } from '@playwright/test'
import { createAccounts } from '../../../local-backend/gateway/accounts.ts'
import { createTokens, signingKey } from '../../../local-backend/gateway/tokens.ts'
import { startBackend } from '../../../local-backend/server.ts'
import { addPharmacy } from '../../../local-backend/testPeople.ts'
import { buildPage } from '../buildPage.ts'
import { storeSession } from '../device.ts'
import type { App } from './page.ts'

declare global {
  var app: App
}

export type OutboxBackend = Awaited<ReturnType<typeof startOutboxBackend>>

const outboxPage = 'tests/journeys/outbox/index.html'

/** The local backend with one pharmacy, serving a page that holds the outbox and no screens. */
export async function startOutboxBackend() {
  const site = await buildPage(outboxPage)
  // The client renews a token in its last 90 seconds, so these are renewed every few seconds.
  const backend = await startBackend({ site, tokenSeconds: 95 })
  const { employee, branches } = await addPharmacy(backend)
  const { owner } = backend.database

  async function openPage(context: BrowserContext): Promise<Page> {
    const page = await context.newPage()
    await page.goto(`${backend.url}/${outboxPage}`)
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

  return {
    author: { id: employee.id, branch: branches[0] },
    otherBranch: branches[1],
    endSession: () => backend.accounts.endSessions(employee.id),
    openPage,
    signIn: (page: Page) => storeSession(page, backend.accounts, employee.id),
    expiredToken,
    storedRows,
    close: backend.close,
  }
}
