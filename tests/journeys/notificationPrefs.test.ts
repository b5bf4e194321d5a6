import { expect, test } from './fixtures.ts'
import { chooseFromMenu, runUntil } from './steps.ts'

test('the director switches kinds of messages off, and a failure puts the switch back', async ({ page, pharmacy, signIn }) => {
  const { data: manager } = await pharmacy.director.client.from('profiles').select('ism').eq('user_id', pharmacy.manager.id).single()
  await signIn(page, pharmacy.director, '/users')
  await chooseFromMenu(page.getByRole('listitem').filter({ hasText: manager?.ism }), 'Tahrirlash')
  await page.getByRole('tab', { name: 'Bildirishnoma' }).click()
  const [salary, general] = [/^Oylik/, /^Boshqa/].map((name) => page.getByRole('switch', { name }))
  const switchedOn = page.getByRole('switch', { checked: true })
  await expect(switchedOn).toHaveCount(4)
  await page.route('**/rpc/get_user_notification_prefs*', async (route) => {
    const response = await route.fetch()
    setTimeout(() => route.fulfill({ response }), 300) // by then it may be outdated
  })
  await page.route('**/rpc/set_user_notification_prefs', (route) => route.abort(), { times: 1 })
  await salary?.click()
  await general?.click() // at once
  await expect(page.getByText('Saqlanmadi')).toBeVisible()
  const stored = async () => (await pharmacy.director.client.rpc('get_user_notification_prefs', { _user: pharmacy.manager.id })).data
  const wanted = { notify_daily_report: true, notify_salary: true, notify_requests: true, notify_general: false }
  await expect.poll(stored).toEqual([wanted])
  await expect(switchedOn).toHaveCount(3)

  await salary?.click()
  await expect.poll(stored).toEqual([{ ...wanted, notify_salary: false }])
  await expect(switchedOn).toHaveCount(2)
})

test('where nothing comes the switches fail, are heard of by nobody who has left them, and come at last', async ({
  page,
  pharmacy,
  signIn,
}) => {
  let bringCode = () => {}
  await page.route(/health/, () => {})
  await page.route(/assets\/NotificationPrefsPanel-/, (route) => {
    bringCode = () => void route.continue()
  })
  await page.clock.install()
  await signIn(page, pharmacy.director, '/users')
  await chooseFromMenu(page.getByRole('listitem').filter({ hasText: 'menejer' }), 'Tahrirlash')
  const open = (tab: string) => page.getByRole('tab', { name: tab }).click()
  const failure = page.getByText('Server bilan aloqa yo‘q')
  await open('Bildirishnoma')
  await runUntil(failure)
  await open('Asosiy')
  await page.clock.runFor(10_000)
  await expect(failure).toBeHidden()

  await open('Bildirishnoma')
  await open('Asosiy')
  for (let passed = 0; passed < 70; passed += 2) {
    await page.clock.runFor(2000)
    expect(await failure.count()).toBe(0)
  }
  await open('Bildirishnoma')
  bringCode()
  await expect(page.getByRole('switch', { name: /^Oylik/ })).toBeVisible()
})
