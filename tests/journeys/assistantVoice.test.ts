import type { Page } from '@playwright/test'
import { androidShell, PhoneError } from '../phone/androidShell.ts'
import { dayAfter, today } from './days.ts'
import { expect, test } from './fixtures.ts'
import { workOn } from './steps.ts'

test.use({ permissions: ['microphone'] })

const panel = (page: Page) => page.getByRole('dialog', { name: 'Volmira AI' })
const press = (page: Page, name: string) => panel(page).getByRole('button', { name, exact: true }).tap()
const lastMessage = (page: Page) => panel(page).getByRole('log').locator('> ul > li').last()

async function openAssistant(page: Page) {
  await page.getByRole('button', { name: 'AI yordamchi' }).tap()
  await expect(panel(page)).toBeVisible()
}

/** The microphones that the page has opened and not closed again. */
async function watchMicrophones(page: Page) {
  await page.addInitScript(() => {
    const opened: MediaStreamTrack[] = []
    const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices)
    navigator.mediaDevices.getUserMedia = async (wanted) => {
      const microphone = await open(wanted)
      opened.push(...microphone.getTracks())
      return microphone
    }
    Object.assign(window, { openMicrophones: () => opened.filter((track) => track.readyState === 'live').length })
  })
  return () => page.evaluate(() => (window as any).openMicrophones())
}

test('the director speaks, reads along, and gets the names of those who have not come', async ({ page, pharmacy, signIn, backend }) => {
  const yesterday = dayAfter(-1)
  await workOn(backend, [today(), yesterday])
  await backend.database.owner.query(
    `insert into attendance (pharmacy_id, user_id, branch_id, keldim_vaqt, ketdim_vaqt)
     select pharmacy_id, user_id, branch_id, now() - interval '9 days', now() - interval '9 days' from profiles where branch_id is not null`,
  )
  await backend.database.owner.query(
    'insert into attendance (pharmacy_id, user_id, branch_id, keldim_vaqt, ketdim_vaqt) values ($1, $2, $3, $4, $4)',
    [pharmacy.id, pharmacy.manager.id, pharmacy.branches[0], `${yesterday}T09:00:00+05:00`],
  )
  const phone = await androidShell(page)
  await signIn(page, pharmacy.director)
  await openAssistant(page)
  await press(page, 'Gapirish')
  await phone.emit('VolmiraSpeech', 'partial', { text: 'bugun kim' })
  await expect(panel(page).getByText('bugun kim', { exact: true })).toBeVisible()
  // However much he says, he sees how to end it.
  await phone.emit('VolmiraSpeech', 'partial', { text: `${'bugun kim '.repeat(60)}sababsiz` })
  await expect(panel(page).getByText('sababsiz')).toBeVisible()
  await expect(panel(page).getByRole('button', { name: "To'xtatish" })).toBeInViewport({ ratio: 1 })
  await phone.emit('VolmiraSpeech', 'final', { text: 'Bugun kim kelmadi' })
  await expect(panel(page).getByText('Eshitdim')).toBeVisible()
  const { data: staff } = await pharmacy.director.client.from('profiles').select('ism').neq('role', 'direktor').throwOnError()
  for (const { ism } of staff ?? []) await expect(lastMessage(page)).toContainText(ism)

  // Nobody listens behind a closed panel.
  await press(page, 'Gapirish')
  await expect(panel(page).getByRole('button', { name: "To'xtatish" })).toBeVisible()
  await press(page, 'Yopish')
  await expect.poll(() => phone.callsOf('VolmiraSpeech.cancel').length).toBe(1)
})

test('a phone that cannot recognise Uzbek leaves it to the server', async ({ page, pharmacy, signIn }) => {
  await androidShell(page, {
    'VolmiraSpeech.start': () => {
      throw new PhoneError('No recogniser')
    },
  })
  const openMicrophones = await watchMicrophones(page)
  await page.route('**/functions/v1/ai-assistant', (route) => route.fulfill({ json: { status: 'info', message: 'Salom', heard: 'salom' } }))
  await signIn(page, pharmacy.director)
  await openAssistant(page)
  await press(page, 'Gapirish')
  await expect(lastMessage(page)).toContainText('endi OpenAI orqali tinglayman')
  await press(page, 'Gapirish')
  await expect.poll(openMicrophones).toBe(1)
  await page.waitForTimeout(1500)
  await press(page, "To'xtatish")
  await expect(lastMessage(page)).toContainText('Salom')
  await expect(panel(page).getByText('Eshitdim')).toBeVisible()
})

test('a browser records the question, and closes its microphone with the panel', async ({ page, pharmacy, signIn }) => {
  const openMicrophones = await watchMicrophones(page)
  const sent: (string | undefined)[] = []
  page.on('request', (request) => void (request.url().endsWith('/ai-assistant') && sent.push(request.headers()['content-type'])))
  await signIn(page, pharmacy.director)
  await openAssistant(page)
  // The page itself ends it: with a busy machine between them, half a second would become a whole one.
  const stopSoon = page.evaluate(async () => {
    const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))
    while (!(window as any).openMicrophones()) await wait(20)
    await wait(300)
    document.querySelector<HTMLElement>('[aria-label="To\'xtatish"]')?.click()
  })
  await press(page, 'Gapirish')
  await stopSoon
  await expect(lastMessage(page)).toContainText("Ovoz juda qisqa, qayta urinib ko'ring.")
  expect(sent).toEqual([])
  await press(page, 'Gapirish')
  await expect.poll(openMicrophones).toBe(1)
  await page.waitForTimeout(2000)
  await press(page, "To'xtatish")
  await expect(lastMessage(page)).toContainText('Bu serverda ovoz tanilmaydi. Savolni yozib yuboring.')
  expect(sent).toEqual([expect.stringContaining('multipart/form-data')])
  expect(await openMicrophones()).toBe(0)

  await press(page, 'Gapirish')
  await expect.poll(openMicrophones).toBe(1)
  await page.waitForTimeout(1500)
  await press(page, 'Yopish')
  await expect.poll(openMicrophones).toBe(0)
  expect(sent).toHaveLength(1)
})
