import type { Page } from '@playwright/test'
import { cutNetwork, turnAway } from './device.ts'
import { expect, test } from './fixtures.ts'

const tile = (page: Page, name: string) => page.locator('.card').filter({ has: page.getByText(name, { exact: true }) })
const modules = (page: Page) => page.getByRole('region', { name: 'Tezkor modullar paneli' })
const tiles = (page: Page) => modules(page).getByRole('button', { name: /^(?!Tezkor|Sevimli)/ })
const bar = (page: Page) => modules(page).getByRole('button', { name: /^Tezkor modullar — / })

/** With a finger, on the bar of the quick modules. */
async function dragUp(page: Page, distance: number) {
  const { x, y } = (await bar(page).boundingBox()) ?? { x: 0, y: 0 }
  const finger = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove', moved: number) =>
    finger.send('Input.dispatchTouchEvent', { type, touchPoints: [{ x: x + 60, y: y + 50 - moved }] })
  await touch('touchStart', 0)
  for (const part of [0.4, 0.7, 1]) await touch('touchMove', part * distance)
  await page.waitForTimeout(100) // a finger that lifts while it moves throws the page, and the next tap only stops it
  await finger.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
}

test('an employee sees what he earns and owes, hides it, and a failed read is no debt of nothing', async ({
  page,
  pharmacy,
  backend,
  signIn,
}) => {
  const { employee, manager, director, branches } = pharmacy
  await backend.database.owner.query('update profiles set baza_maosh = 3000000 where user_id = $1', [employee.id])
  await page.route('**/rest/v1/employee_loans*', (route) => route.abort())
  await signIn(page, employee)
  await expect(tile(page, 'Mening oyligim')).toContainText(/3\s000\s000/)
  await expect(tile(page, 'Mening qarzim')).toContainText('—')
  await expect(page.getByText("Qarz yo'q")).toBeHidden()
  await page.unrouteAll()

  const loan = { user_id: employee.id, branch_id: branches[0], miqdor: 500_000, sabab: 'Uy' }
  expect((await manager.client.from('employee_loans').insert(loan)).error).toBeNull()
  const notice = { user_id: employee.id, title: 'Oylik tushdi', message: "1-davr uchun 2 300 000 so'm to'landi.", type: 'salary' }
  expect((await director.client.from('notifications').insert(notice)).error).toBeNull()
  await tile(page, 'Mening qarzim').getByRole('button', { name: 'Qayta urinish' }).tap()
  await expect(tile(page, 'Mening qarzim')).toContainText(/500\s000.*0% to'langan/)
  await expect(tile(page, "Qo'lga olaman")).toContainText(/2\s500\s000/)

  await page.getByRole('button', { name: 'Summalarni yashirish' }).tap()
  await page.reload()
  await expect(tile(page, 'Mening qarzim')).toContainText('••• •••')
  await expect(page.getByText(/1-davr uchun •••••\sso'm to'landi/)).toBeVisible()
  await expect(page.getByText(/· Yubordi: \S/)).toBeVisible()
  expect(await page.locator('main').innerText()).not.toMatch(/\d{3}\s*so'm/)
  await page.getByRole('button', { name: "Summalarni ko'rsatish" }).tap()
  await expect(tile(page, 'Mening oyligim')).toContainText(/3\s000\s000/)
})

test('the header tells the day at work, and what was read stands there after a start without a network', async ({
  page,
  pharmacy,
  backend,
  signIn,
}) => {
  const { id, employee, branches } = pharmacy
  await backend.database.owner.query('update profiles set baza_maosh = 3000000 where user_id = $1', [employee.id])
  await backend.database.owner.query('insert into attendance (pharmacy_id, user_id, branch_id, keldim_vaqt) values ($1, $2, $3, now())', [
    id,
    employee.id,
    branches[0],
  ])
  await signIn(page, employee)
  const header = page.getByRole('region', { name: 'Xodim paneli sarlavhasi' })
  await expect(header).toContainText(/Ishdasiz · \d\d:\d\d dan\s*Bugun: 0 daq/)

  await backend.database.owner.query('update attendance set ketdim_vaqt = keldim_vaqt where user_id = $1', [employee.id])
  await page.reload()
  await expect(header).toContainText('Bugungi smena yakunlandi')
  await expect(tile(page, 'Mening oyligim')).toContainText(/3\s000\s000/)
  await turnAway(page)
  await cutNetwork(page)
  await page.reload()
  await expect(tile(page, 'Mening oyligim')).toContainText(/3\s000\s000/)
  await expect(tile(page, 'Mening qarzim')).toContainText("Qarz yo'q")
  await expect(header).toContainText('Bugungi smena yakunlandi')

  await page.emulateMedia({ reducedMotion: 'no-preference' })
  const motion = () =>
    page.locator('.qx-season').evaluate((layer) => [...new Set(layer.getAnimations({ subtree: true }).map((one) => one.playState))])
  expect(await motion()).toEqual(['running'])
  await page.getByText('Kunlik savdo kiriting').scrollIntoViewIfNeeded()
  await expect.poll(motion).toEqual(['paused'])
  await header.getByRole('button', { name: /smena/ }).tap()
  await expect(page).toHaveURL(/\/attendance$/)
})

test('a new profile picture takes its time to be read, and the one chosen before it is not saved meanwhile', async ({
  page,
  pharmacy,
  signIn,
}) => {
  await signIn(page, pharmacy.employee)
  await page.getByRole('button', { name: 'Rasm yoki avatar yuklash' }).tap()
  const dialog = page.getByRole('dialog', { name: 'Profil rasmi' })
  const save = dialog.getByRole('button', { name: 'Saqlash' })
  await dialog.locator('input[type=file]').setInputFiles('public/logo.png')
  await expect(save).toBeEnabled()
  await page.evaluate(() => {
    const read = Blob.prototype.arrayBuffer
    Blob.prototype.arrayBuffer = async function () {
      await new Promise((done) => addEventListener('read', done, { once: true }))
      return read.call(this)
    }
  })
  await dialog.locator('input[type=file]').setInputFiles('public/stamp.png')
  await expect(dialog.locator('img')).toHaveCount(0)
  await expect(save).toBeDisabled()
  await page.evaluate(() => dispatchEvent(new Event('read')))
  await expect(save).toBeEnabled()
})

test('what is used most leads the quick modules, and a switched-off one is gone', async ({ page, pharmacy, signIn }) => {
  await signIn(page, pharmacy.employee)
  await expect(tiles(page)).toHaveText(['Bosh sahifa', 'Savdo', 'Xarajatlar', 'Motiv sotish', 'Davomat', 'Qarz Daftari'])
  for (const name of ['Savdo', 'Savdo', 'Chat']) {
    await expect(bar(page)).toBeVisible()
    if (name === 'Chat') await bar(page).tap()
    await tiles(page).getByText(name, { exact: true }).tap()
    await expect(page).not.toHaveURL(/dashboard/)
    await page.goto('/dashboard')
  }
  await expect(bar(page)).toHaveAccessibleName("Tezkor modullar — to'liq ochiq.")
  await bar(page).tap()
  await expect(tiles(page)).toHaveCount(0)
  await dragUp(page, 45)
  expect(await page.evaluate(() => scrollY)).toBe(0)
  await expect(tiles(page).first()).toHaveText('Savdo')
  await expect(tiles(page).nth(1)).toHaveText('Chat')

  await modules(page).getByRole('button', { name: "Sevimliga qo'shish" }).last().tap()
  await expect(tiles(page)).toHaveText(['Davomat', 'Savdo', 'Chat', 'Bosh sahifa', 'Xarajatlar', 'Motiv sotish'])
  const switches = { key: 'modules', value: { motivation: false } }
  expect((await pharmacy.director.client.from('app_settings').insert(switches)).error).toBeNull()
  await page.reload()
  await expect(tiles(page)).toHaveText(['Davomat', 'Savdo', 'Chat', 'Bosh sahifa', 'Xarajatlar', 'Qarz Daftari'])
})

test.describe('with a mouse', () => {
  test.use({ hasTouch: false, isMobile: false })

  test('a drag of the bar opens the modules once, and a search finds them', async ({ page, pharmacy, signIn }) => {
    await signIn(page, pharmacy.employee)
    const { x, y } = (await bar(page).boundingBox()) ?? { x: 0, y: 0 }
    await page.mouse.move(x + 50, y + 50)
    await page.mouse.down()
    await page.mouse.move(x + 50, y + 5, { steps: 5 })
    await page.mouse.up()
    await expect(bar(page)).toHaveAccessibleName("Tezkor modullar — to'liq ochiq.")
    await page.getByRole('textbox', { name: 'Modul qidirish' }).fill(' MOLIYA ')
    await expect(tiles(page).filter({ hasText: /./ })).toHaveText(['Qarz Daftari', 'Inkassatsiya', 'Chat'])
    await page.getByRole('textbox', { name: 'Modul qidirish' }).fill('xyz')
    await expect(page.getByText('Hech narsa topilmadi')).toBeVisible()
  })
})
