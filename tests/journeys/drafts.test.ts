import type { Page } from '@playwright/test'
import type { Pharmacy, SignedIn } from '../../local-backend/testPeople.ts'
import { dayAfter } from './days.ts'
import { expect, test } from './fixtures.ts'
import { amount, choose, follow, sign } from './steps.ts'

// Whoever is called away while he types finds all of it again, and what he saves then moves the same money.

/** Each pharmacy has one, under its own id. */
const supplierOf = ({ id }: Pharmacy) => ({ id, nom: 'Toshkent Farm', supplier_type: 'debt_only' })
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).first().click()

type Form = {
  person: (pharmacy: Pharmacy) => SignedIn
  path: (pharmacy: Pharmacy) => string
  open?: (page: Page) => Promise<unknown>
  fill: (page: Page) => Promise<unknown>
  save: (page: Page) => Promise<unknown>
  /** What the backend holds of it in the end: tables with their columns, and the row as it was typed. */
  stored: (pharmacy: Pharmacy) => Record<string, object>
}

const FORMS: Record<string, Form> = {
  'a sale with a return': {
    person: ({ director }) => director,
    path: () => '/sales',
    fill: async (page) => {
      await choose(page, 'Filial', 'Yunusobod')
      await amount(page, 'Ikkinchi kassa').fill('300000')
      await press(page, 'Qaytarib olingan tovar')
      await amount(page, 'Qaytarilgan summa').fill('60000')
      await amount(page, 'Izoh').fill('Dori mos kelmadi')
    },
    save: (page) => press(page, 'Saqlash'),
    stored: ({ branches: [, branch_id] }) => ({
      sales: { branch_id, sana: dayAfter(-1), uyga_pul: 300_000 },
      customer_returns: { branch_id, sana: dayAfter(-1), summa: 60_000, izoh: 'Dori mos kelmadi' },
    }),
  },
  "an expense of a new type out of the director's money": {
    person: ({ manager }) => manager,
    path: () => '/expenses',
    fill: async (page) => {
      await choose(page, 'Filial / manba *', 'Direktordan')
      await choose(page, 'Turi *', '+ Yangi tur')
      await page.getByPlaceholder('Yangi tur nomi').fill('Reklama')
      await amount(page, "Miqdor (so'm) *").fill('51000')
      await amount(page, 'Izoh').fill('Banner')
    },
    save: (page) => press(page, 'Saqlash'),
    stored: ({ branches: [branch_id] }) => ({
      expenses: { branch_id, source: 'director', turi: 'Reklama', miqdor: 51_000, sana: dayAfter(-1), sabab: 'Banner' },
    }),
  },
  "a loan out of the director's money": {
    person: ({ manager }) => manager,
    path: () => '/employee-debts',
    open: (page) => press(page, 'Qarz berish'),
    fill: async (page) => {
      await choose(page, 'Xodim *', 'xodim')
      await amount(page, "Miqdor (so'm) *").fill('51000')
      await choose(page, 'Filial / manba *', 'Direktordan')
      await amount(page, 'Sabab').fill("To'y")
    },
    save: (page) => page.getByRole('dialog').getByRole('button', { name: 'Qarz berish' }).click(),
    stored: ({ employee }) => ({
      employee_loans: { user_id: employee.id, source: 'director', miqdor: 51_000, smena_sana: dayAfter(-1), sabab: "To'y" },
    }),
  },
  "a bonus out of the director's money": {
    person: ({ manager }) => manager,
    path: ({ employee }) => `/salary?open=${employee.id}`,
    open: (page) => press(page, 'Bonus'),
    fill: async (page) => {
      await amount(page, "Summa (so'm)").fill('51000')
      await amount(page, 'Izoh (ixtiyoriy)').fill('Rahmat')
      await choose(page, 'Filial / manba *', 'Direktordan')
    },
    save: (page) => press(page, 'Bonus berish'),
    stored: () => ({
      expenses: { source: 'director', miqdor: 51_000, sana: dayAfter(-1) },
      employee_bonuses: { amount: 51_000, note: 'Rahmat' },
    }),
  },
  'goods of a distributor': {
    person: ({ director }) => director,
    path: ({ id }) => `/suppliers?supplier=${id}`,
    open: (page) => press(page, 'Tovar kelishi'),
    fill: async (page) => {
      await choose(page, 'Filial', 'Yunusobod')
      await page.getByLabel('Faktura raqami').fill('inv-7')
      await page.getByRole('textbox', { name: "Summa (so'm)" }).fill('51000')
      await press(page, '25%')
      await amount(page, 'Izoh').fill('Ikki quti')
    },
    save: (page) => press(page, 'Saqlash'),
    stored: ({ branches: [, branch_id] }) => ({
      supplier_transactions: {
        branch_id,
        miqdor: 51_000,
        invoice_number: 'INV-7',
        ustama_foiz: 25,
        sana: dayAfter(-1),
        sabab: 'Ikki quti',
      },
    }),
  },
  'a payment to a distributor from Click': {
    person: ({ director }) => director,
    path: ({ id }) => `/suppliers?supplier=${id}`,
    open: (page) => press(page, "To'lov"),
    fill: async (page) => {
      await page.getByRole('button', { name: '💳 Click' }).click()
      await choose(page, 'Filial', 'Yunusobod')
      await page.getByRole('textbox', { name: "To'lov summasi" }).fill('51000')
      await amount(page, 'Izoh').fill('Mart uchun')
    },
    save: async (page) => {
      await sign(page)
      await press(page, "To'lovni tasdiqlash")
    },
    stored: ({ branches: [, branch_id] }) => ({
      supplier_transactions: { branch_id, miqdor: 51_000, payment_source: 'click', sana: dayAfter(-1), sabab: 'Mart uchun' },
    }),
  },
  'a new distributor': {
    person: ({ director }) => director,
    path: () => '/suppliers?variant=type2',
    open: async (page) => {
      const variant = page.getByRole('button', { name: '2-Variant Distribyutor' })
      const add = page.getByRole('button', { name: 'Distribyutor', exact: true })
      await expect(variant.or(add).first()).toBeVisible()
      if (await variant.isVisible()) await variant.click()
      await add.click()
    },
    fill: async (page) => {
      await page.getByLabel('Nomi').fill('Buloq')
      await page.getByRole('textbox', { name: 'Telefon', exact: true }).fill('+998 90 123 45 67')
      await choose(page, 'Filial', 'Yunusobod')
      await page.getByRole('textbox', { name: "Boshlang'ich qarz" }).fill('51000')
      await amount(page, 'Izoh').fill('Juma kuni keladi')
    },
    save: (page) => press(page, "Qo'shish"),
    stored: ({ branches: [, branch_id] }) => ({
      suppliers: { nom: 'Buloq', telefon: '+998 90 123 45 67', branch_id, initial_debt: 51_000, izoh: 'Juma kuni keladi' },
    }),
  },
}

for (const [name, form] of Object.entries(FORMS)) {
  test(`${name} is taken up as it was typed before midnight`, async ({ page, pharmacy, signIn }) => {
    const { client, id: user_id } = pharmacy.director
    await client.from('suppliers').insert(supplierOf(pharmacy)).throwOnError()
    const earlier = { user_id, branch_id: pharmacy.branches[1], sana: '2026-01-01', click: 1_000_000 }
    if (name.endsWith('Click')) await client.from('sales').insert(earlier).throwOnError()
    await page.clock.install({ time: `${dayAfter(-1)}T23:50:00+05:00` })
    await page.context().addInitScript(() => (window.print = () => {}))

    const path = form.path(pharmacy)
    await signIn(page, form.person(pharmacy), path)
    await form.open?.(page)
    await form.fill(page)
    await follow(page, '/')
    await page.clock.fastForward('20:00')
    await follow(page, path)
    await form.open?.(page)
    await press(page, 'Davom ettirish')
    await form.save(page)

    for (const [table, row] of Object.entries(form.stored(pharmacy))) {
      const columns = Object.keys(row).join()
      await expect.poll(async () => (await client.from(table).select(columns).neq('id', pharmacy.id)).data).toEqual([row])
    }
  })
}

test('whoever was moved to another branch is told that his draft was of the old one', async ({ page, pharmacy, backend, signIn }) => {
  const { manager, branches } = pharmacy
  await signIn(page, manager, '/sales')
  await amount(page, 'Ikkinchi kassa').fill('300000')
  await follow(page, '/expenses')
  await amount(page, "Miqdor (so'm) *").fill('51000')
  await follow(page, '/')
  await backend.database.owner.query('update profiles set branch_id = $1 where user_id = $2', [branches[1], manager.id])
  for (const [path, lost] of [
    ['/sales', 'Filial'],
    ['/expenses', 'Filial / manba'],
  ] as const) {
    await page.goto(path)
    await press(page, 'Davom ettirish')
    await expect(page.getByText(`Tiklanmadi: ${lost}`, { exact: true })).toBeVisible()
    await expect(page.getByText('Endi «Yunusobod» kassasiga yoziladi.')).toBeVisible()
  }
})
