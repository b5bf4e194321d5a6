import '../../setup.ts'
import { startBackend } from '../../../local-backend/server.ts'
import { founders } from '../../../local-backend/testDatabase.ts'
import { addPharmacy, clientOf, type SignedIn } from '../../../local-backend/testPeople.ts'
import { storeSession } from '../device.ts'
import { openBrowser } from '../openBrowser.ts'

// Prints how long a message takes from the tap to the other phone, in milliseconds, while many more phones have the messenger open. Build
// the application first. Figures of a busy machine say little.

const COLLEAGUES = 58
const MESSAGES = 20

const backend = await startBackend({ site: 'dist' })
const pharmacy = await addPharmacy(backend)
const browser = await openBrowser()

const { insert } = founders(backend.database)
for (let i = 0; i < COLLEAGUES; i++) {
  const id = crypto.randomUUID()
  await insert('auth.accounts', { id, password_hash: '-' })
  const person = { user_id: id, username: `hamkasb_${i}`, ism: `Hamkasb ${i}`, role: 'xodim', branch_id: pharmacy.branches[0] }
  await insert('profiles', { pharmacy_id: pharmacy.id, ...person })
  const client = await clientOf(backend, await backend.accounts.openSession(id))
  const channel = client.channel('chats')
  for (const table of ['chats', 'chat_members', 'messages']) {
    channel.on('postgres_changes', { event: '*', schema: 'public', table }, () => {})
  }
  channel.subscribe()
}

async function openChat({ id }: SignedIn) {
  const page = await (await browser.newContext({ viewport: { width: 390, height: 844 } })).newPage()
  await page.goto(`${backend.url}/auth/v1/health`)
  await storeSession(page, backend.accounts, id)
  await page.goto(`${backend.url}/chat`)
  await page.getByRole('button', { name: 'Umumiy suhbat' }).click()
  await page.getByText('Suhbatni boshlang').waitFor()
  return page
}
const [sender, reader] = [await openChat(pharmacy.manager), await openChat(pharmacy.employee)]

const times: number[] = []
for (let i = 0; i < MESSAGES; i++) {
  const text = `${i}-xabar`
  await sender.getByPlaceholder('Xabar yozing...').fill(text)
  const arrival = reader.getByRole('listitem').getByText(text, { exact: true }).waitFor()
  const start = performance.now()
  await sender.getByRole('button', { name: 'Yuborish', exact: true }).click({ noWaitAfter: true })
  await arrival
  times.push(Math.round(performance.now() - start))
  await sender.waitForTimeout(500)
}
times.sort((a, b) => a - b)
console.table({ median: times[MESSAGES / 2], slowest: times.at(-1) })
process.exit()
