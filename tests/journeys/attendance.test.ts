import type { Page } from '@playwright/test'
import type { RunningBackend } from '../../local-backend/server.ts'
import type { Pharmacy } from '../../local-backend/testPeople.ts'
import { dayAfter } from './days.ts'
import { cutNetwork, restoreNetwork } from './device.ts'
import { expect, test } from './fixtures.ts'
import { fillSignIn, runUntil, tapSignOut } from './steps.ts'

const branch = { latitude: 41.3111, longitude: 69.2797 }
/** 300 metres to the north. */
const away = { ...branch, latitude: 41.3138 }

test.use({
  userAgent: 'Mozilla/5.0 (Linux; Android 12; M2004J19C) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/130.0.0.0 Mobile Safari/537.36',
  geolocation: { ...branch, accuracy: 10 },
  permissions: ['geolocation'],
})

test.beforeEach(async ({ backend, pharmacy }) => {
  const { owner } = backend.database
  // After its end the page words an arrival as overtime.
  await owner.query(`update branches set lat = $1, lng = $2, work_start = $3, work_end = '23:59' where pharmacy_id = $4`, [
    branch.latitude,
    branch.longitude,
    '09:00',
    pharmacy.id,
  ])
  await owner.query(
    'insert into attendance_gps_consents (pharmacy_id, user_id, version) select pharmacy_id, user_id, 1 from profiles where pharmacy_id = $1',
    [pharmacy.id],
  )
})

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

/** The employee came early yesterday, at any hour long enough ago to be forgotten, and has not said that he left. */
const comeYesterday = ({ database }: RunningBackend, { employee }: Pharmacy) =>
  database.owner.query(
    `insert into attendance (pharmacy_id, user_id, branch_id, keldim_vaqt)
     select pharmacy_id, user_id, branch_id, $2 from profiles where user_id = $1`,
    [employee.id, `${dayAfter(-1)}T06:00:00+05:00`],
  )

test('an employee comes and goes with the browser of his phone', async ({ page, signIn, pharmacy, backend }) => {
  await backend.database.owner.query('delete from attendance_gps_consents where user_id = $1', [pharmacy.employee.id])
  await signIn(page, pharmacy.employee, '/attendance')
  await expect(page.getByText('Siz brauzer orqali kirgansiz')).toBeVisible()
  const place = await button(page, 'Keldim').boundingBox()
  await button(page, 'Keldim').click()
  await page.getByRole('dialog', { name: 'Joylashuvdan foydalanish' }).getByRole('button', { name: 'Roziman' }).click()
  await expect(page.getByText('Keldingiz deb belgilandi!')).toBeVisible()
  await expect(page.getByText('Bugun jami')).toBeVisible()
  await expect(page.getByText('fon rejimida')).toBeHidden() // a browser follows nobody behind a dark screen
  await expect(page.getByRole('timer').first()).toHaveText('00:00:02')
  expect(await button(page, 'Ketdim').boundingBox()).toEqual(place)
  await button(page, 'Ketdim').click()
  await expect(page.getByText('Ketdingiz deb belgilandi!')).toBeVisible()
  const history = page.locator('.record').filter({ hasText: 'Veb · kuzatuv yo‘q' })
  await expect(history).toContainText('Ko‘rib chiqish kerak')
  await expect(button(page, 'Keldim')).toBeEnabled()
})

test('whose phone was silent all day still says himself when he leaves', async ({ page, signIn, pharmacy, backend }) => {
  const { owner } = backend.database
  await owner.query(
    `insert into attendance (pharmacy_id, user_id, branch_id, keldim_vaqt, ketdim_vaqt, auto_closed_at, status, auto_checkout)
     select pharmacy_id, user_id, branch_id, now() - interval '9 hours', now() - interval '5 hours', now() - interval '5 hours',
       'auto_closed_no_signal', true
     from profiles where user_id = $1`,
    [pharmacy.employee.id],
  )
  await signIn(page, pharmacy.employee, '/attendance')
  await expect(button(page, 'Keldim')).toBeEnabled()
  await button(page, 'Ketdim').click()
  await expect(page.getByText('Ketdingiz deb belgilandi!')).toBeVisible()
  await expect(button(page, 'Ketdim')).toBeHidden()
  const { rows } = await owner.query(
    `select now() - ketdim_vaqt < interval '1 minute' as is_now, needs_review from attendance where user_id = $1`,
    [pharmacy.employee.id],
  )
  expect(rows).toEqual([{ is_now: true, needs_review: true }])
})

test('who forgot "Ketdim" yesterday can come today', async ({ page, signIn, pharmacy, backend }) => {
  const { owner } = backend.database
  await comeYesterday(backend, pharmacy)
  await signIn(page, pharmacy.employee, '/attendance')
  await page.getByRole('button', { name: /^Ketdim \(\d\d\.\d\d\)$/ }).click()
  const question = page.getByRole('alertdialog', { name: 'Hozirgacha ishladingizmi?' })
  await question.getByRole('button', { name: 'Bekor qilish' }).click()
  await button(page, 'Keldim').click()
  await expect(page.getByText('Keldingiz deb belgilandi!')).toBeVisible()
  await expect(button(page, 'Keldim')).toBeHidden()
  const { rows } = await owner.query('select status from attendance where user_id = $1 order by keldim_vaqt', [pharmacy.employee.id])
  expect(rows).toEqual([{ status: 'auto_closed_day_end' }, { status: 'normal' }])
})

test.describe('who presses the "Ketdim" of yesterday', () => {
  for (const [answer, said, ended] of [
    ['Yo‘q, ketganman', 'Smena yopildi', { status: 'auto_closed_day_end', is_now: false, needs_review: true }],
    ['Ha, hozir ketyapman', 'Ketdingiz deb belgilandi!', { status: 'normal', is_now: true, needs_review: true }],
  ] as const)
    test(`says "${answer}"`, async ({ page, signIn, pharmacy, backend }) => {
      await comeYesterday(backend, pharmacy)
      await signIn(page, pharmacy.employee, '/attendance')
      await page.getByRole('button', { name: /^Ketdim \(/ }).click()
      await page.getByRole('button', { name: answer }).click()
      await expect(page.getByText(said)).toBeVisible()
      await expect(page.getByRole('button', { name: /^Ketdim/ })).toBeHidden()
      const { rows } = await backend.database.owner.query(
        `select status, now() - ketdim_vaqt < interval '1 minute' as is_now, needs_review from attendance where user_id = $1`,
        [pharmacy.employee.id],
      )
      expect(rows).toEqual([ended])
    })
})

test('who is moved to another branch during his shift ends it where he came', async ({ page, signIn, pharmacy, backend }) => {
  const { owner } = backend.database
  await owner.query(
    `insert into attendance (pharmacy_id, user_id, branch_id, keldim_vaqt)
     select pharmacy_id, user_id, branch_id, now() - interval '1 hour' from profiles where user_id = $1`,
    [pharmacy.employee.id],
  )
  await owner.query('update branches set lat = lat + 0.05 where id = $1', [pharmacy.branches[1]])
  await owner.query('update profiles set branch_id = $1 where user_id = $2', [pharmacy.branches[1], pharmacy.employee.id])
  await signIn(page, pharmacy.employee, '/attendance')
  await expect(page.getByText('Filialdan: 0m ✓')).toBeVisible()
  await button(page, 'Ketdim').click()
  await expect(page.getByText('Ketdingiz deb belgilandi!')).toBeVisible()
})

test('a shift without a network is sent with its times', async ({ page, signIn, pharmacy, backend }) => {
  const { owner } = backend.database
  await owner.query('delete from attendance_gps_consents where user_id = $1', [pharmacy.employee.id])
  await page.clock.install({ time: Date.now() - 12 * 60_000 })
  await signIn(page, pharmacy.employee, '/attendance')
  await expect(button(page, 'Keldim')).toBeEnabled()
  await cutNetwork(page)
  await button(page, 'Keldim').click()
  await button(page, 'Roziman').click()
  await expect(page.getByText('Offline rejimda saqlandi')).toBeVisible()
  await page.clock.fastForward('12:00')
  await button(page, 'Ketdim').click()
  await expect(page.getByText('Ketdim — internet tiklanganda avtomatik yuboriladi.')).toBeVisible()
  await expect(page.getByRole('img', { name: 'Internet yo‘q — 1 ta yozuv qurilmada saqlandi' })).toBeVisible()

  await restoreNetwork(page)
  const stored = async () =>
    (
      await owner.query(
        `select round(extract(epoch from ketdim_vaqt - keldim_vaqt) / 60)::int as minutes
         from attendance join attendance_gps_consents using (user_id) where user_id = $1`,
        [pharmacy.employee.id],
      )
    ).rows
  await expect.poll(stored).toEqual([{ minutes: 12 }])
  await expect(page.locator('.record').getByText('0s 12d')).toBeVisible()
  await expect(page.getByRole('img', { name: "Barcha ma'lumotlar saqlandi" })).toBeVisible()
  await expect(button(page, 'Keldim')).toBeEnabled()
})

test('a colleague on the same phone neither sees nor sends what waits', async ({ page, signIn, pharmacy, backend }) => {
  const { employee, code } = pharmacy
  const open = async () =>
    (
      await backend.database.owner.query<{ ketdim_vaqt: Date | null }>('select ketdim_vaqt from attendance where user_id = $1', [
        employee.id,
      ])
    ).rows
  await signIn(page, employee, '/attendance')
  await button(page, 'Keldim').click()
  await expect(button(page, 'Ketdim')).toBeEnabled()
  await cutNetwork(page)
  await button(page, 'Ketdim').click()
  await expect(page.getByText('Offline rejimda saqlandi')).toBeVisible()
  const tap = Date.now()
  await tapSignOut(page)
  await button(page, 'Baribir chiqish').click()
  await expect(page.getByLabel('Dorixona ID')).toBeVisible()
  await restoreNetwork(page)
  await fillSignIn(page, code, 'menejer')
  await page.getByRole('link', { name: 'Davomat' }).first().click()
  await expect(button(page, 'Keldim')).toBeEnabled()
  expect(await open()).toEqual([{ ketdim_vaqt: null }])

  await tapSignOut(page)
  await fillSignIn(page, code, 'xodim')
  await expect.poll(async () => Number((await open())[0]?.ketdim_vaqt ?? 0)).toBeGreaterThan(tap - 5000)
  expect(Number((await open())[0]?.ketdim_vaqt)).toBeLessThan(tap)
})

test('who signs out with "Keldim" on the phone is told, and is out as soon as it is sent', async ({ page, signIn, pharmacy, backend }) => {
  await signIn(page, pharmacy.employee, '/attendance')
  await expect(button(page, 'Keldim')).toBeEnabled()
  await cutNetwork(page)
  await button(page, 'Keldim').click()
  await expect(page.getByText('Offline rejimda saqlandi')).toBeVisible()
  await tapSignOut(page)
  await expect(page.getByRole('dialog', { name: 'Davomat hali yuborilmadi' })).toBeVisible()
  // The page sends it, too, and is still at it when the outbox comes.
  await page.route('**/rest/v1/attendance?*', async (route) => {
    await new Promise((resolve) => setTimeout(resolve, 1000))
    await route.fallback()
  })
  await restoreNetwork(page)
  await expect(page).toHaveURL('/login')
  const { rows } = await backend.database.owner.query('select ketdim_vaqt from attendance where user_id = $1', [pharmacy.employee.id])
  expect(rows).toEqual([{ ketdim_vaqt: null }])
})

test('at a branch without a place nobody can come until the director has entered it', async ({ page, signIn, pharmacy, backend }) => {
  const setPlace = (lat: number, lng: number) =>
    backend.database.owner.query('update branches set lat = $1, lng = $2 where pharmacy_id = $3', [lat, lng, pharmacy.id])
  await setPlace(0, 0) // as the form stores a branch that was entered by its name alone
  await signIn(page, pharmacy.employee, '/attendance')
  await button(page, 'Keldim').click()
  await expect(page.getByText('Filial joylashuvi kiritilmagan. Direktorga ayting')).toBeVisible()
  await setPlace(away.latitude, away.longitude)
  await button(page, 'Keldim').click()
  await expect(page.getByText('Siz filialdan 300m uzoqdasiz')).toBeVisible()
  const isReadAnew = page.waitForResponse(/\/branches\?.*work_start/)
  await setPlace(branch.latitude, branch.longitude)
  await button(page, 'Keldim').click()
  await isReadAnew
  await button(page, 'Keldim').click()
  await expect(page.getByText('Keldingiz deb belgilandi!')).toBeVisible()
})

async function tap(page: Page, name: string, answer: string) {
  await button(page, name).click()
  await runUntil(page.getByRole('region', { name: 'Xabarlar' }).getByRole('listitem').filter({ hasText: answer }), 2000)
}

test('who is not there, or whose phone does not know, cannot come', async ({ page, context, signIn, pharmacy }) => {
  await page.clock.install()
  await signIn(page, pharmacy.employee, '/attendance')
  await context.setGeolocation({ ...away, accuracy: 10 })
  await tap(page, 'Keldim', "Siz filialdan 300m uzoqdasiz. 100m ichida bo'lishingiz kerak.")
  await context.setGeolocation({ ...branch, accuracy: 150 })
  await tap(page, 'Keldim', 'GPS aniqligi past')
  await context.setGeolocation({ ...branch, accuracy: 60 })
  await tap(page, 'Keldim', 'Keldingiz deb belgilandi!')
})

test('whose phone finds no position is told so, and can try again', async ({ page, signIn, pharmacy }) => {
  await page.clock.install()
  await signIn(page, pharmacy.employee, '/attendance')
  const lose = () =>
    page.evaluate(() => {
      const failure = { code: 3, message: 'Network location provider: no response' }
      navigator.geolocation.getCurrentPosition = (_, fail, options) => void setTimeout(() => fail?.(failure as never), options?.timeout)
    })
  await lose()
  await tap(page, 'Keldim', 'GPS aniqlanmadi.')
  await page.clock.runFor(30_000) // the phone's last look ends after the answer
  await page.evaluate(() => Reflect.deleteProperty(navigator.geolocation, 'getCurrentPosition'))
  await tap(page, 'Keldim', 'Keldingiz deb belgilandi!')
  await lose()
  await tap(page, 'Ketdim', 'GPS aniqlanmadi.')
})

test('whose browser never asks for the location is told that it is needed', async ({ page, signIn, pharmacy }) => {
  await page.clock.install()
  await page.addInitScript(() => {
    navigator.permissions.query = async () => Object.assign(new EventTarget(), { state: 'prompt' }) as PermissionStatus
    navigator.geolocation.getCurrentPosition = () => {}
  })
  await signIn(page, pharmacy.employee, '/attendance')
  await tap(page, 'Keldim', 'joylashuvga ruxsat berishingiz kerak.')
})

test('what a silent backend does not answer is kept, and arrives once', async ({ page, signIn, pharmacy, backend }) => {
  await page.clock.install()
  await signIn(page, pharmacy.employee, '/attendance')
  await expect(button(page, 'Keldim')).toBeEnabled()
  await page.route('**/rest/v1/**', () => {})
  await tap(page, 'Keldim', 'Keldim — internet tiklanganda avtomatik yuboriladi.')
  await tap(page, 'Ketdim', 'Ketdim — internet tiklanganda avtomatik yuboriladi.')
  await expect(button(page, 'Keldim')).toBeVisible({ timeout: 3000 }) // long before the next read gives up
  await page.unroute('**/rest/v1/**')
  await expect(async () => {
    await page.clock.runFor(10_000)
    const { rows } = await backend.database.owner.query('select ketdim_vaqt is not null as has_left from attendance where user_id = $1', [
      pharmacy.employee.id,
    ])
    expect(rows).toEqual([{ has_left: true }])
  }).toPass()
})

test.describe('at a computer', () => {
  test.use({ userAgent: 'Mozilla/5.0 (X11; Linux x86_64) Chrome/130.0.0.0 Safari/537.36' })

  test('"Keldim" is off', async ({ page, signIn, pharmacy }) => {
    await signIn(page, pharmacy.employee, '/attendance')
    await expect(page.getByText('Davomat faqat telefondan belgilanadi')).toBeVisible()
    await expect(button(page, 'Keldim')).toBeDisabled()
  })
})

test('sessions that could not be read are not told as none, and keep nobody from coming', async ({ page, signIn, pharmacy }) => {
  const reads = /rest\/v1\/attendance\?/
  await page.route(reads, (route) => (route.request().method() === 'GET' ? route.abort() : route.continue()))
  await signIn(page, pharmacy.employee)
  await expect(page.getByRole('button', { name: "Davomat Ma'lumot yuklanmadi" })).toBeVisible()
  await page.goto('/attendance')
  await expect(page.getByText('Bugungi davomat yuklanmadi')).toBeVisible()
  await cutNetwork(page)
  await button(page, 'Keldim').click()
  await expect(page.getByText('Keldim — internet tiklanganda avtomatik yuboriladi.')).toBeVisible()
  await expect(button(page, 'Ketdim')).toBeVisible()
})
