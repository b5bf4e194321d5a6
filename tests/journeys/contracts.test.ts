import type { Locator, Page } from '@playwright/test'
import { drawSignature } from '../../local-backend/demo/picture.ts'
import type { SignedIn } from '../../local-backend/testPeople.ts'
import { expect, test } from './fixtures.ts'
import { runUntil } from './steps.ts'

async function sign(dialog: Locator) {
  const pad = dialog.getByRole('img', { name: 'Imzo' })
  // Clear of the buttons that stay in sight below it.
  await pad.evaluate((surface) => surface.scrollIntoView({ block: 'center' }))
  const { x, y, width, height } = (await pad.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 }
  const { mouse } = dialog.page()
  await mouse.move(x + width / 4, y + height / 2)
  await mouse.down()
  await mouse.move(x + width / 2, y + height / 4, { steps: 4 })
  await mouse.move(x + (width * 3) / 4, y + height / 2, { steps: 4 })
  await mouse.up()
}

/** The employee's contract as he has sent it, without the form. */
const submit = ({ client, id }: SignedIn, fixed_salary: number) =>
  client
    .from('employment_contracts')
    .update({ position: 'Farmatsevt', fixed_salary, employee_signature_url: drawSignature(), agreed_to_terms: true, status: 'submitted' })
    .eq('employee_user_id', id)

const openReview = async (page: Page) => {
  await page.getByRole('button', { name: "Ko'rib chiqish" }).tap()
  return page.getByRole('dialog', { name: /^Shartnoma — / })
}

test('an employee fills in and signs his contract, the director signs it, and both read the document', async ({
  page,
  browser,
  pharmacy,
  signIn,
}) => {
  const { employee, director } = pharmacy
  await signIn(page, employee, '/contracts')
  await expect(page.getByRole('note').filter({ hasText: 'Shartnoma yuborildi' })).toBeVisible()
  await page.getByRole('button', { name: "Hozir to'ldirish" }).tap()
  const form = page.getByRole('dialog', { name: "Shartnomani to'ldirish" })
  const send = form.getByRole('button', { name: 'Imzolab yuborish' })
  await form.getByLabel('Fiksal oylik').fill('3000000')
  await form.getByRole('checkbox').check()
  await expect(send).toBeDisabled()
  await sign(form)
  await expect(form.getByText('Imzo qabul qilindi')).toBeVisible()
  await send.tap()
  await expect(page.getByText("Maydonlar to'liq emas")).toBeVisible()
  await form.getByLabel('Lavozim').fill('Farmatsevt')
  await send.tap()
  const congratulation = page.getByRole('dialog', { name: 'Tabriklaymiz! 🎉' })
  await congratulation.getByRole('button', { name: 'Yopish' }).tap()
  await expect(page.getByRole('listitem')).toContainText('Yuborilgan')

  const context = await browser.newContext({ viewport: { width: 390, height: 844 }, hasTouch: true })
  const directorsPage = await context.newPage()
  await signIn(directorsPage, director, '/contracts')
  const review = await openReview(directorsPage)
  await expect(review).toContainText('3 000 000')
  await review.getByRole('button', { name: 'Tasdiqlash' }).tap()
  await review.getByRole('button', { name: 'Saqlash va yaratish' }).tap()
  await expect(directorsPage.getByText("Imzo qo'yilmadi")).toBeVisible()
  await sign(review)
  await review.getByRole('button', { name: 'Saqlash va yaratish' }).tap()
  await expect(directorsPage.getByText('PDF va JPG yaratildi')).toBeVisible()
  await context.close()

  await page.getByRole('button', { name: "Ko'rish" }).tap()
  const document = page.getByRole('dialog').getByRole('img', { name: 'Shartnoma' })
  await expect.poll(() => document.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(2 * 794)
  const download = page.waitForEvent('download')
  await page.getByRole('button', { name: 'PDF yuklab olish' }).tap()
  expect((await download).suggestedFilename()).toMatch(/^shartnoma_.+\.pdf$/)
})

test('what has changed since it was opened is neither signed nor sent', async ({ page, pharmacy, signIn }) => {
  const { employee, director } = pharmacy
  const changed = page.getByText("Shartnoma o'zgargan, qaytadan oching")
  await submit(employee, 3_000_000)
  await signIn(page, director, '/contracts')
  const review = await openReview(page)
  await review.getByRole('button', { name: 'Tasdiqlash' }).tap()
  await director.client.from('employment_contracts').update({ status: 'rejected' }).eq('employee_user_id', employee.id)
  await submit(employee, 9_000_000)
  await sign(review)
  await review.getByRole('button', { name: 'Saqlash va yaratish' }).tap()
  await expect(changed).toBeVisible()
  const stored = async () =>
    (await director.client.from('employment_contracts').select('status').eq('employee_user_id', employee.id).order('created_at')).data
  expect(await stored()).toEqual([{ status: 'submitted' }])

  await page.getByRole('button', { name: 'Close' }).tap()
  await page.getByRole('button', { name: 'Shartnomani bekor qilish' }).tap()
  await page.getByRole('dialog').getByRole('button', { name: 'Bekor qilish' }).tap()
  await expect(page.getByText('Hodimga xabar yuborildi va yangi shartnoma yaratildi.')).toBeVisible()
  expect(await stored()).toEqual([{ status: 'cancelled' }, { status: 'draft' }])

  await signIn(page, employee, '/contracts')
  await page.getByRole('button', { name: "Hozir to'ldirish" }).tap()
  const form = page.getByRole('dialog', { name: "Shartnomani to'ldirish" })
  await form.getByLabel('Lavozim').fill('Farmatsevt')
  const { data } = await director.client
    .from('employment_contracts')
    .select('id')
    .eq('employee_user_id', employee.id)
    .eq('status', 'draft')
    .single()
  await director.client.rpc('cancel_contract', { _contract_id: data?.id, _reason: null })
  await form.getByRole('button', { name: 'Qoralama saqlash' }).tap()
  await expect(changed).toBeVisible()
  await expect(form.getByLabel('Lavozim')).toHaveValue('Farmatsevt')
})

test('a submission whose answer gets lost is sent once', async ({ page, pharmacy, signIn }) => {
  const { employee } = pharmacy
  const row = { position: 'Farmatsevt', fixed_salary: 5, employee_signature_url: drawSignature(), agreed_to_terms: true }
  await employee.client.from('employment_contracts').update(row).eq('employee_user_id', employee.id)
  await signIn(page, employee, '/contracts')
  await page.getByRole('button', { name: "Hozir to'ldirish" }).tap()
  await page.route(
    '**/rest/v1/employment_contracts?*',
    async (route) => {
      await route.fetch()
      await route.abort()
    },
    { times: 1 },
  )
  await page.getByRole('button', { name: 'Imzolab yuborish' }).tap()
  await expect(page.getByText('Server bilan aloqa yo‘q. Qayta urinib ko‘ring')).toBeVisible()
  await page.getByRole('button', { name: 'Imzolab yuborish' }).tap()
  await expect(page.getByText('Tabriklaymiz! 🎉')).toBeVisible()
  const { data } = await employee.client.from('employment_contracts').select('status, submission_count')
  expect(data).toEqual([{ status: 'submitted', submission_count: 1 }])
})

test('a contract whose stamp the network did not bring gets it at the next attempt', async ({ page, pharmacy, signIn }) => {
  const { employee, director } = pharmacy
  await submit(employee, 3_000_000)
  await page.clock.install()
  await signIn(page, director, '/contracts')
  const review = await openReview(page)
  await review.getByRole('button', { name: 'Tasdiqlash' }).tap()
  await sign(review)
  const approve = review.getByRole('button', { name: 'Saqlash va yaratish' })
  const failure = page.getByText('Server bilan aloqa yo‘q')

  await page.route('**/stamp.png', () => {}, { times: 1 })
  await approve.tap()
  await runUntil(failure)
  await page.clock.runFor(10_000)
  await expect(failure).toBeHidden()

  const cut = /stamp\.png|\/storage\/v1/
  await page.route(cut, (route) => route.abort())
  await approve.tap()
  await expect(failure).toBeVisible()
  await page.unroute(cut)
  await page.clock.runFor(1000)
  await approve.tap()
  await expect(page.getByText('Tasdiqlandi ✅')).toBeVisible()

  const { data: contract } = await employee.client.from('employment_contracts').select('jpg_url').single()
  const { data: file } = await employee.client.storage.from('contracts').createSignedUrl(contract?.jpg_url, 60)
  const hasBlue = await page.evaluate(async (address) => {
    const picture = await createImageBitmap(await (await fetch(address)).blob())
    const paper = new OffscreenCanvas(picture.width, picture.height).getContext('2d')
    paper?.drawImage(picture, 0, 0)
    const colours = paper?.getImageData(0, 0, picture.width, picture.height).data ?? []
    return colours.some((blue, at) => at % 4 === 2 && blue > (colours[at - 2] ?? 0) + 60)
  }, file?.signedUrl ?? '')
  expect(hasBlue, 'nothing but the stamp is blue').toBe(true)
})
