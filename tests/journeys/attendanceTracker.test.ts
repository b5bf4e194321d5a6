import type { Page } from '@playwright/test'
import { androidShell, PhoneError } from '../phone/androidShell.ts'
import { expect, test } from './fixtures.ts'

const branch = { latitude: 41.3111, longitude: 69.2797, accuracy: 10 }
/** 300 metres to the north. */
const away = { ...branch, latitude: 41.3138 }

test.use({
  userAgent: 'Mozilla/5.0 (Linux; Android 12; M2004J19C) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/130.0.0.0 Mobile Safari/537.36',
  geolocation: branch,
  permissions: ['geolocation'],
})

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

test.beforeEach(async ({ backend, pharmacy }) => {
  const { owner } = backend.database
  const place = [branch.latitude, branch.longitude, pharmacy.id]
  // After the branch's end the page words an arrival as overtime.
  await owner.query(`update branches set lat = $1, lng = $2, work_end = '23:59' where pharmacy_id = $3`, place)
  await owner.query(
    'insert into attendance_gps_consents (pharmacy_id, user_id, version) select pharmacy_id, user_id, 1 from profiles where pharmacy_id = $1',
    [pharmacy.id],
  )
})

async function come(page: Page) {
  await page.goto('/attendance')
  await button(page, 'Keldim').click()
  await expect(page.getByText('Keldingiz deb belgilandi!')).toBeVisible()
}

const closeAdvice = (page: Page) =>
  page.getByRole('alertdialog', { name: 'Davomat uchun tavsiya' }).getByRole('button', { name: 'Keyinroq' }).click()

/** Time passes, and the browser takes its next sample there. */
async function beAt(page: Page, place: typeof branch, minutesLater: number) {
  await page.clock.runFor(minutesLater * 60_000)
  await page.context().setGeolocation(place)
  await page.evaluate(() => window.dispatchEvent(new Event('online')))
}

for (const mode of ['strict', 'simple']) {
  test(`who leaves the area, ${mode} mode`, async ({ page, signIn, pharmacy, backend }) => {
    const { owner } = backend.database
    const { director, manager, employee } = pharmacy
    const samples = async () =>
      (await owner.query<{ event_type: string }>('select event_type from attendance_location_logs where user_id = $1', [employee.id])).rows
        .map((row) => row.event_type)
        .sort()
    const setting = [pharmacy.id, JSON.stringify({ mode })]
    await owner.query("insert into app_settings (pharmacy_id, key, value) values ($1, 'attendance_mode', $2)", setting)
    await page.clock.install()
    await signIn(page, employee)
    await come(page)
    await expect.poll(samples).toEqual(['session_start'])

    await beAt(page, away, 1)
    if (mode === 'simple') {
      await expect.poll(samples).toEqual(['resume', 'session_start'])
      await beAt(page, away, 3)
      await expect.poll(samples).toEqual(['resume', 'resume', 'session_start'])
      await expect(button(page, 'Ketdim')).toBeEnabled()
      return
    }
    await expect(page.getByText('Hududdan chiqish aniqlandi')).toBeVisible()
    await beAt(page, away, 3)
    await expect(page.getByText('Avto-chiqish bajarildi')).toBeVisible()
    await expect(button(page, 'Keldim')).toBeEnabled()
    const alerts = async () =>
      (await owner.query("select user_id from notifications where title = '🚨 Avto chiqish' and pharmacy_id = $1", [pharmacy.id])).rows
    await expect.poll(async () => (await alerts()).length).toBe(2)
    expect(await alerts()).toEqual(expect.arrayContaining([{ user_id: director.id }, { user_id: manager.id }]))
  })
}

test('a phone put away on the way home ends nothing when it wakes up the next day', async ({ page, signIn, pharmacy, backend, goTo }) => {
  await goTo('2027-03-10', '18:00')
  await signIn(page, pharmacy.employee)
  await come(page)
  await goTo('2027-03-10', '18:05')
  await beAt(page, away, 0)
  await expect(page.getByText('Hududdan chiqish aniqlandi')).toBeVisible()
  await button(page, 'Ketdim').click()
  const question = page.getByRole('alertdialog', { name: 'Ketishni tasdiqlaysizmi?' })
  await expect(question).toBeVisible()

  await goTo('2027-03-11')
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await expect(page.getByText('«Ketdim» bosilmagan')).toBeVisible()
  await question.getByRole('button', { name: 'Ketdim' }).click()
  await button(page, 'Yo‘q, ketganman').click()
  await expect(page.getByText('Smena yopildi')).toBeVisible()
  const { rows } = await backend.database.owner.query(
    "select to_char(ketdim_vaqt, 'DD HH24:MI') as went from attendance where user_id = $1",
    [pharmacy.employee.id],
  )
  expect(rows).toEqual([{ went: '10 23:59' }])
})

test('the services of an Android phone follow the shift from "Keldim" to "Ketdim"', async ({ page, signIn, pharmacy, backend }) => {
  // The backend refuses the first of the two events that the phone has kept, and does not answer the second.
  const events = [409, 503].map((status) => ({ id: `event-${status}`, endpoint: `${backend.url}/kept/${status}`, token: 'old', body: {} }))
  await page.route('**/kept/*', (route) => route.fulfill({ status: Number(route.request().url().slice(-3)) }))
  const phone = await androidShell(page, { 'VolmiraGeofence.drainPendingEvents': { events } })
  await signIn(page, pharmacy.employee)
  await come(page)
  expect(phone.callsOf('VolmiraGeofence.ackEvents')[0]).toEqual({ ids: ['event-409'] })
  await closeAdvice(page)

  const { rows } = await backend.database.owner.query<{ id: string }>('select id from attendance where user_id = $1', [
    pharmacy.employee.id,
  ])
  await expect.poll(() => phone.callsOf('VolmiraGeofence.startSession').at(-1)?.sessionId).toBe(rows[0]?.id)
  const heartbeat = phone.callsOf('WorkShift.setHeartbeat').at(-1)
  expect(heartbeat).toMatchObject({ sessionId: rows[0]?.id, attendanceMode: 'strict', radiusM: 100 })
  const report = async () => {
    const headers = { 'x-device-token': heartbeat.deviceToken, apikey: heartbeat.anonKey }
    return (await page.request.post(heartbeat.endpointUrl, { headers, data: {} })).status()
  }
  expect(await report()).toBe(200)

  const exit = { running: true, trackerState: 'outside', distance: 240, accuracy: 10, exitDoneAt: Date.now() }
  phone.on('WorkShift.status', exit)
  await expect(page.getByText('Ketdim belgilandi:')).toBeVisible()
  await expect(page.getByText('Filialdan: 240m (100m dan uzoq!)')).toBeVisible()

  await phone.emit('WorkShift', 'shiftLink', { link: '/attendance?action=ketdim' })
  await page.getByRole('alertdialog', { name: 'Ketishni tasdiqlaysizmi?' }).getByRole('button', { name: 'Ketdim' }).click()
  await expect(page.getByText('Ketdingiz deb belgilandi!')).toBeVisible()
  await expect.poll(() => [phone.shift.running, phone.geofence.active]).toEqual([false, false])
  expect(phone.callsOf('WorkShift.stop').at(-1).body).toContain('Ketdingiz — ish joyidan chiqdingiz. Jami: 0 soat 0 daqiqa')
  await expect.poll(report).toBe(401)
  expect(phone.callsOf('BackgroundGeolocation.addWatcher')).toEqual([])
})

test('whose location is switched off reads so, and is asked to switch it on when he taps', async ({ page, signIn, pharmacy }) => {
  const phone = await androidShell(page)
  const refuse = (code: string) => () => {
    throw new PhoneError('Location is off', `OS-PLUG-GLOC-${code}`)
  }
  // As its service answers then: it tells no permission, and puts the question at every reading.
  phone.on('Geolocation.checkPermissions', refuse('0007'))
  phone.on('Geolocation.requestPermissions', refuse('0007'))
  phone.on('Geolocation.getCurrentPosition', refuse('0009'))
  await signIn(page, pharmacy.employee, '/attendance')
  await expect(page.getByText('GPS ✗')).toBeVisible()
  await button(page, 'Keldim').click()
  await expect(page.getByText('GPS aniqlanmadi.')).toBeVisible()
  expect(phone.callsOf('Geolocation.getCurrentPosition')).toHaveLength(2)

  phone.on('Geolocation.getCurrentPosition', { timestamp: Date.now(), coords: branch })
  await button(page, 'Keldim').click()
  await expect(page.getByText('Keldingiz deb belgilandi!')).toBeVisible()
})

test('the notice of who had forgotten "Ketdim" counts from his new arrival', async ({ page, signIn, pharmacy, backend }) => {
  const phone = await androidShell(page)
  const yesterday = Date.now() - 21 * 3600_000
  phone.shift = { running: true, startedAt: yesterday }
  await backend.database.owner.query(
    `insert into attendance (pharmacy_id, user_id, branch_id, keldim_vaqt)
     select pharmacy_id, user_id, branch_id, $2 from profiles where user_id = $1`,
    [pharmacy.employee.id, new Date(yesterday).toISOString()],
  )
  await signIn(page, pharmacy.employee)
  await come(page)
  await expect.poll(() => phone.shift.running && phone.shift.startedAt > yesterday + 3600_000).toBe(true)
})

test('a phone without the shift service is known by its maker, too', async ({ page, signIn, pharmacy }) => {
  await androidShell(page, { WorkShift: null })
  await signIn(page, pharmacy.employee, '/attendance')
  await button(page, 'Ruxsatlar va fon sozlamalari').click()
  await expect(page.getByRole('alertdialog')).toContainText('Avtozapusk ni yoqing') // a Xiaomi's
})

for (const hadNetwork of [true, false]) {
  test(`an open page hears that the phone has ended the shift, ${hadNetwork ? 'by itself' : 'with an event that it had kept'}`, async ({
    page,
    signIn,
    pharmacy,
  }) => {
    const phone = await androidShell(page)
    await page.clock.install()
    await signIn(page, pharmacy.employee)
    await come(page)
    await closeAdvice(page)
    await expect.poll(() => phone.reported).not.toBeNull()
    const { endpointUrl: endpoint, deviceToken: token, anonKey } = phone.callsOf('WorkShift.setHeartbeat').at(-1)
    const body = { type: 'exit' }
    if (hadNetwork) {
      phone.on('WorkShift.status', { running: true, trackerState: 'outside', exitDoneAt: Date.now() })
      await page.request.post(endpoint, { headers: { 'x-device-token': token, apikey: anonKey }, data: body })
      await page.clock.runFor(16_000)
    } else {
      phone.on('VolmiraGeofence.drainPendingEvents', { events: [{ id: 'exit', endpoint, token, anonKey, body }] })
      await phone.emit('App', 'appStateChange', { isActive: true })
    }
    await expect(button(page, 'Keldim')).toBeEnabled()
  })
}

for (const [shell, faults] of Object.entries({
  'an older shell': { WorkShift: null, VolmiraGeofence: null },
  'a shell whose service only shows the shift': { VolmiraGeofence: null },
  'a shell whose service cannot report the shift': { 'WorkShift.setHeartbeat': { ok: false } },
  'an older shell whose notices hang': {
    WorkShift: null,
    VolmiraGeofence: null,
    'LocalNotifications.schedule': () => new Promise(() => {}),
  },
})) {
  test(`${shell} watches the position itself, and ends the shift of who has left`, async ({ page, signIn, pharmacy, backend }) => {
    const { employee } = pharmacy
    const phone = await androidShell(page, faults)
    await page.clock.install()
    await signIn(page, employee)
    await come(page)
    const kept = async () =>
      (
        await backend.database.owner.query<{ event_type: string }>(
          'select event_type from attendance_location_logs where user_id = $1 order by created_at, event_type desc',
          [employee.id],
        )
      ).rows.map((row) => row.event_type)
    await closeAdvice(page)
    await expect.poll(kept).toEqual(['native_bg'])
    await page.clock.runFor(8000) // nobody is believed who walks 300 metres at once
    await phone.moveTo(away.latitude, away.longitude)
    await expect.poll(kept).toEqual(['native_bg', 'geofence_exit', 'exit_pending'])
    const notices = () => phone.callsOf('LocalNotifications.schedule').flatMap(({ notifications }) => notifications)
    await expect.poll(() => notices().map(({ title }) => title)).toContain('Ish hududidan chiqdingiz')

    await page.clock.runFor(190_000)
    await phone.moveTo(branch.latitude, branch.longitude, 80) // no position to believe, which must not win him time
    await phone.moveTo(away.latitude, away.longitude)
    await expect(page.getByText('Avto-chiqish bajarildi')).toBeVisible()
    await expect(button(page, 'Keldim')).toBeEnabled()
  })
}

test('a session that ended for want of a signal goes on, unless its person has left', async ({ page, signIn, pharmacy, backend }) => {
  const { owner } = backend.database
  const loseSignal = () =>
    owner.query("update attendance set ketdim_vaqt = now(), status = 'auto_closed_no_signal', auto_closed_at = now() where user_id = $1", [
      pharmacy.employee.id,
    ])
  await signIn(page, pharmacy.employee)
  await come(page)
  await loseSignal()
  await page.reload()
  await expect(page.getByText('Sessiyangiz tiklandi')).toBeVisible()

  await expect(button(page, 'Ketdim')).toBeEnabled()
  await loseSignal()
  await button(page, 'Ketdim').click()
  await expect(page.getByText('Ketdingiz deb belgilandi!')).toBeVisible()
  await page.reload()
  await expect(button(page, 'Keldim')).toBeEnabled()
  await page.waitForTimeout(4000) // long enough for the tracker to look
  await expect(button(page, 'Keldim')).toBeEnabled()
})
