import exceljs from 'exceljs'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { type RunningBackend, startBackend } from '../server.ts'
import { openEmptyData } from '../testDatabase.ts'
import { addPharmacy, type SignedIn } from '../testPeople.ts'

let backend: RunningBackend

beforeAll(async () => {
  backend = await startBackend({ store: await openEmptyData() })
})
afterAll(() => backend.close())

async function call({ client }: Pick<SignedIn, 'client'>, name: string, body: object) {
  const { data, error } = await client.functions.invoke(name, { body })
  return error ? await error.context.json() : data
}

it('connects a bot for the director alone, and sends backups only with one', async () => {
  const { director, manager } = await addPharmacy(backend)
  const other = await addPharmacy(backend)
  const token = `7012345678:${'A'.repeat(35)}`
  const save = (bot_token: string, chat_id: string) => call(director, 'telegram-settings', { action: 'save', bot_token, chat_id })
  const backupsOf = async ({ client }: SignedIn) => (await client.from('telegram_backups').select('file_name, total_rows, hajm')).data
  const none = { configured: false, bot_username: null, chat_id_hint: '' }

  expect(await call(director, 'telegram-backup', {})).toEqual({ success: false, reason: 'Telegram bot ulanmagan' })
  expect(await save('abc', '123456789')).toEqual({ error: "Bot token noto'g'ri" })
  expect(await save(token, '@shifo')).toEqual({ error: "Chat ID noto'g'ri" })
  const connected = { configured: true, bot_username: 'zaxira_7012345678_bot', chat_id_hint: '…6789' }
  expect(await save(token, '-100123456789')).toEqual(connected)
  expect(await call(other.director, 'telegram-settings', { action: 'status' })).toEqual(none)

  const refused = 'Bu amal uchun ruxsat yo‘q'
  expect(await call(manager, 'telegram-settings', { action: 'clear' })).toEqual({ error: refused })
  for (const body of [{}, { action: 'excel' }])
    expect(await call(manager, 'telegram-backup', body)).toEqual({ success: false, reason: refused })

  expect(await call(director, 'telegram-backup', {})).toEqual({ success: true })
  const entry = {
    file_name: expect.stringMatching(/^volmira_\d{6}_[\d_-]{16}\.xlsx$/),
    total_rows: 3,
    hajm: expect.stringMatching(/^\d+ KB$/),
  }
  expect(await backupsOf(director)).toEqual([entry])
  expect([await backupsOf(manager), await backupsOf(other.director)]).toEqual([[], []])
  expect(await call(director, 'telegram-settings', { action: 'clear' })).toEqual(none)
})

it('says where neither Telegram, SMS operators nor phones can be reached, also to who has connected them before', async () => {
  const { director } = await addPharmacy(backend)
  const token = `7012345678:${'A'.repeat(35)}`
  const save = () => call(director, 'telegram-settings', { action: 'save', bot_token: token, chat_id: '123456789' })
  expect(await save()).toMatchObject({ configured: true })
  const keys = { action: 'save', eskiz_email: 'shifo@example.com', eskiz_password: 'parol' }
  expect(await call(director, 'sms-provider-status', keys)).toMatchObject({ eskiz: { configured: true } })
  const { owner } = backend.database
  const body = `select coalesce(current_setting('app.plays_operators', true) = 'on', false)`
  await owner.exec('create or replace function app.plays_operators() returns boolean language sql stable as $$ select false $$')
  const problem = 'Bu server Telegramga ulanmaydi, zaxira nusxa yuborilmaydi'
  expect(await call(director, 'telegram-settings', { action: 'status' })).toEqual({ configured: false, problem })
  expect(await save()).toEqual({ error: problem })
  expect(await call(director, 'telegram-backup', {})).toEqual({ success: false, reason: problem })
  expect(await call(director, 'sms-provider-status', {})).toMatchObject({ eskiz: { configured: false } })
  expect(await call(director, 'sms-provider-status', keys)).toEqual({
    error: 'Bu server SMS operatorlariga ulanmaydi, xabarlar navbatda kutadi',
  })
  const push = await call(director, 'send-push', { kind: 'test' })
  expect(push).toEqual({ error: 'bu server telefonlarga push yubormaydi, bildirishnomalar faqat ilova ichida' })
  await owner.exec(`create or replace function app.plays_operators() returns boolean language sql stable as $$ ${body} $$`)
})

it('gives the director every live record of his own pharmacy, with names and without secrets', async () => {
  const { director, employee, branches } = await addPharmacy(backend)
  const [branch_id] = branches
  const stranger = await addPharmacy(backend)
  const sale = { branch_id, sana: '2026-03-10', naxt: 5000 }
  await director.client
    .from('sales')
    .insert({ user_id: director.id, ...sale })
    .throwOnError()
  await stranger.director.client
    .from('sales')
    .insert({ user_id: stranger.director.id, ...sale, branch_id: stranger.branches[0] })
    .throwOnError()
  const debt = { client_name: '=1+1', amount: 700, remaining_amount: 700, branch_id, employee_id: employee.id }
  await employee.client
    .from('client_debts')
    .insert({ ...debt, created_by_employee_id: employee.id })
    .throwOnError()
  await backend.database.owner.query(`insert into expenses (pharmacy_id, branch_id, miqdor, sana, is_deleted)
    select pharmacy_id, id, 100, '2026-03-10', true from branches where id = '${branch_id}'`)

  const answer = await call(director, 'telegram-backup', { action: 'excel' })
  expect(answer).toMatchObject({ success: true, rows: 5, sheets: 8 })
  const workbook = new exceljs.Workbook()
  await workbook.xlsx.load(Buffer.from(answer.base64, 'base64') as never)
  const textOf = (name: string) => workbook.getWorksheet(name)?.getSheetValues().flat()
  expect(workbook.worksheets.map(({ name, rowCount }) => [name, rowCount - 1])).toEqual([
    ['Savdo', 1],
    ['Xarajatlar', 0],
    ['Mijoz qarzlari', 1],
    ['Distribyutorlar', 0],
    ['Inkassatsiya', 0],
    ['Xodimlar', 3],
    ['Davomat', 0],
    ['Oyliklar', 0],
  ])
  expect(textOf('Savdo')).toEqual(expect.arrayContaining([new Date('2026-03-10'), 'Chilonzor', 5000]))
  expect(textOf('Mijoz qarzlari')).toContain('=1+1')
})
