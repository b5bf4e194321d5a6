import type { Pharmacy, SignedIn } from '../../local-backend/testPeople.ts'
import { androidShell, PhoneError } from '../phone/androidShell.ts'
import { cutNetwork, restoreNetwork } from './device.ts'
import { expect, test } from './fixtures.ts'
import { fillSignIn, tapSignOut } from './steps.ts'

const phonesOf = async ({ client }: SignedIn) => (await client.from('device_tokens').select('token, device_name, is_active')).data
const phone1 = { token: 'push-token-1', device_name: 'Xiaomi M2004J19C' }

/** As the phone reports a tapped push. */
const tapOn = (data: object) => ({ actionId: 'tap', notification: { id: '1', data } })

test('a phone gets pushes for whoever is signed in, and a tap in between opens its page after the next sign-in', async ({
  page,
  pharmacy,
  signIn,
}) => {
  const { manager, employee, code } = pharmacy as Pharmacy
  const phone = await androidShell(page)
  await signIn(page, manager)
  await expect.poll(() => phonesOf(manager)).toEqual([{ ...phone1, is_active: true }])
  expect(phone.callsOf('PushNotifications.createChannel').map(({ id }) => id)).toEqual([
    'daily_reports_v2',
    'messages_v2',
    'important_messages_v2',
  ])

  await tapSignOut(page)
  await expect(page).toHaveURL(/\/login$/)
  expect(await phonesOf(manager)).toEqual([{ ...phone1, is_active: false }])

  await phone.emit('PushNotifications', 'pushNotificationReceived', { title: 'Oylik', body: '5 000 000 hisoblandi' })
  await phone.emit('PushNotifications', 'pushNotificationActionPerformed', tapOn({ link: '/cash-collections' }))
  await expect(page.getByText('hisoblandi')).toBeHidden() // it was for the manager
  await fillSignIn(page, code, 'xodim')
  await expect(page).toHaveURL(/\/cash-collections$/)
  await expect.poll(() => phonesOf(employee)).toEqual([{ ...phone1, is_active: true }])
  expect(await phonesOf(manager)).toEqual([])
})

test('who signs out without a network gets his pushes here no longer once it is back', async ({ page, pharmacy, signIn }) => {
  const { manager } = pharmacy
  await androidShell(page)
  await signIn(page, manager)
  await expect.poll(() => phonesOf(manager)).toEqual([{ ...phone1, is_active: true }])
  await cutNetwork(page)
  await tapSignOut(page)
  await expect(page).toHaveURL(/\/login$/)
  expect(await phonesOf(manager)).toEqual([{ ...phone1, is_active: true }])
  await restoreNetwork(page)
  await expect.poll(() => phonesOf(manager)).toEqual([{ ...phone1, is_active: false }])
})

test('the tap that starts the application opens its page, and only once', async ({ page, pharmacy, signIn }) => {
  const phone = await androidShell(page, { 'PushDiagnostics.getLaunchLink': { link: '/attendance' } })
  await signIn(page, pharmacy.employee)
  await expect(page).toHaveURL(/\/attendance\?_t=\d+$/)
  await page.goto('/requests')
  await page.waitForTimeout(1700) // the launch link would open by then
  await expect(page).toHaveURL(/\/requests$/)

  const phones = async () => (await pharmacy.employee.client.from('device_tokens').select('id').throwOnError()).data
  await expect.poll(phones).toHaveLength(1)
  await tapSignOut(page)
  await fillSignIn(page, pharmacy.code, 'menejer')
  await expect(page).toHaveURL(/\/manager$/)
  await page.waitForTimeout(1700) // the launch link would open by then
  await expect(page).toHaveURL(/\/manager$/)
  expect(phone.callsOf('PushDiagnostics.getLaunchLink')).toHaveLength(1)
})

test('a push that arrives in the open application is shown once, and leads to pages of the application only', async ({
  page,
  pharmacy,
  signIn,
}) => {
  const { manager, employee } = pharmacy
  await manager.client.from('notifications').insert({ user_id: employee.id, title: 'Maosh', type: 'salary' }).throwOnError()
  const { data } = await employee.client.from('notifications').select('id').single().throwOnError()
  const phone = await androidShell(page)
  await signIn(page, employee)
  const push = { title: 'Maosh', body: 'Hisoblandi', data: { link: '//example.com', notification_id: data.id } }
  await phone.emit('PushNotifications', 'pushNotificationReceived', push)
  await phone.emit('PushNotifications', 'pushNotificationReceived', push)
  await expect(page.getByText('Hisoblandi')).toHaveCount(1)
  await page.getByRole('button', { name: 'Ochish', exact: true }).click()
  await expect(page).toHaveURL(new RegExp(`/bildirishnomalar/${data.id}\\?_t=`))
  await expect(page.getByRole('heading', { name: 'Maosh' })).toBeVisible()
})

test('the director finds out why his phone gets no pushes, and mends it in the settings', async ({ page, pharmacy, signIn }) => {
  const phone = await androidShell(page, {
    'PushNotifications.checkPermissions': { receive: 'denied' },
    'PushDiagnostics.run': { token: { ok: false, error: 'SERVICE_NOT_AVAILABLE' } },
  })
  await signIn(page, pharmacy.director, '/settings?tab=notifications')
  await expect(page.getByText("Ro'yxatdan o'tgan qurilma yo'q.")).toBeVisible()
  await page.getByRole('button', { name: 'Qurilmani qayta ulash (diagnostika)' }).click()
  await expect(page.getByText('✗ Bildirishnomaga ruxsat berilmagan (denied)')).toBeVisible()

  await page.getByRole('button', { name: 'Diagnostika hisoboti' }).click()
  await expect(page.getByText('SERVICE_NOT_AVAILABLE')).toBeVisible()
  await page.getByRole('button', { name: 'Nusxalash' }).click()
  await expect(page.getByText('Hisobot nusxalandi')).toBeVisible()

  await page.getByRole('button', { name: 'Sozlamalarni ochish' }).click()
  await expect.poll(() => phone.callsOf('BackgroundGeolocation.openSettings').length).toBe(1)
  phone.on('PushNotifications.checkPermissions', { receive: 'granted' })
  await phone.emit('App', 'resume')
  await expect(page.getByText('Yoqilgan', { exact: true })).toBeVisible()
  await expect(page.getByText('Xiaomi M2004J19C')).toBeVisible()
  await page.getByRole('button', { name: 'Test bildirishnoma yuborish' }).click()
  await expect(page.getByText('Test bildirishnoma yuborildi')).toBeVisible()

  await page.route('**/rest/v1/notification_preferences*', (route) => route.abort())
  await page.getByRole('switch', { name: /^Bildirishnomada summani/ }).click()
  await expect(page.getByText('Saqlab bo‘lmadi')).toBeVisible()
  await expect(page.getByRole('switch', { name: /^Bildirishnomada summani/ })).not.toBeChecked()
})

test('a phone that never reports its token is registered another way', async ({ page, pharmacy, signIn }) => {
  await androidShell(page, {
    'PushNotifications.register': () => {
      throw new PhoneError('no service')
    },
  })
  await signIn(page, pharmacy.employee)
  await expect.poll(() => phonesOf(pharmacy.employee)).toEqual([{ ...phone1, is_active: true }])
})
