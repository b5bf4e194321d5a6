import { expect, test } from './fixtures.ts'
import { chooseFromMenu } from './steps.ts'

test('the director switches kinds of messages off, and a failure puts the switch back', async ({ page, pharmacy, signIn }) => {
  const { data: manager } = await pharmacy.director.client.from('profiles').select('ism').eq('user_id', pharmacy.manager.id).single()
  await signIn(page, pharmacy.director, '/users')
  await chooseFromMenu(page.getByRole('listitem').filter({ hasText: manager?.ism }), 'Tahrirlash')
  await page.getByRole('tab', { name: 'Bildirishnoma' }).click()
  const salary = page.getByRole('switch', { name: /^Oylik/ })
  await expect(page.getByRole('switch', { checked: true })).toHaveCount(4)
  await page.route('**/rpc/set_user_notification_prefs', (route) => route.abort())
  await salary.click()
  await expect(page.getByText('Saqlanmadi')).toBeVisible()
  await expect(salary).toBeChecked()

  await page.unroute('**/rpc/set_user_notification_prefs')
  await salary.click()
  await page.getByRole('switch', { name: /^Boshqa/ }).click() // at once
  const stored = async () => (await pharmacy.director.client.rpc('get_user_notification_prefs', { _user: pharmacy.manager.id })).data
  const wanted = { notify_daily_report: true, notify_salary: false, notify_requests: true, notify_general: false }
  await expect.poll(stored).toEqual([wanted])
})
