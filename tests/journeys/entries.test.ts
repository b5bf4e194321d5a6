import type { Locator, Page, Request } from '@playwright/test'
import { seededRandom } from '../../local-backend/demo/random.ts'
import type { Pharmacy, SignedIn } from '../../local-backend/testPeople.ts'
import { cutNetwork, loseAnswer, restoreNetwork } from './device.ts'
import { expect, test } from './fixtures.ts'
import { amount, choose, follow, saveSale, sign } from './steps.ts'

// Somebody enters money on a bad network and does whatever comes to his mind until he reads that it is saved: SEED=… plays the same
// again, ENTRIES=… plays more than six of them.

const seed = process.env.SEED ?? String(Math.floor(Math.random() * 1e9))
const entries = Number(process.env.ENTRIES ?? 6)

type Form = {
  person: (pharmacy: Pharmacy) => SignedIn
  path: (prepared: Prepared, pharmacy: Pharmacy) => string
  open: (page: Page) => Promise<unknown>
  amount: string
  save: string
  /** The last part of the address to which it is sent. */
  sendsTo: string
  remark: string
  /** What is typed and chosen apart from amount and remark. A draft brings all of it back. */
  complete?: (page: Page) => Promise<unknown>
  isSigned?: boolean
  /** The backend knows no second one: nothing that is sent late can be told from another record. */
  lacksId?: boolean
  /** Whose money it has to be in the end, where the form lets somebody choose. */
  source?: string
  /** Corrects who was chosen by mistake. The message names the one who was stored. */
  correct?: (page: Page) => Promise<unknown>
  named?: string
  /** What the backend holds of it. */
  rows: (pharmacy: Pharmacy) => PromiseLike<{ data: { sum: number; source?: string }[] | null }>
}
type Prepared = { supplier: string }

const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true }).first().click()
const chooseBranch = (page: Page) => choose(page, 'Filial', 'Chilonzor')
const chooseOtherSupplier = (page: Page) => choose(page, 'Distribyutor', 'Samarqand Farm')
const dialogOf = (page: Page) => page.getByRole('dialog')

const FORMS: Record<string, Form> = {
  'a loan': {
    person: ({ director }) => director,
    path: () => '/employee-debts',
    open: (page) => page.getByRole('group').getByRole('button', { name: 'Qarz berish' }).click(),
    amount: 'Miqdor',
    remark: 'Sabab',
    save: 'Qarz berish',
    sendsTo: 'employee_loans',
    complete: async (page) => {
      await choose(page, 'Xodim *', 'xodim')
      await choose(page, 'Filial / manba *', 'Direktordan')
    },
    source: 'director',
    correct: (page) => choose(page, 'Xodim *', 'menejer'),
    named: 'xodim',
    rows: ({ director }) => director.client.from('employee_loans').select('sum:miqdor, source').eq('created_by', director.id),
  },
  'a payment to a distributor': {
    person: ({ director }) => director,
    path: ({ supplier }) => `/suppliers?supplier=${supplier}`,
    open: (page) => press(page, "To'lov"),
    amount: "To'lov summasi",
    remark: 'Izoh',
    save: "To'lovni tasdiqlash",
    sendsTo: 'supplier_transactions',
    complete: async (page) => {
      await press(page, /Click/)
      await chooseBranch(page)
    },
    isSigned: true,
    source: 'click',
    correct: chooseOtherSupplier,
    named: 'Toshkent Farm',
    rows: ({ director }) => director.client.from('supplier_transactions').select('sum:miqdor, source:payment_source').eq('tur', 'tolov'),
  },
  'goods of a distributor': {
    person: ({ director }) => director,
    path: ({ supplier }) => `/suppliers?supplier=${supplier}`,
    open: (page) => press(page, 'Tovar kelishi'),
    amount: 'Summa',
    remark: 'Izoh',
    save: 'Saqlash',
    sendsTo: 'supplier_transactions',
    complete: chooseBranch,
    correct: chooseOtherSupplier,
    named: 'Toshkent Farm',
    rows: ({ director }) => director.client.from('supplier_transactions').select('sum:miqdor').eq('tur', 'qarz'),
  },
  'a return of a customer': {
    person: ({ manager }) => manager,
    path: () => '/expenses',
    open: (page) => press(page, 'Qaytarib olingan tovar'),
    amount: 'Qaytarilgan summa',
    remark: 'Izoh',
    save: 'Saqlash',
    sendsTo: 'customer_returns',
    rows: ({ director }) => director.client.from('customer_returns').select('sum:summa'),
  },
  'a deposit to a reserve': {
    person: ({ manager }) => manager,
    path: () => '/branch-assets',
    open: (page) => press(page, "Qo'shish"),
    amount: 'Summa',
    remark: 'Izoh',
    save: 'Saqlash',
    sendsTo: 'asset_action',
    rows: ({ director }) => director.client.from('branch_asset_logs').select('sum:amount').eq('type', 'deposit'),
  },
  'a loan that somebody takes himself': {
    person: ({ employee }) => employee,
    path: () => '/my-debts',
    open: (page) => press(page, 'Qarz olish'),
    amount: 'Summa',
    remark: 'Izoh',
    save: 'Tasdiqlash',
    sendsTo: 'employee_loans',
    rows: ({ director, employee }) => director.client.from('employee_loans').select('sum:miqdor').eq('created_by', employee.id),
  },
  'what a client pays back': {
    person: ({ employee }) => employee,
    path: () => '/client-debts',
    open: async (page) => {
      await page.getByRole('button', { name: /Vali/ }).first().click()
      await press(page, 'Kirim')
    },
    amount: "To'lov summasi",
    remark: 'Izoh',
    save: 'Qabul qilish',
    sendsTo: 'apply_client_payment',
    rows: ({ director }) => director.client.from('client_debt_payments').select('sum:amount'),
  },
  'what an employee pays back': {
    person: ({ manager }) => manager,
    path: () => '/employee-debts',
    open: (page) => press(page, "To'lov kiritish"),
    amount: "To'lov summasi",
    remark: 'Izoh',
    save: 'Tasdiqlash',
    sendsTo: 'employee_debt_payments',
    rows: ({ director }) => director.client.from('employee_debt_payments').select('sum:amount'),
  },
  'medicines on credit': {
    person: ({ employee }) => employee,
    path: () => '/client-debts',
    open: (page) => press(page, 'Yangi qarz yozish'),
    amount: "Summa (so'm)",
    remark: 'Nima uchun',
    save: 'Saqlash',
    sendsTo: 'client_debts',
    complete: async (page) => {
      // A phone that is known gives the client his name, and locks it.
      await page.getByRole('textbox', { name: 'Mijoz ismi' }).fill('Soliha')
      await page.getByRole('textbox', { name: 'Telefon' }).fill('901234567')
      await press(page, '1 hafta')
    },
    correct: (page) => page.getByRole('textbox', { name: 'Telefon' }).fill('901234568'),
    named: 'Soliha, +998 90 123 45 67',
    rows: ({ director }) => director.client.from('client_debts').select('sum:amount').eq('client_name', 'Soliha'),
  },
  'a return to a distributor': {
    person: ({ director }) => director,
    path: ({ supplier }) => `/suppliers?supplier=${supplier}`,
    open: (page) => press(page, 'Qaytarish'),
    amount: "Qaytarish summasi (so'm)",
    remark: 'Izoh',
    save: 'Tasdiqlash',
    sendsTo: 'supplier_transactions',
    complete: chooseBranch,
    rows: ({ director }) => director.client.from('supplier_transactions').select('sum:miqdor').eq('tur', 'qaytarish'),
  },
  'a transfer to another branch': {
    person: ({ manager }) => manager,
    path: () => '/transfers',
    open: (page) => press(page, 'Yangi transfer'),
    amount: "Summa (so'm)",
    remark: 'Izoh',
    save: 'Transfer qilish',
    sendsTo: 'transfer_branch_asset',
    complete: (page) => page.getByRole('group', { name: 'Qaysi filialga' }).getByRole('button', { name: 'Yunusobod' }).click(),
    rows: ({ director }) => director.client.from('branch_asset_logs').select('sum:amount').eq('type', 'transfer_out'),
  },
  'money that somebody asks for': {
    person: ({ employee }) => employee,
    path: () => '/requests',
    open: (page) => press(page, "Yangi so'rov"),
    amount: 'Miqdor',
    remark: 'Izoh',
    save: 'Yuborish',
    sendsTo: 'sorovlar',
    complete: async (page) => {
      await page.getByRole('textbox', { name: 'Sarlavha' }).fill('Avans')
      await page.getByText('Sanani tanlang', { exact: true }).click()
      await page.getByRole('button', { name: /^Bugun/ }).click()
      await page.keyboard.press('Escape')
    },
    rows: ({ director }) => director.client.from('requests').select('sum:amount'),
  },
  'a quick sale that begins': {
    person: ({ manager }) => manager,
    path: () => '/srog',
    open: (page) => press(page, 'Kampaniya yaratish'),
    amount: 'Umumiy summa',
    remark: 'Izoh',
    save: 'Yaratish',
    sendsTo: 'srog_campaigns',
    complete: (page) => page.getByRole('textbox', { name: 'Nom' }).fill('Yanvar aksiyasi'),
    rows: ({ director }) => director.client.from('srog_campaigns').select('sum:total_amount').neq('title', 'Yozgi aksiya'),
  },
  'what was sold of a quick sale': {
    person: ({ employee }) => employee,
    path: () => '/srog',
    open: (page) => page.locator('.card', { hasText: 'Yozgi aksiya' }).getByRole('button', { name: 'Sotish kiritish' }).click(),
    amount: 'Sotilgan summa',
    remark: 'Izoh',
    save: 'Sotish',
    sendsTo: 'record_srog_sale',
    lacksId: true,
    rows: ({ director }) => director.client.from('srog_sales').select('sum:amount'),
  },
  'a bonus': {
    person: ({ manager }) => manager,
    path: (_, { employee }) => `/salary?open=${employee.id}`,
    open: (page) => press(page, 'Bonus'),
    amount: 'Summa',
    remark: 'Izoh',
    save: 'Bonus berish',
    sendsTo: 'expenses',
    complete: (page) => choose(page, 'Filial / manba *', 'Direktordan'),
    source: 'director',
    rows: ({ director }) => director.client.from('expenses').select('sum:miqdor, source').eq('turi', 'Bonus'),
  },
}

async function prepare({ director, manager, employee, branches }: Pharmacy): Promise<Prepared> {
  const [branch_id] = branches
  const supplier = { id: crypto.randomUUID(), nom: 'Toshkent Farm', initial_debt: 500_000_000, supplier_type: 'expense_based' }
  await director.client.from('suppliers').insert(supplier).throwOnError()
  await director.client.from('suppliers').insert({ nom: 'Samarqand Farm', supplier_type: 'expense_based' }).throwOnError()
  const earlier = { user_id: director.id, branch_id, sana: '2026-01-01', click: 900_000_000 }
  await director.client.from('sales').insert(earlier).throwOnError()
  for (const _branch of branches)
    await director.client.rpc('asset_action', { _branch, _action: 'init', _amount: 10_000_000, _note: null }).throwOnError()
  const campaign = { title: 'Yozgi aksiya', branch_id, total_amount: 900_000_000, start_date: '2026-01-01', end_date: '2099-01-01' }
  await director.client
    .from('srog_campaigns')
    .insert({ ...campaign, bonus_pct: 10 })
    .throwOnError()
  await manager.client.from('employee_loans').insert({ user_id: employee.id, branch_id, miqdor: 9_000_000 }).throwOnError()
  const lender = { branch_id, employee_id: employee.id, created_by_employee_id: employee.id }
  const debt = { ...lender, client_name: 'Vali', amount: 4_000_000, remaining_amount: 4_000_000, due_date: '2030-01-01' }
  await employee.client.from('client_debts').insert(debt).throwOnError()
  return { supplier: supplier.id }
}

/** A record may lie in several rows: what an employee pays back at once goes to all of his loans. */
async function storedBy({ rows }: Form, pharmacy: Pharmacy) {
  const { data } = await rows(pharmacy)
  const total = data?.reduce((before, { sum }) => before + Number(sum), 0) ?? Number.NaN
  return { total, sources: new Set(data?.map(({ source }) => source)) }
}

type Fate = 'arrives' | 'is lost' | 'arrives without an answer' | 'arrives late'

test('whoever tries again what he entered has it once, and knows the sum', async ({ page, pharmacy, signIn }) => {
  test.setTimeout(90_000 + 30_000 * entries)
  console.log(`SEED=${seed}`)
  const { pick, whole, next } = seededRandom(`entries ${seed}`)
  const prepared = await prepare(pharmacy)
  await page.context().addInitScript(() => (window.print = () => {}))
  page.setDefaultTimeout(10_000)

  let fate: Fate = 'arrives'
  let late: Request[] = []
  let sendsTo = ''
  await page.route('**/rest/v1/**', async (route) => {
    const request = route.request()
    if (request.method() !== 'POST' || fate === 'arrives' || !new URL(request.url()).pathname.endsWith(`/${sendsTo}`))
      return route.fallback()
    if (fate === 'arrives late') late.push(request)
    if (fate === 'arrives without an answer') await route.fetch()
    await route.abort()
  })

  const names = Object.keys(FORMS)
  const order = names.map((name) => ({ name, place: next() })).sort((a, b) => a.place - b.place)
  for (let entry = 0; entry < entries; entry++) {
    const name = order[entry % names.length]?.name ?? ''
    const form = FORMS[name] as Form
    const told: string[] = [name]
    sendsTo = form.sendsTo
    const before = await storedBy(form, pharmacy)
    const dialog = dialogOf(page)
    const amount: Locator = dialog.getByRole('textbox', { name: form.amount })
    let sum = 1000 * whole(10, 99)

    /** Opens the form, and takes up what it offers or types it again. Answers whether a changed sum still belongs to the same entry. */
    async function open(): Promise<boolean> {
      await form.open(page)
      await expect(amount).toBeVisible()
      const draft = dialog.getByRole('button', { name: 'Davom ettirish' })
      const isTakenUp = await draft.isVisible()
      if (isTakenUp) {
        await draft.click()
        await expect(amount).toHaveValue(sum.toLocaleString('en-US'))
      } else {
        await form.complete?.(page)
      }
      return isTakenUp
    }

    /** Answers whether the user reads that it is saved. */
    async function save(next: Fate): Promise<boolean> {
      if (form.isSigned) await sign(page)
      await amount.fill(String(sum))
      await dialog.getByRole('textbox', { name: form.remark }).fill(pick(['', 'shoshilinch', 'Vali aka aytgan']))
      fate = next
      told.push(`${sum} ${next}`)
      // The message of the attempt before may still stand there.
      await failed.evaluateAll((messages) => {
        for (const message of messages) message.setAttribute('data-old', '')
      })
      await dialog.getByRole('button', { name: form.save }).click()
      await expect.poll(async () => (await page.locator('[aria-busy=true]').count()) === 0 && (await hasEnded())).toBe(true)
      fate = 'arrives'
      return !(await isOpen())
    }

    const isOpen = async () => (await page.locator('[role=dialog][data-state=open]').getByLabel(form.amount).count()) > 0
    /** What is saved closes the dialog, and a failure is told. */
    const failed = page.locator('[data-sonner-toast][data-type=error][data-removed=false]:not([data-old])')
    const hasEnded = async () => !(await isOpen()) || (await failed.count()) > 0

    const path = form.path(prepared, pharmacy)
    await signIn(page, form.person(pharmacy), path)
    await open()
    const failures: Fate[] = ['is lost', 'arrives without an answer', ...(form.lacksId ? [] : (['arrives late'] as const))]
    let isSaved = await save(pick(failures))
    while (!isSaved) {
      const step = pick(['again', 'corrected', 'another page', 'another start'] as const)
      let isSame = true
      if (step === 'another page') {
        await follow(page, '/')
        await expect(dialog).toHaveCount(0)
        await follow(page, path)
        isSame = await open()
      } else if (step === 'another start') {
        await page.goto(path)
        isSame = await open()
      }
      told.push(step)
      // What is refused for good would go on for ever.
      expect(told.length, `${told.join(', ')}: ${await page.locator('[data-sonner-toast]').allInnerTexts()}`).toBeLessThan(60)
      if (isSame && step !== 'again' && whole(0, 1) === 1) sum += 1000
      isSaved = await save(whole(0, 2) === 0 ? pick(failures) : 'arrives')
    }

    await expect(page.getByRole('region', { name: 'Xabarlar' })).toBeAttached()
    await page.waitForTimeout(300) // a message comes just after its dialog has gone
    const earlier = page.getByText(/Avval yuborilgan yozuv saqlangan/)
    const notice = (await earlier.allInnerTexts()).join()
    if (notice) {
      await press(page, 'Tushunarli')
      await expect(earlier).toHaveCount(0)
    }
    await Promise.all(late.map((request) => page.request.fetch(request)))
    late = []
    const after = await storedBy(form, pharmacy)
    const toldSum = notice ? /(\d{1,3}([\s,]\d{3})*) so'm/.exec(notice)?.[1]?.replace(/\D/g, '') : sum
    expect.soft(after.total - before.total, `${told.join(', ')}: ${notice}`).toBe(Number(toldSum))
    expect.soft(after.sources, told.join(', ')).toEqual(new Set([form.source]))
  }
})

for (const [name, form] of Object.entries(FORMS).filter(([, { correct }]) => correct))
  test(`who corrects the person of ${name} after a lost answer has it once, and reads whose it is`, async ({ page, pharmacy, signIn }) => {
    const before = await storedBy(form, pharmacy)
    await page.context().addInitScript(() => (window.print = () => {}))
    await signIn(page, form.person(pharmacy), form.path(await prepare(pharmacy), pharmacy))
    await form.open(page)
    await form.complete?.(page)
    await dialogOf(page).getByRole('textbox', { name: form.amount }).fill('45000')
    if (form.isSigned) await sign(page)
    await loseAnswer(page, form.sendsTo)
    const save = dialogOf(page).getByRole('button', { name: form.save })
    await save.click()
    await expect(page.getByText('Server bilan aloqa yo‘q').first()).toBeVisible()
    await page.unrouteAll({ behavior: 'wait' })
    await form.correct?.(page)
    await save.click()
    await expect(page.getByText(/Avval yuborilgan yozuv saqlangan/)).toContainText(form.named ?? '')
    expect((await storedBy(form, pharmacy)).total - before.total).toBe(45_000)
  })

test('whoever enters a waiting sale anew has his last sum, and the return as he left it', async ({ page, pharmacy, signIn }) => {
  test.setTimeout(90_000 + 30_000 * entries)
  console.log(`SEED=${seed}`)
  const { chance, whole } = seededRandom(`waiting ${seed}`)
  const { client } = pharmacy.director
  const takings = amount(page, 'Ikkinchi kassa')
  const returned = amount(page, 'Qaytarilgan summa')
  page.setDefaultTimeout(10_000)
  await signIn(page, pharmacy.employee, '/sales')
  await expect(page.getByText("Sizda 0 so'm qoldi")).toBeVisible() // the phone knows its user by now

  for (let entry = 1; entry <= entries / 2; entry++) {
    const day = new Date(Date.now() - entry * 24 * 60 * 60_000).toISOString().slice(0, 10)
    const told: string[] = [day]
    let [sum, refund] = [1000 * whole(200, 900), 0]
    await cutNetwork(page)
    for (let attempt = whole(2, 4); attempt > 0; attempt--) {
      await page.goto(`/sales?date=${day}`)
      sum += 1000
      if (told.length > 1) await press(page, 'Tuzatish')
      await takings.fill(String(sum))
      if (refund > 0) await expect(returned, told.join()).toHaveValue(refund.toLocaleString('en-US'))
      if (chance(50)) {
        if (refund === 0) await press(page, /^Qaytarib olingan tovar/)
        refund = 1000 * whole(0, 3)
        await returned.fill(String(refund))
      }
      if (chance(50)) {
        told.push('another page')
        await follow(page, '/')
        await expect(takings).toHaveCount(0)
        await follow(page, `/sales?date=${day}`)
        await press(page, 'Davom ettirish')
      }
      told.push(`${sum} −${refund}`)
      await saveSale(page)
      await expect(takings).toHaveValue('')
    }
    await restoreNetwork(page)

    const storedOf = async (table: string, column: string) =>
      (await client.from(table).select(`sum:${column}`).eq('sana', day)).data?.map((row) => Number((row as unknown as { sum: number }).sum))
    await expect.poll(() => storedOf('sales', 'uyga_pul'), told.join()).toEqual([sum])
    await expect.poll(() => storedOf('customer_returns', 'summa'), told.join()).toEqual(refund > 0 ? [refund] : [])
  }
})
