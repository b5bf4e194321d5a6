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

test('on a slow network the switches come late, but they come', async ({ page, pharmacy, signIn }) => {
  let bringCode = () => {}
  await page.route(/assets\/NotificationPrefsPanel-/, (route) => {
    bringCode = () => void route.continue()
  })
  await page.clock.install()
  await signIn(page, pharmacy.director, '/users')
  await chooseFromMenu(page.getByRole('listitem').filter({ hasText: 'menejer' }), 'Tahrirlash')
  await page.getByRole('tab', { name: 'Bildirishnoma' }).click()
  await runUntil(page.getByText('Server bilan aloqa yo‘q'))
  bringCode()
  await expect(page.getByRole('switch', { name: /^Oylik/ })).toBeVisible()
})
