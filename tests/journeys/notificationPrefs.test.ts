import { expect, test } from './fixtures.ts'

test('the director switches one kind of message off, and a failure puts the switch back', async ({ page, pharmacy, openPiece }) => {
  await openPiece(page, pharmacy.director, 'NotificationPrefsPanel')
  const salary = page.getByRole('switch', { name: /^Oylik/ })
  await expect(page.getByRole('switch', { checked: true })).toHaveCount(4)
  await page.route('**/rpc/set_user_notification_prefs', (route) => route.abort())
  await salary.click()
  await expect(page.getByText('Saqlanmadi')).toBeVisible()
  await expect(salary).toBeChecked()

  await page.unroute('**/rpc/set_user_notification_prefs')
  await salary.click()
  await expect(page.getByText('Saqlandi')).toBeVisible()
  const { data } = await pharmacy.director.client.rpc('get_user_notification_prefs', { _user: pharmacy.manager.id })
  expect(data).toEqual([{ notify_daily_report: true, notify_salary: false, notify_requests: true, notify_general: true }])
})
