import { expect, type Page } from '@playwright/test'
import { test } from './kitPage.ts'

async function openPayment(page: Page) {
  await page.getByRole('button', { name: 'To‘lov', exact: true }).tap()
  return page.getByRole('dialog', { name: 'To‘lov kiritish' })
}

test('Enter leads through the fields of a dialog, and the last one lets the keyboard go', async ({ page }) => {
  const dialog = await openPayment(page)
  const amount = dialog.getByLabel('Summa')
  await expect(amount).not.toBeFocused()

  await amount.tap()
  await expect(amount).toHaveAttribute('enterkeyhint', 'next')
  await page.keyboard.press('Enter')
  await expect(dialog.getByLabel('Hujjat raqami')).toBeFocused()

  await dialog.getByLabel('Izoh').fill('bir')
  await page.keyboard.press('Enter')
  await expect(dialog.getByLabel('Izoh')).toHaveValue('bir\n')

  const phone = dialog.getByLabel('Telefon')
  await phone.tap()
  await expect(phone).toHaveAttribute('enterkeyhint', 'done')
  await page.keyboard.press('Enter')
  await expect(phone).not.toBeFocused()
  await expect(dialog).toBeVisible()
})

test('a dialog stays above the keyboard, but not above the bar of a hardware keyboard', async ({ page }) => {
  const dialog = await openPayment(page)
  const pay = dialog.getByRole('button', { name: 'To‘lash' })
  const windowHeight = await page.evaluate(() => innerHeight)
  const bottomWithKeyboard = async (height: number) => {
    await page.evaluate((height) => {
      Object.defineProperty(visualViewport, 'height', { value: innerHeight - height, configurable: true })
      visualViewport?.dispatchEvent(new Event('resize'))
    }, height)
    const box = await dialog.boundingBox()
    return Math.round((box?.y ?? 0) + (box?.height ?? 0))
  }
  await expect.poll(() => bottomWithKeyboard(60)).toBe(windowHeight)
  await expect.poll(() => bottomWithKeyboard(320)).toBe(windowHeight - 320)
  await expect(pay).toBeInViewport({ ratio: 1 })
  expect((await dialog.boundingBox())?.y).toBeGreaterThanOrEqual(0)
})

test('closing a message leaves the dialog below it open, pulling the sheet down closes it', async ({ page }) => {
  await page.getByRole('button', { name: 'Xatolik' }).tap()
  const dialog = await openPayment(page)
  await page.getByRole('button', { name: 'Yopish' }).tap()
  await expect(page.getByText('Bu amal uchun ruxsat yo‘q')).toBeHidden()
  await expect(dialog).toBeVisible()

  const box = await dialog.boundingBox()
  const [x, y] = [(box?.x ?? 0) + (box?.width ?? 0) / 2, (box?.y ?? 0) + 10]
  await page.mouse.move(x, y)
  await page.mouse.down()
  await page.mouse.move(x, y + 60, { steps: 3 })
  await page.mouse.up()
  await expect.poll(async () => (await dialog.boundingBox())?.y).toBe(box?.y)

  await page.mouse.move(x, y)
  await page.mouse.down()
  await page.mouse.move(x, y + 200, { steps: 5 })
  await page.mouse.up()
  await expect(dialog).toBeHidden()
})

test('a choice list takes an option without a value, and no disabled one', async ({ page }) => {
  const branch = page.getByRole('combobox', { name: 'Filial' })
  await branch.tap()
  await page.getByRole('option', { name: 'Chilonzor' }).tap()
  await expect(branch).toHaveText('Chilonzor')
  await branch.tap()
  await expect(page.getByRole('option', { name: 'Sergeli' })).toBeDisabled()
  await page.getByRole('option', { name: 'Barcha filiallar' }).tap()
  await expect(branch).toHaveText('Barcha filiallar')
})
