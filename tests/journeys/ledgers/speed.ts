import '../../setup.ts'
import type { BrowserContext, Page } from '@playwright/test'
import { startBackend } from '../../../local-backend/server.ts'
import { storeSession } from '../device.ts'
import { openBrowser } from '../openBrowser.ts'

// Prints for the ledger of the distributors and for the credit book, with the demo's rows and with 30,000 as twenty branches have them after
// five years, on a network of 2 Mbit/s: when the first sum stands (ms), what the page has loaded when it rests (kB), and what another phone's
// new entry makes it load (kB). Build the application first. Times of a busy machine say little, kilobytes always do.

const ROWS = 30_000
const NETWORK = { offline: false, latency: 60, downloadThroughput: 2e6 / 8, uploadThroughput: 1e6 / 8 }

const PAGES = {
  '/suppliers': {
    sum: (page: Page) => page.getByRole('button', { name: /2-Variant/ }),
    fill: `insert into supplier_transactions (pharmacy_id, supplier_id, branch_id, miqdor, sana, tur, created_at, is_deleted, tasdiqlash_imzo)
      select pharmacy_id, id, (select id from branches b where b.pharmacy_id = s.pharmacy_id limit 1), 1000 + n,
        current_date - n % 1800, case when n % 3 = 0 then 'tolov' else 'qarz' end, now() - n * interval '90 minutes', false,
        case when n % 3 = 0 then 'data:image/png;base64,' end
      from (select *, row_number() over () as place, count(*) over () as all_of_them from suppliers) s, generate_series(1, ${ROWS}) n
      where n % all_of_them = place - 1`,
    add: `insert into supplier_transactions (pharmacy_id, supplier_id, branch_id, miqdor, sana, tur)
      select pharmacy_id, supplier_id, branch_id, 5000, current_date, 'qarz' from supplier_transactions
      where tur = 'qarz' and supplier_type_at_time is distinct from 'debt_only' limit 1`,
  },
  '/client-debts': {
    sum: (page: Page) => page.getByRole('button', { name: /Jami qoldiq/ }),
    fill: `insert into client_debts (pharmacy_id, branch_id, client_name, phone, amount, paid_amount, remaining_amount, debt_date, status, created_at)
      select pharmacy_id, id, 'Mijoz ' || n % 4000, '+998 90 ' || lpad((n % 4000)::text, 7, '0'), 50000, 50000, 0, current_date - n % 1800,
        'closed', now() - n * interval '90 minutes'
      from (select *, row_number() over () as place, count(*) over () as all_of_them from branches) b, generate_series(1, ${ROWS}) n
      where n % all_of_them = place - 1`,
    add: `insert into client_debts (pharmacy_id, branch_id, client_name, amount, remaining_amount)
      select pharmacy_id, branch_id, 'Yangi mijoz', 5000, 5000 from client_debts limit 1`,
  },
}

const backend = await startBackend({ content: 'demo', site: 'dist' })
const { owner } = backend.database
const browser = await openBrowser()

async function signIn(): Promise<BrowserContext> {
  const { rows } = await owner.query<{ id: string }>(`select user_id as id from profiles where username = 'aziza'`)
  const context = await browser.newContext({ viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true })
  const page = await context.newPage()
  await page.goto(`${backend.url}/auth/v1/health`)
  await storeSession(page, backend.accounts, rows[0]?.id ?? '')
  await page.close()
  return context
}

/** What a page loads, by its change feeds too. */
async function measure(address: keyof typeof PAGES) {
  const context = await signIn()
  const page = await context.newPage()
  const network = await context.newCDPSession(page)
  await network.send('Network.enable')
  let loaded = 0
  network.on('Network.dataReceived', ({ encodedDataLength }) => (loaded += encodedDataLength))
  network.on('Network.webSocketFrameReceived', ({ response }) => (loaded += response.payloadData.length))
  const rest = async () => {
    for (let before = -1; before !== loaded; await page.waitForTimeout(4000)) before = loaded
    const kB = Math.round(loaded / 1024)
    loaded = 0
    return kB
  }
  // The scripts are there already: this is about the figures.
  await page.goto(backend.url)
  await rest()
  await network.send('Network.emulateNetworkConditions', NETWORK)
  const begin = performance.now()
  await page.evaluate((path) => {
    history.pushState(null, '', path)
    dispatchEvent(new PopStateEvent('popstate'))
  }, address)
  await PAGES[address].sum(page).waitFor()
  const sum = Math.round(performance.now() - begin)
  const all = await rest()
  await owner.exec(PAGES[address].add)
  const entry = await rest()
  await context.close()
  return { 'first sum': sum, 'in all, kB': all, 'a new entry, kB': entry }
}

const results: Record<string, object> = {}
for (const address of ['/suppliers', '/client-debts'] as const) {
  results[address] = await measure(address)
  await owner.exec(`set session_replication_role = 'replica'; ${PAGES[address].fill}; set session_replication_role = 'origin'; analyze`)
  results[`${address}, ${ROWS} rows`] = await measure(address)
}
console.table(results)
process.exit()
