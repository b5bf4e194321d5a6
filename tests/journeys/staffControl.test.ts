import type { Page } from '@playwright/test'
import { dayAfter } from './days.ts'
import { expect, test } from './fixtures.ts'
import { workOn } from './steps.ts'

const branch = { latitude: 41.3111, longitude: 69.2797 }
const yesterday = dayAfter(-1)

type Log = { created_at: string | Date; is_inside_radius?: boolean; latitude?: number }

test.beforeEach(async ({ backend, pharmacy, page }) => {
  const place = [branch.latitude, branch.longitude, '09:00', pharmacy.id]
  await backend.database.owner.query('update branches set lat = $1, lng = $2, work_start = $3 where pharmacy_id = $4', place)
  const tile = Buffer.from('<svg xmlns="http://www.w3.org/2000/svg"/>')
  await page.route('https://tile.openstreetmap.org/**', (route) => route.fulfill({ contentType: 'image/svg+xml', body: tile }))
})

const card = (page: Page, text: string) => page.locator('.record').filter({ hasText: text })
const figure = (page: Page, title: string, value: number) => page.getByRole('button', { name: `${title} ${value}`, exact: true })

test('the director sees who came late yesterday, and no figure while a part of it cannot be read', async ({
  page,
  signIn,
  pharmacy,
  backend,
}) => {
  const { owner } = backend.database
  const [names, sessions] = [
    'update profiles set ism = $1 where user_id = $2',
    'insert into attendance (pharmacy_id, user_id, branch_id, keldim_vaqt, ketdim_vaqt) values ($1, $2, $3, $4, $5)',
  ]
  for (const [name, { id }, came, left] of [
    ['Madina', pharmacy.employee, '09:15', '17:15'],
    ['Dilshod', pharmacy.manager, '09:16', '18:00'],
  ] as const) {
    await owner.query(names, [name, id])
    const times = [came, left].map((time) => `${yesterday}T${time}:00+05:00`)
    await owner.query(sessions, [pharmacy.id, id, pharmacy.branches[0], ...times])
  }

  await workOn(backend, [yesterday])
  await owner.query(
    `insert into leave_requests (pharmacy_id, user_id, boshlanish_sana, tugash_sana, status)
     values ($1, $2, $3::date + 1, $3::date + 1, 'tasdiqlangan')`,
    [pharmacy.id, pharmacy.employee.id, yesterday],
  )

  await signIn(page, pharmacy.director, '/staff-monitor')
  await expect(card(page, 'Madina')).toContainText("Ta'tilda")
  await page.getByRole('button', { name: 'Kecha' }).tap()
  await expect(card(page, 'Madina')).toContainText('✅ Kelgan')
  await expect(card(page, 'Madina')).toContainText('8s 0d')
  await expect(card(page, 'Dilshod')).toContainText('⚠️ 16 daq. kech')
  await expect(card(page, 'Dilshod')).toContainText('8s 44d')

  await page.getByRole('button', { name: 'Sana' }).tap()
  await page.getByRole('gridcell').filter({ hasText: /^15$/ }).getByRole('button').tap()
  await expect(page.getByRole('button', { name: /^15\.\d\d\.\d{4}$/ })).toBeInViewport({ ratio: 1 })

  const file = page.waitForEvent('download')
  await page.getByRole('button', { name: 'Excel' }).tap()
  expect((await file).suggestedFilename()).toContain('VOLMIRA_Nazorat_')
  await expect(page.getByText('Excel yuklandi ✅')).toBeVisible()
  await page.getByRole('button', { name: 'Tekshirish' }).tap()
  await expect(page.getByText('Tekshiruv yakunlandi')).toBeVisible()

  await page.goto('/attendance')
  await page.getByRole('button', { name: 'Kecha' }).tap()
  await expect(card(page, 'Madina').first()).toBeVisible()
  const workbook = page.waitForEvent('download')
  await page.getByRole('button', { name: 'Excel' }).tap()
  expect((await workbook).suggestedFilename()).toContain('VOLMIRA_Davomat_')

  await page.goto('/staff-monitor')
  await expect(card(page, 'Madina')).toBeVisible()
  const chosenBranch = page.getByRole('combobox', { name: 'Filial' })
  await chosenBranch.tap()
  await page.getByRole('option').nth(1).tap()
  const branchName = await chosenBranch.innerText()
  await page.route('**/rest/v1/attendance?*', (route) => route.fulfill({ status: 500, json: {} }))
  await page.getByRole('button', { name: 'Kecha' }).tap()
  await expect(page.getByRole('button', { name: 'Qayta urinish' })).toBeVisible()
  await expect(page.getByText('Kelmadi')).toBeHidden()
  await expect(page.getByRole('button', { name: 'Excel' })).toBeDisabled()
  await expect(chosenBranch).toHaveText(branchName)
})

test('on a laptop the signs of a day stand in one line', async ({ page, signIn, pharmacy, backend }) => {
  await backend.database.owner.query(
    `insert into attendance (pharmacy_id, user_id, branch_id, ketdim_vaqt, status, needs_review)
     values ($1, $2, $3, app_now(), 'auto_closed_no_signal', true)`,
    [pharmacy.id, pharmacy.employee.id, pharmacy.branches[0]],
  )
  await page.setViewportSize({ width: 1280, height: 800 })
  await signIn(page, pharmacy.director, '/staff-monitor')
  const signs = page.getByRole('row').filter({ hasText: 'Ko‘rib chiqish kerak' }).locator('.badge')
  await expect(signs).toHaveCount(4)
  expect(new Set(await signs.evaluateAll((all) => all.map((sign) => sign.getBoundingClientRect().top))).size).toBe(1)
})

test('a manager sees where his staff is, and where somebody was yesterday', async ({ page, signIn, pharmacy, backend }) => {
  const { owner } = backend.database
  const { id: user } = pharmacy.employee
  await owner.query('update profiles set ism = $1 where user_id = $2', ["<b>Gulnora</b> O'ktam qizi", user])
  async function work(came: string, logs: Log[]) {
    const { rows } = await owner.query<{ id: string }>(
      'insert into attendance (pharmacy_id, user_id, branch_id, keldim_vaqt, ketdim_vaqt) values ($1, $2, $3, $4, $4) returning id',
      [pharmacy.id, user, pharmacy.branches[0], came],
    )
    for (const { created_at, is_inside_radius = true, latitude = branch.latitude } of logs)
      await log(rows[0]?.id, created_at, is_inside_radius, latitude)
    return rows[0]?.id
  }
  const log = (session: string | undefined, created_at: string | Date, isInside: boolean, latitude: number) =>
    owner.query(
      `insert into attendance_location_logs (pharmacy_id, user_id, attendance_id, latitude, longitude, is_inside_radius, created_at)
       values ($1, $2, $3, $4, $5, $6, $7)`,
      [pharmacy.id, user, session, latitude, branch.longitude, isInside, created_at],
    )
  const at = (time: string) => `${yesterday}T${time}:00+05:00`
  const past = await work(at('10:00'), [
    { created_at: at('10:00') },
    { created_at: at('10:05') },
    { created_at: at('10:17'), is_inside_radius: false },
  ])
  const today = await work(new Date().toISOString(), [{ created_at: new Date(Date.now() - 3 * 60_000) }])

  await page.clock.install()
  await signIn(page, pharmacy.manager, '/employee-map')
  await expect(figure(page, 'Topildi (<5d)', 1)).toBeVisible()
  await expect(figure(page, 'Topilmadi', 1)).toBeVisible()

  // What comes later changes the map, which keeps its place and what is open on it.
  await page.locator('.leaflet-marker-icon').click()
  const popup = page.locator('.leaflet-popup')
  await expect(popup).toContainText("<b>Gulnora</b> O'ktam qizi")
  await expect(popup).toContainText('✅ Hudud ichida')
  await log(today, new Date(), false, 41.3138)
  await page.clock.runFor(31_000)
  await expect(popup).toContainText('❌ Hudud tashqarida')

  await page.route('**/rest/v1/rpc/last_positions?*', (route) => route.fulfill({ status: 500, json: {} }))
  await page.clock.runFor(40_000)
  await expect(page.getByText("Ma'lumot yuklanmadi")).toBeVisible()
  await expect(popup).toBeVisible()
  await page.unroute('**/rest/v1/rpc/last_positions?*')

  await page.getByRole('tab', { name: 'Tarix' }).tap()
  await page.getByRole('combobox', { name: 'Xodim' }).tap()
  await page.getByRole('option', { name: 'Gulnora' }).tap()
  await page.getByRole('button', { name: 'Kecha' }).tap()
  await expect(figure(page, 'Nuqtalar', 3)).toBeVisible()
  await expect(page.getByText('12 daqiqa uzilish')).toBeVisible()
  await page.getByRole('button', { name: 'Ijro' }).tap()
  await page.clock.runFor(3000)
  await expect(page.getByText('3 / 3 — 10:17:00')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Ijro' })).toBeVisible()

  // The new end of the way lies far outside of what the map has shown.
  await log(past, at('10:30'), false, 42)
  await page.getByRole('button', { name: "Ko'rsatish" }).tap()
  await expect(figure(page, 'Nuqtalar', 4)).toBeVisible()
  await expect(page.locator('.leaflet-marker-pane path').nth(1)).not.toHaveAttribute('d', 'M0 0')

  await owner.query(
    `insert into attendance_location_logs (pharmacy_id, user_id, latitude, longitude, created_at)
     select $1, $2, 41.3, 69.2, $3::timestamptz + n * interval '1 minute' from generate_series(0, 500) n`,
    [pharmacy.id, user, `${dayAfter(-3)}T10:00:00+05:00`],
  )
  await page.getByRole('button', { name: 'Hafta' }).tap()
  await expect(page.getByText(/^Faqat \d\d\.\d\d 18:19 gacha ko'rsatildi$/)).toBeVisible()
})

test('an employee has no map', async ({ page, signIn, pharmacy }) => {
  await signIn(page, pharmacy.employee, '/employee-map')
  await expect(page).toHaveURL(/\/dashboard$/)
})
