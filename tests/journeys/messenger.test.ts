import { randomUUID } from 'node:crypto'
import type { Page, WebSocketRoute } from '@playwright/test'
import type { Pharmacy, SignedIn } from '../../local-backend/testPeople.ts'
import { cutNetwork, loseAnswer, restoreNetwork } from './device.ts'
import { expect, test } from './fixtures.ts'

const nameOf = async ({ director }: Pharmacy, { id }: SignedIn): Promise<string> =>
  (await director.client.from('profiles').select('ism').eq('user_id', id).single()).data?.ism

const messageField = (page: Page) => page.getByPlaceholder('Xabar yozing...')
const chats = (page: Page) => page.getByRole('region', { name: 'Suhbatlar' })
const log = (page: Page) => page.getByRole('listitem')

async function openPrivateChat({ client }: SignedIn, other: SignedIn): Promise<string> {
  const { data } = await client.rpc('get_or_create_private_chat', { _other_user: other.id })
  return data
}

async function write({ client, id }: SignedIn, chat_id: string, text: string) {
  const { error } = await client.from('messages').insert({ chat_id, sender_id: id, text, message_type: 'text' })
  expect(error).toBeNull()
}

/** A picture of this size, as the camera gives it. */
const photo = (page: Page, width: number, height: number) =>
  page.evaluate(
    async ([width = 0, height = 0]) => {
      const canvas = Object.assign(document.createElement('canvas'), { width, height })
      canvas.getContext('2d')?.fillRect(0, 0, width / 2, height)
      return canvas.toDataURL('image/jpeg').split(',')[1] ?? ''
    },
    [width, height],
  )

test('two phones: a first message shows up with its count, which goes when it is opened, and a photo arrives smaller', async ({
  page,
  browser,
  pharmacy,
  signIn,
}) => {
  const [manager, employee] = [await nameOf(pharmacy, pharmacy.manager), await nameOf(pharmacy, pharmacy.employee)]
  const other = await browser.newPage()
  await signIn(other, pharmacy.employee, '/chat')
  await expect(chats(other).getByRole('button', { name: 'Chilonzor' })).toBeVisible()
  await expect(chats(other).getByText(manager)).toBeHidden()

  await signIn(page, pharmacy.manager, '/chat')
  await page.getByRole('button', { name: 'Yangi suhbat' }).click()
  await page.getByRole('dialog').getByRole('button', { name: employee }).click()
  await expect(page.getByText('Suhbatni boshlang 👋')).toBeVisible()
  await messageField(page).fill('Salom')
  await messageField(page).press('Enter')
  await expect(log(page).getByText('Salom')).toBeVisible()
  await expect(messageField(page)).toHaveValue('')

  const row = chats(other).getByRole('button', { name: manager })
  await expect(row).toHaveText(/Salom.*1$/)
  await row.click()
  await expect(log(other).getByText('Salom')).toBeVisible()
  await other.getByRole('button', { name: 'Orqaga' }).click()
  await expect(row).toHaveText(/Salom$/)

  const buffer = Buffer.from(await photo(page, 4000, 3000), 'base64')
  await page.getByLabel('Rasm tanlash').setInputFiles({ name: 'photo.jpg', mimeType: 'image/jpeg', buffer })
  await expect(row).toContainText('📷 Rasm')
  await row.click()
  const picture = other.getByAltText('rasm')
  const size = () => picture.evaluate((image: HTMLImageElement) => [image.naturalWidth, image.naturalHeight])
  await expect.poll(size).toEqual([1280, 960])
  await other.close()
})

test('without a network the text stays, and with it back the message is stored once', async ({ page, pharmacy, signIn }) => {
  await signIn(page, pharmacy.manager, '/chat')
  await chats(page).getByRole('button', { name: 'Umumiy suhbat' }).click()
  await expect(page.getByText('Suhbatni boshlang 👋')).toBeVisible()
  await messageField(page).fill('Kassa topshirildi')
  await cutNetwork(page)
  await page.getByRole('button', { name: 'Yuborish' }).click()
  await expect(page.getByText('Xabar yuborilmadi')).toBeVisible()
  await expect(messageField(page)).toHaveValue('Kassa topshirildi')

  // This time it arrives, and no answer ever comes.
  await restoreNetwork(page)
  await page.route('**/rest/v1/messages*', async (route) => {
    if (route.request().method() !== 'POST') return route.fallback()
    await route.fetch()
  })
  await page.getByRole('button', { name: 'Yuborish' }).click()
  await expect(log(page).getByText('Kassa topshirildi')).toBeVisible()
  await expect(messageField(page)).toHaveValue('', { timeout: 5000 })
  await page.unroute('**/rest/v1/messages*')

  // The same words once more are another message.
  await messageField(page).fill('Kassa topshirildi')
  await page.getByRole('button', { name: 'Yuborish' }).click()
  await expect(log(page).getByText('Kassa topshirildi')).toHaveCount(2)
  const { data } = await pharmacy.director.client.from('messages').select('text')
  expect(data).toHaveLength(2)
})

test('a message whose answer got lost is not doubled after a visit to another chat', async ({ page, pharmacy, signIn }) => {
  await page.routeWebSocket(/realtime/, () => {}) // the connection hangs: nothing tells that it has arrived
  await signIn(page, pharmacy.manager, '/chat')
  const open = (chat: string) => chats(page).getByRole('button', { name: chat }).click()
  const write = async (text: string) => {
    await messageField(page).fill(text)
    await messageField(page).press('Enter')
  }
  await loseAnswer(page, 'messages')
  const isRead = page.waitForResponse(/messages\?.*chat_id/)
  await open('Chilonzor')
  await isRead // else this reading may bring the message
  await write('Kassa topshirildi')
  await expect(page.getByText('Xabar yuborilmadi')).toBeVisible()
  await page.unrouteAll()
  // Else he who comes back may see it before he writes.
  await page.route('**/rest/v1/messages*', async (route) => {
    if (route.request().method() === 'GET') await new Promise((done) => setTimeout(done, 1000))
    await route.fallback()
  })
  for (const [chat, text] of [
    ['Umumiy suhbat', 'Salom'],
    ['Chilonzor', 'Kassa topshirildi'],
  ] as const) {
    await page.getByRole('button', { name: 'Orqaga' }).click()
    await open(chat)
    await write(text)
    await expect(messageField(page)).toHaveValue('')
    await expect(log(page).getByText(text)).toBeVisible()
  }
  const { data } = await pharmacy.director.client.from('messages').select('text').order('created_at')
  expect(data).toEqual([{ text: 'Kassa topshirildi' }, { text: 'Salom' }])
})

test('a chat that stays open over midnight shows the times of the day before as such', async ({ page, pharmacy, signIn }) => {
  await write(pharmacy.employee, await openPrivateChat(pharmacy.employee, pharmacy.manager), 'Salom')
  await page.clock.install()
  await signIn(page, pharmacy.manager, '/chat')
  await chats(page).getByRole('button', { name: /Salom/ }).click()
  await expect(log(page)).toHaveText(/Salom\d\d:\d\d$/)
  await page.clock.fastForward('24:00:00')
  await expect(log(page)).toHaveText(/Salom\d\d\.\d\d \d\d:\d\d$/)
})

test('who moves to another branch leaves the chat of the first one', async ({ page, backend, pharmacy, signIn }) => {
  await signIn(page, pharmacy.employee, '/chat')
  await chats(page).getByRole('button', { name: 'Chilonzor' }).click()
  await expect(messageField(page)).toBeVisible()
  const { branches, employee } = pharmacy
  await backend.database.owner.query('update profiles set branch_id = $1 where user_id = $2', [branches[1], employee.id])
  await expect(messageField(page)).toBeHidden()
  await expect(chats(page).getByRole('button', { name: 'Chilonzor' })).toBeHidden()
})

test('a long chat opens at its end, older pages come in above, and what came during a lost connection is read', async ({
  page,
  backend,
  pharmacy,
  signIn,
}) => {
  const { manager, employee } = pharmacy
  const chat = await openPrivateChat(manager, employee)
  const writeMany = (from: number, to: number) =>
    backend.database.owner.query(
      `insert into messages (pharmacy_id, chat_id, sender_id, text, created_at)
       select pharmacy_id, $1, $2, 'xabar ' || n, now() + n * interval '1 millisecond'
       from chats, generate_series($3::int, $4::int) n where id = $1`,
      [chat, manager.id, from, to],
    )
  await writeMany(1, 120)

  let connection: WebSocketRoute | undefined
  await page.routeWebSocket(/realtime/, (socket) => {
    socket.connectToServer()
    connection = socket
  })
  await signIn(page, employee, '/chat')
  const messages = log(page).filter({ hasText: 'xabar' })
  const older = page.getByRole('button', { name: 'Eskilarini yuklash' })
  await chats(page)
    .getByRole('button', { name: await nameOf(pharmacy, manager) })
    .click()
  await expect(messages.last()).toBeInViewport()
  await expect(messages).toHaveCount(50)
  for (const count of [100, 120]) {
    await older.scrollIntoViewIfNeeded()
    const top = page.getByText((await messages.first().locator('p').textContent()) ?? '', { exact: true })
    const place = (await top.boundingBox())?.y ?? 0
    await older.click()
    await expect(messages).toHaveCount(count)
    expect(Math.abs(((await top.boundingBox())?.y ?? 0) - place)).toBeLessThan(4)
  }
  await expect(older).toBeHidden()

  // Who has scrolled up stays where he is.
  await write(manager, chat, 'xabar 121')
  await expect(messages).toHaveCount(121)
  await expect(messages.last()).not.toBeInViewport()

  await connection?.close()
  await writeMany(200, 260)
  await expect(messages.last()).toHaveText(/xabar 260/)
  await expect(older).toBeAttached()
  await expect(messages).toHaveCount(50)
})

test('a chat whose messages did not come stays unread until they are there', async ({ page, pharmacy, signIn }) => {
  const { manager, employee } = pharmacy
  const chat = await openPrivateChat(manager, employee)
  await write(manager, chat, 'Ertaga soat 8 da')
  const messages = '**/rest/v1/messages?*'
  await page.route(messages, (route) => route.fulfill({ status: 500, json: {} }))
  await signIn(page, employee, '/chat')
  await chats(page)
    .getByRole('button', { name: await nameOf(pharmacy, manager) })
    .click()
  await expect(page.getByText('Xabarlar yuklanmadi')).toBeVisible()
  const readUntil = async () => {
    const own = employee.client.from('chat_members').select('last_read_at').match({ chat_id: chat, user_id: employee.id })
    return (await own.single()).data?.last_read_at
  }
  expect(await readUntil()).toBeNull()

  await page.unroute(messages)
  await page.getByRole('button', { name: 'Qayta urinish' }).click()
  await expect(log(page)).toHaveText(/Ertaga soat 8 da/)
  await expect.poll(readUntil).not.toBeNull()
})

test('a photo goes to the chat in which it was chosen, after the message that is on its way', async ({ page, pharmacy, signIn }) => {
  await signIn(page, pharmacy.manager, '/chat')
  await chats(page).getByRole('button', { name: 'Chilonzor' }).click()
  const buffer = Buffer.from(await photo(page, 800, 600), 'base64')

  let release = () => {}
  const held = new Promise<void>((resolve) => {
    release = resolve
  })
  await page.route('**/storage/v1/object/chat-media/**', async (route) => {
    await held
    await route.continue()
  })
  await page.getByLabel('Rasm tanlash').setInputFiles({ name: 'photo.jpg', mimeType: 'image/jpeg', buffer })
  await page.getByRole('button', { name: 'Orqaga' }).click()
  await chats(page).getByRole('button', { name: 'Umumiy suhbat' }).click()
  await page.route('**/rest/v1/messages*', async (route) => {
    if (route.request().method() === 'POST') await new Promise((resolve) => setTimeout(resolve, 700))
    await route.continue()
  })
  await messageField(page).fill('Hammaga salom')
  await page.getByRole('button', { name: 'Yuborish' }).click()
  await messageField(page).fill('Yana bir gap')
  release()
  await expect(log(page).getByText('Hammaga salom')).toBeVisible()
  await expect(messageField(page)).toHaveValue('Yana bir gap')

  const stored = async () =>
    (await pharmacy.director.client.from('messages').select('message_type, chats(type)').order('created_at')).data ?? []
  await expect.poll(stored).toEqual([
    { message_type: 'text', chats: { type: 'global' } },
    { message_type: 'image', chats: { type: 'branch' } },
  ])
})

test('a group needs a name and admitted people, and is created once when the answer gets lost', async ({
  page,
  backend,
  pharmacy,
  signIn,
}) => {
  const [waiting, manager] = [await nameOf(pharmacy, pharmacy.director), await nameOf(pharmacy, pharmacy.manager)]
  await backend.database.owner.query(`update profiles set status = 'pending' where user_id = $1`, [pharmacy.director.id])
  await signIn(page, pharmacy.employee, '/chat')
  await page.getByRole('button', { name: 'Yangi suhbat' }).click()
  const dialog = page.getByRole('dialog')
  await dialog.getByRole('button', { name: 'Guruh', exact: true }).click()
  await dialog.getByRole('button', { name: manager }).click()
  await expect(dialog.getByRole('button', { name: waiting })).toHaveCount(0)
  await dialog.getByLabel('Guruh nomi').fill('  ')
  const create = dialog.getByRole('button', { name: 'Yaratish (1)' })
  await create.click()
  await expect(page.getByText("Guruh nomi va a'zolarni tanlang")).toBeVisible()

  const name = `Smena ${randomUUID().slice(0, 4)}`
  await dialog.getByLabel('Guruh nomi').fill(name)
  await loseAnswer(page, 'rpc/create_group_chat')
  await create.click()
  await expect(page.getByText('Guruh yaratilmadi')).toBeVisible()
  await page.unrouteAll()
  await create.click()
  await expect(page.getByText('Guruh yaratildi')).toBeVisible()
  await expect(page.getByRole('region', { name })).toContainText("Guruh · 2 a'zo")
  expect((await pharmacy.manager.client.from('chats').select('id').eq('name', name)).data).toHaveLength(1)
})
