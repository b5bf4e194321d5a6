import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { Person } from '../../testDatabase.ts'
import { openPharmacy } from '../../testPharmacy.ts'

let test: Awaited<ReturnType<typeof openPharmacy>>
let branch: string
let manager: Person
let employee: Person

beforeAll(async () => {
  test = await openPharmacy()
  branch = await test.pharmacy.newBranch()
  manager = await test.pharmacy.hire('menejer', branch)
  employee = await test.pharmacy.hire('xodim', branch)
})
afterAll(() => test.close())

const openPrivate = async (person: Person, other: Person) =>
  (await test.ask<{ id: string }>(person, 'select get_or_create_private_chat($1) as id', [other.id]))[0]?.id ?? ''

const write = (person: Person, chat: string, message: { text?: string; image_url?: string; sticker?: string; sender?: Person }) =>
  test.tryTo(person, `insert into messages (chat_id, sender_id, text, image_url, sticker, message_type) values ($1, $2, $3, $4, $5, $6)`, [
    chat,
    (message.sender ?? person).id,
    message.text,
    message.image_url,
    message.sticker,
    message.image_url ? 'image' : message.sticker ? 'sticker' : 'text',
  ])

it('gives two people one private chat, in which nobody else reads or writes', async () => {
  const chat = await openPrivate(employee, manager)
  expect(await openPrivate(manager, employee)).toBe(chat)
  expect(await write(employee, chat, { text: 'Salom' })).toBe('ok')
  expect(await write(employee, chat, { text: 'Soxta', sender: manager })).toContain('row-level security')
  expect(await write(test.director, chat, { text: 'Begona' })).toContain('row-level security')

  const seenBy = (person: Person) => test.ask(person, 'select text from messages where chat_id = $1', [chat])
  expect([await seenBy(manager), await seenBy(test.director)]).toEqual([[{ text: 'Salom' }], []])
  const unread = (person: Person) =>
    test.ask(person, 'select from chats c join chat_members m on chat_id = id where id = $1 and user_id = $2 and last_read_at is null', [
      chat,
      person.id,
    ])
  expect(await unread(manager)).toHaveLength(1)
  await test.ask(manager, 'select mark_chat_read($1)', [chat])
  expect([await unread(manager), await unread(employee)]).toEqual([[], [{}]])
})

it('opens no chat with oneself or with another pharmacy, and no group without a name or people', async () => {
  const { director: stranger } = await test.newPharmacy()
  for (const other of [employee, stranger]) {
    expect(await test.tryTo(employee, 'select get_or_create_private_chat($1)', [other.id])).toBe('42501 Bu amal uchun ruxsat yo‘q')
  }
  const group = (name: string, members: (string | null)[]) =>
    test.tryTo(employee, 'select create_group_chat($1, $2::uuid[])', [name, members])
  for (const id of [stranger.id, null]) expect(await group('Smena', [manager.id, id])).toBe('42501 Bu amal uchun ruxsat yo‘q')
  expect(await group('  ', [manager.id])).toContain('Guruh nomi va a')
  expect(await group('Smena', [])).toContain('Guruh nomi va a')

  expect(await group(' Smena ', [manager.id, manager.id, employee.id])).toBe('ok')
  const members = await test.stored(`select user_id from chats c join chat_members on chat_id = c.id where name = 'Smena'`)
  expect(members).toHaveLength(2)
})

it('keeps a chat for everybody and one for each branch, whose members follow the profiles', async () => {
  const other = await test.pharmacy.newBranch('Sergeli')
  const person = await test.pharmacy.hire('xodim', other)
  const chats = async () =>
    (
      await test.stored<{ name: string }>(
        `select c.name from chats c join chat_members on chat_id = c.id where user_id = $1 and type in ('global', 'branch') order by type desc, name`,
        [person.id],
      )
    ).map(({ name }) => name)
  const change = (columns: string) => test.stored(`update profiles set ${columns} where user_id = $1`, [person.id])

  expect(await chats()).toEqual(['Umumiy suhbat', 'Sergeli'])
  await test.ask(test.director, `update branches set nom = 'Yangi Sergeli' where id = $1`, [other])
  await change(`role = 'direktor', branch_id = null`)
  expect(await chats()).toEqual(['Umumiy suhbat', 'Chilonzor', 'Yangi Sergeli'])
  await test.stored('update branches set archived_at = now() where id = $1', [other])
  expect(await chats()).toEqual(['Umumiy suhbat', 'Chilonzor'])
  await test.stored('update branches set archived_at = null where id = $1', [other])
  expect(await chats()).toHaveLength(3)
  await change(`role = 'xodim', branch_id = '${branch}'`)
  expect(await chats()).toEqual(['Umumiy suhbat', 'Chilonzor'])
  await change(`archived_at = now()`)
  expect(await chats()).toEqual([])
  await change(`archived_at = null`)
  expect(await chats()).toHaveLength(2)
  await test.stored('delete from profiles where user_id = $1', [person.id])
  expect(await chats()).toEqual([])
})

it('names in the list of chats what was written last', async () => {
  const chat = await openPrivate(employee, test.director)
  const last = async () => (await test.ask(employee, 'select last_message_text as text from chats where id = $1', [chat]))[0]?.text
  const found: unknown[] = []
  for (const message of [{ text: 'Insulin keldi' }, { image_url: `${employee.id}/1-abc.jpg` }, { sticker: '👍' }]) {
    expect(await write(employee, chat, message)).toBe('ok')
    found.push(await last())
  }
  expect(found).toEqual(['Insulin keldi', '📷 Rasm', '👍'])
})

it('shows a picture to its sender and to those who can read its message', async () => {
  const store = (person: Person, path: string, type = 'image/jpeg') =>
    test.tryTo(
      person,
      `insert into storage.objects (bucket, path, content, content_type, size) values ('chat-media', $1, gen_random_uuid(), $2, 1)`,
      [path, type],
    )
  const [path, older] = [`${employee.id}/${randomUUID()}.jpg`, `${employee.id}/${randomUUID()}.jpg`]
  expect(await store(manager, path)).toContain('42501')
  expect(await store(employee, path, 'text/html')).toContain('42501')
  expect([await store(employee, path), await store(employee, older)]).toEqual(['ok', 'ok'])

  const seenBy = (person: Person, picture = path) => test.ask(person, 'select path from storage.objects where path = $1', [picture])
  expect([await seenBy(employee), await seenBy(manager)]).toEqual([[{ path }], []])
  // Naming somebody's picture would open it to the one who names it.
  const chat = await openPrivate(employee, manager)
  for (const named of [path, `https://x/chat-media/${path}`, `${manager.id}/chat-media/${path}`]) {
    expect(await write(manager, chat, { image_url: named })).toContain('row-level security')
  }
  expect(await write(employee, chat, { image_url: path })).toBe('ok')
  expect([await seenBy(manager), await seenBy(test.director)]).toEqual([[{ path }], []])

  await test.stored(`update messages set image_url = $2 where image_url = $1`, [path, `https://x/public/chat-media/${older}?v=1`])
  expect([await seenBy(manager), await seenBy(manager, older)]).toEqual([[], [{ path: older }]])
  expect(await test.ask(employee, 'update storage.objects set size = 2 where path = $1 returning path', [path])).toEqual([])
})
