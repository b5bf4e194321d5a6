import type { Page } from '@playwright/test'
import type { Accounts } from '../../local-backend/gateway/accounts.ts'

// What a test does to the device behind the application's back. The page must have been opened: all of it belongs to its address.

/** Leaves a session on the device, as after a sign-in of yesterday. */
export async function storeSession(page: Page, accounts: Accounts, userId: string): Promise<void> {
  const session = { ...(await accounts.openSession(userId)), token_type: 'bearer', user: { id: userId } }
  await page.evaluate((stored) => localStorage.setItem('sb-127-auth-token', stored), JSON.stringify(session))
}

const changeSession = (page: Page, change: string) =>
  page.evaluate((change) => {
    const key = Object.keys(localStorage).find((name) => name.endsWith('-auth-token')) ?? ''
    const session = JSON.parse(localStorage.getItem(key) ?? '{}')
    if (change === 'expired') session.expires_at = Date.now() / 1000 - 3600
    else session.access_token = `${session.access_token.slice(0, -4)}AAAA`
    localStorage.setItem(key, JSON.stringify(session))
  }, change)

/** The access token ran out an hour ago. */
export const expireToken = (page: Page): Promise<void> => changeSession(page, 'expired')

/** The backend refuses the access token, which the phone by its late clock takes for a good one. */
export const spoilToken = (page: Page): Promise<void> => changeSession(page, 'spoiled')

const requests = /\/(auth|rest|functions|storage)\/v1\//

/** No request reaches the backend, and the browser says so, also after a reload. The application's own files still load, as on a phone. */
export async function cutNetwork(page: Page): Promise<void> {
  await page.context().route(requests, (route) => route.abort())
  await page.context().addInitScript(readNetworkFromStorage)
  await page.evaluate(readNetworkFromStorage)
  await page.evaluate(() => {
    localStorage.setItem('test-network', 'off')
    window.dispatchEvent(new Event('offline'))
  })
}

export async function restoreNetwork(page: Page): Promise<void> {
  await page.context().unroute(requests)
  await page.evaluate(() => {
    localStorage.removeItem('test-network')
    window.dispatchEvent(new Event('online'))
  })
}

/** What the page writes there arrives, and its answer does not: `rpc/kamomad_submit`. */
export async function loseAnswer(page: Page, path: string): Promise<void> {
  await page.route(`**/${path}*`, async (route) => {
    if (route.request().method() === 'GET') return route.fallback()
    await route.fetch()
    await route.abort()
  })
}

function readNetworkFromStorage(): void {
  const get = () => localStorage.getItem('test-network') !== 'off'
  Object.defineProperty(Navigator.prototype, 'onLine', { get, configurable: true })
}

/** The user turns to another application, and this one writes at once what it keeps. */
export async function turnAway(page: Page): Promise<void> {
  await page.evaluate(() => {
    Object.defineProperty(document, 'hidden', { value: true })
    document.dispatchEvent(new Event('visibilitychange'))
  })
  await countStored(page, 'offline_snapshots') // it waits for that writing
}

/**
 * The phone lies in a pocket and ends what keeps the databases of the open page. As in Safari, only a new document reaches what takes its
 * place.
 */
export async function endDatabases(page: Page): Promise<void> {
  await page.evaluate(() => {
    IDBFactory.prototype.open = () => {
      throw new DOMException('Connection to Indexed Database server lost. Refresh the page to try again', 'UnknownError')
    }
  })
  const phone = await page.context().newCDPSession(page)
  await phone.send('Storage.clearDataForOrigin', { origin: new URL(page.url()).origin, storageTypes: 'indexeddb' })
}

type Store = 'offline_queue' | 'offline_snapshots'

/** How many records the application keeps in a store of its database. */
export const countStored = (page: Page, store: Store): Promise<number> => openStore(page, store)

/** Puts a record where the application keeps what it has not sent yet. */
export async function putIntoOutbox(page: Page, record: object): Promise<void> {
  await openStore(page, 'offline_queue', record)
}

function openStore(page: Page, store: Store, record?: object): Promise<number> {
  return page.evaluate(
    ({ store: name, record }) =>
      new Promise<number>((done) => {
        const opening = indexedDB.open('volmira_offline')
        opening.onsuccess = () => {
          const store = opening.result.transaction(name, 'readwrite').objectStore(name)
          if (record) store.put(record)
          const counting = store.count()
          store.transaction.oncomplete = () => done(counting.result)
          opening.result.close()
        }
      }),
    { store, record },
  )
}
