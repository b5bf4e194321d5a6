import type { Page } from '@playwright/test'
import { androidShell } from '../phone/androidShell.ts'
import { expect, test } from './fixtures.ts'

const svg = '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>'
const actions = (page: Page) => page.getByRole('button', { name: 'Amallar menyusi' })

test("the phone's back button closes what lies on top, goes back, and leaves only when pressed twice", async ({
  page,
  signIn,
  pharmacy,
}) => {
  const phone = await androidShell(page)
  await signIn(page, pharmacy.manager)
  await expect(page).toHaveURL('/manager')
  const pressBack = (canGoBack = false) => phone.emit('App', 'backButton', { canGoBack })

  await page.getByRole('button', { name: 'Menyuni ochish' }).tap()
  const drawer = page.getByRole('dialog', { name: 'Menyu' })
  await expect(drawer).toBeVisible()
  await pressBack()
  await expect(drawer).toBeHidden()

  await actions(page).tap()
  await page.getByRole('menuitem', { name: 'Login va parol' }).tap()
  const account = page.getByRole('dialog', { name: 'Hisob sozlamalari' })
  await expect(account).toBeVisible()
  await pressBack()
  await expect(account).toBeHidden()
  await actions(page).tap()
  await pressBack()
  await expect(page.getByRole('menu')).toBeHidden()
  expect(phone.callsOf('App.exitApp')).toEqual([])

  await page.getByRole('link', { name: 'Savdo', exact: true }).tap()
  await expect(page).toHaveURL('/sales')
  await pressBack(true)
  // The page that he came back from does not count: from his home he must get out.
  await expect(page).toHaveURL('/manager')
  await pressBack()
  await expect(page.getByText('Chiqish uchun yana bir marta bosing')).toBeVisible()
  await pressBack()
  await expect.poll(() => phone.callsOf('App.exitApp')).toHaveLength(1)
})

test("a browser's back button closes what lies on top, and the place stays", async ({ page, signIn, pharmacy }) => {
  await signIn(page, pharmacy.employee)
  await page.getByRole('link', { name: 'Xarajatlar', exact: true }).tap()
  await expect(page.getByRole('heading', { name: 'Yangi xarajat' })).toBeVisible()
  await page.getByRole('link', { name: 'Savdo', exact: true }).tap()
  await expect(page.getByRole('heading', { name: 'Yangi savdo' })).toBeVisible()
  await page.goBack()
  await page.getByRole('button', { name: 'Qaytarib olingan tovar' }).tap()
  const dialog = page.getByRole('dialog', { name: 'Qaytarib olingan tovar' })
  await dialog.getByLabel('Qaytarilgan summa').fill('60000')
  await page.goBack()
  await expect(dialog).toBeHidden()
  await expect(page).toHaveURL('/expenses')
  await page.getByRole('button', { name: 'Qaytarib olingan tovar' }).tap()
  await expect(dialog.getByLabel('Qaytarilgan summa')).toHaveValue('60,000')
  await page.goBack()
  await expect(dialog).toBeHidden()

  await page.goForward()
  await expect(page.getByRole('heading', { name: 'Yangi savdo' })).toBeVisible()
  await page.goBack()
  await page.reload()
  await page.goBack()
  await expect(page).toHaveURL('/dashboard')
  await expect(page.getByRole('link', { name: 'Bosh sahifa' })).toHaveAttribute('aria-current', 'page')
})

test("on the first page of a tab the browser's back button closes what lies on top", async ({ page, signIn, pharmacy }) => {
  await page.goto('/login')
  await page.getByRole('button', { name: 'Parolni unutdingizmi?' }).tap()
  const help = page.getByRole('dialog', { name: 'Parolni unutdingizmi?' })
  await expect(help).toBeVisible()
  await page.goBack()
  await expect(help).toBeHidden()
  await expect(page).toHaveURL('/login')

  await signIn(page, pharmacy.employee, '/client-debts')
  await page.getByRole('button', { name: 'Yangi qarz yozish' }).tap()
  const debt = page.getByRole('dialog', { name: 'Chiqim — qarz yozish' })
  await debt.getByLabel("Summa (so'm)").fill('70000')
  await debt.getByLabel('Galereya').setInputFiles({ name: 'chek.svg', mimeType: 'image/svg+xml', buffer: Buffer.from(svg) })
  await debt.getByRole('button', { name: 'Qarz uchun ilova rasmi: ochish' }).tap()
  const picture = page.getByRole('dialog', { name: 'Qarz uchun ilova rasmi' })
  await expect(picture).toBeVisible()
  await page.goBack()
  await expect(picture).toBeHidden()
  await expect(debt.getByLabel("Summa (so'm)")).toHaveValue('70,000')
  await page.goBack()
  await expect(debt).toBeHidden()

  await actions(page).tap()
  await page.goBack()
  await expect(page.getByRole('menu')).toBeHidden()
  await actions(page).tap()
  await page.keyboard.press('Escape')
  await expect(page.getByRole('menu')).toBeHidden()
  await page.getByRole('link', { name: 'Savdo', exact: true }).tap()
  await expect(page).toHaveURL('/sales')
  await page.goBack()
  await expect(page).toHaveURL('/client-debts')
  await page.goForward()
  await expect(page).toHaveURL('/sales')
})

test('the menu drawer holds the focus and leaves the page behind it still; wide screens show the menu beside the page', async ({
  page,
  signIn,
  pharmacy,
}) => {
  await signIn(page, pharmacy.director)
  const toggle = page.getByRole('button', { name: 'Menyuni ochish' })
  await toggle.tap()
  const drawer = page.getByRole('dialog', { name: 'Menyu' })
  await expect(drawer.getByText('Shifo')).toBeVisible()
  await expect(drawer.locator(':focus')).toHaveCount(1)
  await expect(page.locator('body')).toHaveCSS('overflow', 'hidden')
  await page.keyboard.press('Escape')
  await expect(drawer).toBeHidden()
  await expect(toggle).toBeFocused()

  await toggle.tap()
  await drawer.getByRole('button', { name: 'Moliyaviy' }).tap()
  await drawer.getByRole('link', { name: 'Kunlik savdo' }).tap()
  await expect(page).toHaveTitle('Kunlik savdo — Volmira')
  await expect(drawer).toBeHidden()
  await expect(page.getByRole('heading', { name: 'Kunlik savdo', exact: true })).toBeFocused()
  await page.goBack()
  await expect(page).toHaveURL('/admin')
  await expect(drawer).toBeHidden()

  await page.setViewportSize({ width: 1280, height: 800 })
  await expect(page.getByRole('navigation', { name: 'Asosiy menyu' })).toBeVisible()
  await expect(toggle).toBeHidden()
  await page.getByRole('button', { name: "Sahifaga o'tish" }).press('Enter')
  await expect(page.getByRole('heading', { level: 1 })).toBeFocused()
})

test('the second of two quick taps on a cross reaches nothing that lies below it', async ({ page, signIn, pharmacy }) => {
  const { client, id: employee_id } = pharmacy.employee
  const sum = { amount: 10_000, remaining_amount: 10_000 }
  const debt = { client_name: 'Vali', branch_id: pharmacy.branches[0], employee_id, created_by_employee_id: employee_id, ...sum }
  await client.from('client_debts').insert(debt).throwOnError()
  await signIn(page, pharmacy.director, '/client-debts')
  async function tapCrossTwice(name: string) {
    const dialog = page.getByRole('dialog', { name })
    await expect(page.locator('.finger-cover')).toHaveCount(0) // of the tap before
    const { x = 0, y = 0 } = (await dialog.getByRole('button', { name: 'Yopish' }).boundingBox()) ?? {}
    await page.touchscreen.tap(x + 20, y + 20)
    await dialog.waitFor({ state: 'hidden' })
    await page.touchscreen.tap(x + 20, y + 20)
  }
  // What a tap had opened below would lie over the next button.
  await page.getByRole('button', { name: 'Menyuni ochish' }).tap()
  await tapCrossTwice('Menyu')
  await page.getByRole('button', { name: 'Yangi qarz yozish' }).tap()
  await page.getByLabel('Galereya').setInputFiles({ name: 'chek.svg', mimeType: 'image/svg+xml', buffer: Buffer.from(svg) })
  await page.getByRole('button', { name: 'Qarz uchun ilova rasmi: ochish' }).tap()
  await tapCrossTwice('Qarz uchun ilova rasmi')
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).tap()

  await page.setViewportSize({ width: 820, height: 1180 })
  await page.getByRole('button', { name: 'Vali', exact: true }).tap()
  await tapCrossTwice('Vali')
  await page.getByRole('button', { name: 'AI yordamchi' }).tap()
  await tapCrossTwice('Volmira AI')
  await expect(page.getByRole('menu')).toBeHidden()
})

test('a list of many columns is whole on a tablet, a laptop and a monitor', async ({ page, signIn, backend, pharmacy }) => {
  await backend.database.owner.query(
    `update profiles set ism = 'Muhammadyusuf Abdurahmonovich Toshpo‘latov Ergashev', baza_maosh = 14500000, telefon = '+998901234567' where user_id = $1`,
    [pharmacy.employee.id],
  )
  await backend.database.owner.query(`update branches set nom = 'Mirzo Ulug‘bek tumani, Yangihayot, 3-filial dorixona' where id = $1`, [
    pharmacy.branches[0],
  ])
  await signIn(page, pharmacy.director, '/users')
  for (const width of [820, 1024]) {
    await page.setViewportSize({ width, height: 1080 })
    await expect(page.locator('main a[href^="tel:"]')).toBeInViewport({ ratio: 1 })
  }
  for (const width of [1366, 1920]) {
    await page.setViewportSize({ width, height: 1080 })
    await expect(page.locator('.record-table')).toHaveAttribute('data-cut', 'none')
  }
})

test('a link to a row shows the row, cleans the address and offers the way back', async ({ page, signIn, pharmacy }) => {
  await signIn(page, pharmacy.director)
  await expect(actions(page)).toBeVisible()
  await page.goto('/admin?highlight=a"1&tab=x')
  await expect(actions(page)).toBeVisible()
  await page.evaluate(() => {
    const row = Object.assign(document.createElement('p'), { id: 'row', textContent: 'Qator' })
    row.dataset.highlightId = 'a"1'
    row.style.marginTop = '200vh'
    document.querySelector('main')?.append(row)
  })
  const row = page.locator('#row')
  await expect(row).toHaveClass('highlight-pulse')
  await expect(row).toBeInViewport()
  await expect(page).toHaveURL('/admin?tab=x')
  await expect(row).not.toHaveClass('highlight-pulse')

  const back = page.getByRole('button', { name: 'Qidiruvga qaytish' })
  await back.tap()
  await expect(back).toBeHidden()
})

test('the search finds a supplier from the keyboard and leads to its row', async ({ page, signIn, pharmacy, backend }) => {
  const add = `insert into suppliers (pharmacy_id, nom, supplier_type) values
    ($1, 'Grand Pharm', 'expense_based'), ($1, 'Megapharm', 'expense_based')`
  await backend.database.owner.query(add, [pharmacy.id])
  await signIn(page, pharmacy.director)
  await expect(actions(page)).toBeVisible()

  await page.keyboard.press('/')
  const field = page.getByRole('textbox', { name: 'Qidirish' })
  await expect(field).toBeFocused()
  await field.fill('pharm')
  await expect(page.getByRole('button', { name: 'Grand Pharm' })).toHaveAttribute('aria-current', 'true')
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('Enter')
  await expect(page).toHaveURL(/^[^?]*\/suppliers/)
  await expect(page.getByRole('button', { name: 'Qidiruvga qaytish' })).toBeVisible()
  await expect(field).toBeHidden()
  await page
    .getByRole('listitem')
    .getByRole('button', { name: /^Megapharm/ })
    .click()
  await expect(page.getByRole('heading', { level: 1 })).toContainText('Megapharm')

  await page.keyboard.press('Control+k')
  await expect(page.getByRole('button', { name: 'pharm', exact: true })).toBeVisible()
  await page.keyboard.press('Control+k')
  await expect(field).toBeHidden()
  await page.getByRole('button', { name: 'Qidiruvga qaytish' }).tap()
  await expect(page).toHaveURL('/admin')
})

test('every role stays in its own part, and a frozen employee sees why he is stopped', async ({ page, signIn, pharmacy, backend }) => {
  await signIn(page, pharmacy.employee)
  await expect(page).toHaveURL('/dashboard')
  await page.goto('/admin')
  await expect(page).toHaveURL('/dashboard')

  const freeze = `update profiles set employee_status = 'frozen', status_reason = 'Kassa tekshiruvi' where user_id = $1`
  await backend.database.owner.query(freeze, [pharmacy.employee.id])
  for (const address of ['/', '/admin', '/dashboard']) {
    await page.goto(address)
    await expect(page.getByRole('heading', { name: 'Profil muzlatilgan' })).toBeVisible()
    await expect(page.getByText('Sabab: Kassa tekshiruvi')).toBeVisible()
  }
  await page.getByRole('button', { name: 'Chiqish' }).tap()
  await expect(page).toHaveURL('/login')
})

test('a page whose code is gone reloads the application once, and then says so', async ({ page, signIn, pharmacy }) => {
  await page.route('**/assets/AppLayout-*.js', (route) => route.abort())
  let starts = 0
  page.on('request', (request) => {
    if (request.isNavigationRequest() && !request.url().includes('/auth/')) starts += 1
  })
  await signIn(page, pharmacy.director)
  await expect.poll(() => starts).toBe(2)
  await expect(page.getByRole('button', { name: 'Qayta urinish' })).toBeVisible()
  await page.waitForTimeout(500)
  expect(starts).toBe(2)
})

test('the start on a phone deletes what was shared more than a day ago', async ({ page }) => {
  const hoursAgo = (hours: number) => Date.now() - hours * 3600_000
  const phone = await androidShell(page, {
    'Filesystem.readdir': {
      files: [
        { name: 'eski.png', mtime: hoursAgo(25) },
        { name: 'yangi.png', mtime: hoursAgo(23) },
      ],
    },
    'Filesystem.deleteFile': undefined,
  })
  await page.goto('/login')
  await expect.poll(() => phone.callsOf('Filesystem.deleteFile')).toEqual([{ path: 'volmira-share/eski.png', directory: 'CACHE' }])
})

test('an open keyboard is no reason to turn the phone, and leaves the form the room of the bottom bar', async ({
  page,
  signIn,
  pharmacy,
}) => {
  await signIn(page, pharmacy.employee)
  const bottomBar = page.getByRole('navigation', { name: 'Pastki menyu' })
  await expect(bottomBar).toBeVisible()
  const devTools = await page.context().newCDPSession(page)
  const resize = (type: 'portraitPrimary' | 'landscapePrimary') => {
    const screen = { screenWidth: 360, screenHeight: 640, screenOrientation: { type, angle: 0 } }
    return devTools.send('Emulation.setDeviceMetricsOverride', { width: 360, height: 330, deviceScaleFactor: 1, mobile: true, ...screen })
  }
  const request = page.getByRole('alertdialog', { name: 'Iltimos, telefonni tik holatga aylantiring' })
  await resize('portraitPrimary')
  await expect(bottomBar).toBeHidden()
  await expect(request).toBeHidden()
  await resize('landscapePrimary')
  await expect(request).toBeVisible()
})

test('the bottom menu makes room for the keyboard until it closes, and a tap on a button does not bring it back', async ({
  page,
  signIn,
  pharmacy,
}) => {
  await signIn(page, pharmacy.employee)
  const bottomBar = page.getByRole('navigation', { name: 'Pastki menyu' })
  await bottomBar.getByRole('link', { name: 'Savdo' }).tap()
  const { width, height } = page.viewportSize() ?? { width: 0, height: 0 }
  const keyboard = 300
  await page.setViewportSize({ width, height: height - keyboard })
  await expect(bottomBar).toBeVisible() // a window in two halves has no keyboard
  await page.getByLabel('Humo').focus()
  await expect(bottomBar).toBeHidden()
  await page.getByRole('button', { name: 'Saqlash' }).focus()
  await expect(bottomBar).toBeHidden()
  await page.setViewportSize({ width, height })
  await expect(bottomBar).toBeVisible()
})
