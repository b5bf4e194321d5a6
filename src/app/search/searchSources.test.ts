import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { founders } from '../../../local-backend/testDatabase.ts'
import { addPharmacy } from '../../../local-backend/testPeople.ts'
import { type Application, startApplication } from '../../../tests/application.ts'

let application: Application

beforeAll(async () => {
  application = await startApplication()
  const other = await addPharmacy(application.backend)
  for (const { id: pharmacy_id, branches } of [application.pharmacy, other]) await addRecords(pharmacy_id, branches[0])
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }) // on a busy machine a source is late
})
afterAll(() => application.close())

async function addRecords(pharmacy_id: string, branch_id: string) {
  const { insert } = founders(application.backend.database)
  const own = { pharmacy_id, branch_id }
  const supplier = { ...own, izoh: '50% chegirma (yozgi), "Sirdaryo" \\ ombor', telefon: '+998 90 111 22 33' }
  const supplier_id = await insert('suppliers', { ...supplier, nom: 'Grand Pharm' })
  await insert('suppliers', { ...supplier, nom: 'Grand o‘chirilgan', is_deleted: true })
  await insert('suppliers', { ...supplier, nom: 'Grand arxiv', archived_at: '2026-01-01' })
  const day = { sana: '2026-12-30', miqdor: 1_250_000 }
  await insert('supplier_transactions', { ...own, ...day, supplier_id, tur: 'qarz', invoice_number: 'GR-17', sabab: 'Yangi tovar' })
  for (const sabab of ['Grand taksi', 'Shahardan dori']) await insert('expenses', { ...own, ...day, sabab, turi: 'Transport' })
  const debt = { ...own, amount: 90_000, remaining_amount: 90_000 }
  await insert('client_debts', { ...debt, client_name: 'Olim aka', notes: 'grand dori' })
  await insert('client_debts', { ...debt, client_name: 'Malika Yo‘ldosheva', phone: '+998 94 309 19 90' })
}

async function search(text: string) {
  const { SEARCH_SOURCES, searchAll } = await import('./searchSources')
  return searchAll(text, SEARCH_SOURCES)
}

test('finds the records of the own pharmacy in all four places, the best match first', async () => {
  const failures = vi.spyOn(console, 'error')
  const found = await search('grand')
  expect(found.map(({ title, subtitle, score }) => [title, subtitle, score])).toEqual([
    ['Grand Pharm', 'Chilonzor • +998 90 111 22 33 • 50% chegirma (yozgi), "Sirdaryo" \\ ombor', 80],
    ['Grand taksi', "Chilonzor • Transport • 1\u00a0250\u00a0000 so'm", 80],
    ['Olim aka', 'grand dori • Chilonzor', 80],
  ])
  expect(await search('gr-17')).toMatchObject([{ title: 'Grand Pharm', subtitle: '📄 GR-17 • Yangi tovar', date: '2026-12-30', score: 80 }])
  expect(failures).not.toHaveBeenCalled()
})

test.each([
  ...["yo'ldosh", 'yoldosh', 'йўлдош', '943091990', '94 309', '(94) 309-1990'],
  ...['yuldosheva', 'yoldosheva malika', 'yuldasheva'],
])('%s finds her', async (typed) => {
  expect((await search(typed)).map(({ title }) => title)).toEqual(['Malika Yo‘ldosheva'])
})

test('a firm is found in one word and in other letters, also by phones that know the first spelling only', async () => {
  for (const typed of ['grand farm', 'grandpharm', 'gr17']) expect((await search(typed))[0]?.title, typed).toBe('Grand Pharm')
  expect(await search('nadira'), 'no vowel is a blank').toEqual([])
  const { data } = await application.backendClient.from('client_debts').select('client_name').ilike('search_text', '%yoldosh%')
  expect(data).toHaveLength(1)
})

test('a client with many debts is one row, and hides no namesake', async () => {
  const { insert } = founders(application.backend.database)
  const own = { pharmacy_id: application.pharmacy.id, branch_id: application.pharmacy.branches[0] }
  for (let count = 0; count < 9; count++) await insert('client_debts', { ...own, amount: 90_000, client_name: 'Nodir Umarov' })
  await insert('client_debts', { ...own, amount: 700, client_name: 'Nodir Hakimov' })
  expect((await search('nodir')).map(({ title }) => title)).toEqual(['Nodir Umarov', 'Nodir Hakimov'])
})

test('only those who see the list of expenses are led there', async () => {
  const { searchSourcesOf } = await import('./searchSources')
  const leadsToExpenses = (role: 'menejer' | 'xodim') => searchSourcesOf(role).some(({ page }) => page === '/expenses')
  expect([leadsToExpenses('menejer'), leadsToExpenses('xodim')]).toEqual([true, false])
})

test.each([
  ['(50)%', 1],
  ['"Sirdaryo"', 1],
  ['\\ ombor', 1],
  ['yozgi,nom.neq.x', 0],
  ['x%),or(nom.neq.x', 0],
  ["o'zbek; drop table suppliers --", 0],
  ['{grand}', 0],
])('what is typed stays a text for the backend: %s', async (typed, count) => {
  const failures = vi.spyOn(console, 'error')
  expect(await search(typed)).toHaveLength(count)
  expect(failures).not.toHaveBeenCalled()
})
