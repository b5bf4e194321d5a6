import type { Pharmacy } from '../../local-backend/testPeople.ts'
import { loseAnswer } from './device.ts'
import { expect, test } from './fixtures.ts'
import { press } from './steps.ts'

async function publicPageOf({ branches, director }: Pharmacy): Promise<string> {
  const info = director.client.from('branch_public_info').select('public_id').eq('branch_id', branches[0])
  return `/client/branch/${(await info.single().throwOnError()).data.public_id}`
}

test('a customer complains about an employee, and the manager answers', async ({ page, context, pharmacy, signIn }) => {
  await page.goto(await publicPageOf(pharmacy))
  await page.getByRole('button', { name: 'Shikoyat qilish' }).click()
  await press(page, '👤 Xodim haqida')
  await page.goBack()
  await press(page, '👤 Xodim haqida')
  await page
    .getByRole('group', { name: 'Xodimni tanlang (ixtiyoriy)' })
    .getByRole('button', { name: /xodim$/i })
    .click()
  await page.getByLabel('Shikoyatingizni yozing').fill('Uzoq kutdim')
  await page.getByLabel('Telefon (ixtiyoriy)').focus()
  await press(page, '4/5')
  await page.evaluate(() => window.scrollTo(0, document.body.scrollHeight))
  const phone = await page.getByLabel('Telefon (ixtiyoriy)').boundingBox()
  const bar = await page.getByRole('button', { name: 'Yuborish' }).boundingBox()
  expect((phone?.y ?? 0) + (phone?.height ?? 0)).toBeLessThan(bar?.y ?? 0)
  await press(page, 'Yuborish')
  await expect(page.getByText('Arizangiz qabul qilindi.')).toBeVisible()
  await page.goBack()
  await expect(page.getByRole('button', { name: 'Biz haqimizda' })).toBeVisible()

  const manager = await context.newPage()
  await signIn(manager, pharmacy.manager, '/customer-relations')
  const badgeOf = (name: string) => manager.getByRole('link', { name }).getByText('1 o‘qilmagan')
  await expect(badgeOf('Chilonzor')).toBeVisible()
  await manager.getByRole('link', { name: 'Chilonzor' }).click()
  await expect(badgeOf('Xodimlar')).toBeVisible()
  await expect(badgeOf('Shikoyatlar')).toBeVisible()
  await manager.getByRole('link', { name: 'Shikoyatlar' }).click()
  await expect(manager.getByText('4/5')).toBeVisible()
  await manager.getByRole('button', { name: /o‘qilmagan/ }).click()
  await expect(manager.getByText('o‘qilmagan')).toHaveCount(0)
  await manager.getByRole('combobox', { name: 'Holat' }).click()
  await manager.getByRole('option', { name: 'Hal qilindi' }).click()
  await expect(manager.getByRole('button', { name: 'Hal qilindi 1' })).toBeVisible()
  await manager.reload()
  await expect(manager.getByRole('combobox', { name: 'Holat' })).toHaveText('Hal qilindi')
  await press(manager, 'Orqaga')
  await expect(manager.getByRole('link', { name: 'Shikoyatlar' })).toBeVisible()
  await expect(manager.getByText('o‘qilmagan')).toHaveCount(0)
})

test('a new code puts the printed ones out of use, also when its confirmation got lost', async ({ page, pharmacy, signIn }) => {
  const before = await publicPageOf(pharmacy)
  await signIn(page, pharmacy.manager, `/customer-relations/${pharmacy.branches[0]}/settings`)
  await expect(page.getByText(before)).toBeVisible()
  await page.getByLabel('Manzil').fill('Bunyodkor 12')
  await loseAnswer(page, 'branch_public_info')
  await press(page, 'Qayta yaratish')
  await expect(page.getByText('Yangi QR yaratildi. Eski QR ishlamaydi.')).toBeVisible()
  const after = await publicPageOf(pharmacy)
  await expect(page.getByText(after)).toBeVisible()
  await expect(page.getByLabel('Manzil')).toHaveValue('Bunyodkor 12')

  await page.goto(before)
  await expect(page.getByRole('main')).toHaveText('QR kod yaroqsiz. Iltimos, xodimga murojaat qiling.')
  await page.goto(after)
  await page.getByRole('button', { name: 'Dori zakaz qilish' }).click()
  await page.getByLabel('Ismingiz').fill('Malika')
  await page.getByLabel('Dori nomi').fill('Insulin')
  await page.getByLabel('Miqdori').fill('2 dona')
  await page.getByLabel('Telefon raqamingiz').fill('+998 90 123 45 6')
  await press(page, 'Yuborish')
  await expect(page.getByText('Barcha maydonlarni to‘g‘ri to‘ldiring')).toBeVisible()
})

test('the director saves the address, and the phone that the manager has entered meanwhile stays', async ({ page, pharmacy, signIn }) => {
  const [branch_id] = pharmacy.branches
  await signIn(page, pharmacy.director, `/customer-relations/${branch_id}/settings`)
  await page.getByLabel('Manzil').fill('Bunyodkor 12')
  const info = () => pharmacy.manager.client.from('branch_public_info')
  await info().update({ phone: '+998 90 123 45 67' }).eq('branch_id', branch_id).throwOnError()
  await press(page, 'Saqlash')
  await expect(page.getByText('Saqlandi — mijoz sahifasi yangilandi')).toBeVisible()
  await expect(page.getByLabel('Telefon')).toHaveValue('+998 90 123 45 67')
  const { data } = await info().select('address, phone').eq('branch_id', branch_id).throwOnError()
  expect(data).toEqual([{ address: 'Bunyodkor 12', phone: '+998 90 123 45 67' }])

  await page.getByLabel('Manzil').fill('Bunyodkor 13')
  await info().update({ address: 'Navoiy 1' }).eq('branch_id', branch_id).throwOnError()
  // Also the second time, when the page has read the manager's address.
  for (const _ of ['first', 'second']) {
    const isReadAgain = page.waitForResponse((answer) => answer.url().includes('branch_public_info?select=display_name'))
    await press(page, 'Saqlash')
    await expect(page.getByText("Saqlanmadi: Yozuv hozirgina o'zgartirilgan").last()).toBeVisible() // the first one may be just going
    await isReadAgain
  }
  await page.reload()
  await expect(page.getByLabel('Manzil')).toHaveValue('Navoiy 1')
})

test('a good code is not called invalid when the server cannot be reached', async ({ page, pharmacy }) => {
  await page.route('**/rpc/get_branch_public_info', (route) => route.abort())
  await page.goto(await publicPageOf(pharmacy))
  await expect(page.getByText('Server bilan aloqa yo‘q. Qayta urinib ko‘ring')).toBeVisible()
  await page.unroute('**/rpc/get_branch_public_info')
  await press(page, 'Qayta urinish')
  await expect(page.getByRole('button', { name: 'Biz haqimizda' })).toBeVisible()
})

test('staff and counts that cannot be read do not look like a complaint about the branch, nor like silence', async ({
  page,
  pharmacy,
  signIn,
}) => {
  const busy = { status: 500, json: { message: 'busy' } }
  await page.route('**/rest/v1/customer_submissions*is_read=eq.false*', (route) => route.fulfill(busy))
  await page.route('**/rest/v1/profiles*branch_id=eq.*', (route) => route.fulfill(busy))
  await signIn(page, pharmacy.manager, `/customer-relations/${pharmacy.branches[0]}`)
  await expect(page.getByText('O‘qilmaganlar soni yuklanmadi')).toBeVisible()
  await page.getByRole('link', { name: 'Shikoyatlar' }).click()
  await expect(page.getByText("Ma'lumot yuklanmadi")).toBeVisible()
})
