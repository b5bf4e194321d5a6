import { androidShell } from '../phone/androidShell.ts'
import { expect, test } from './fixtures.ts'

test.use({ isNewPhone: true })

const reminder = 'GPS va bildirishnomalarga ruxsat bering'

test('a new phone asks for notices and for its location, one after the other, and reminds of what was refused', async ({
  page,
  pharmacy,
  signIn,
}) => {
  await page.clock.install()
  const phone = await androidShell(page)
  const asked: string[] = []
  const answers = { notices: 'prompt', location: 'prompt' }
  let answer = (_: string) => {}
  async function ask(about: keyof typeof answers) {
    if (answers[about] !== 'prompt') return
    asked.push(about)
    answers[about] = await new Promise<string>((resolve) => {
      answer = resolve
    })
  }
  const notices = () => ({ display: answers.notices, receive: answers.notices })
  const location = () => ({ location: answers.location, coarseLocation: answers.location })
  phone.on('WorkShift.checkNotifications', notices)
  phone.on('PushNotifications.checkPermissions', notices)
  phone.on('WorkShift.requestNotifications', () => ask('notices').then(notices))
  phone.on('PushNotifications.requestPermissions', () => ask('notices').then(notices))
  phone.on('Geolocation.checkPermissions', location)
  phone.on('Geolocation.requestPermissions', () => ask('location').then(location))

  await signIn(page, pharmacy.employee)
  await expect.poll(() => asked).toEqual(['notices'])
  expect(await page.evaluate(() => localStorage.getItem('perm_onboarding_done_v1'))).toBe('1')
  await page.clock.runFor(4500) // longer than a phone may take that asks nobody
  expect(asked).toEqual(['notices'])
  answer('granted')
  await expect.poll(() => asked).toEqual(['notices', 'location'])
  answer('denied')

  const guidance = page.getByRole('alertdialog', { name: 'Aniq joylashuv kerak' })
  await guidance.getByRole('button', { name: 'Keyinroq' }).click()
  await expect(guidance).toHaveCount(0)
  expect(asked).toEqual(['notices', 'location'])

  await page.getByRole('button', { name: 'Ruxsat berish' }).click()
  await expect.poll(() => phone.callsOf('BackgroundGeolocation.openSettings').length).toBe(1)
  // Neither the form's own button nor the menu hides behind the reminder.
  await page.getByRole('link', { name: 'Savdo', exact: true }).click()
  await page.getByRole('button', { name: 'Saqlash', exact: true }).click({ trial: true })
  await page.getByRole('button', { name: 'Yopish' }).click()
  await expect(page.getByText(reminder)).toHaveCount(0)

  // Nor does it come back for the next user of this phone.
  await signIn(page, pharmacy.manager)
  await page.getByRole('alertdialog', { name: 'Aniq joylashuv kerak' }).getByRole('button', { name: 'Keyinroq' }).click()
  await page.waitForTimeout(500)
  await expect(page.getByText(reminder)).toHaveCount(0)
})
