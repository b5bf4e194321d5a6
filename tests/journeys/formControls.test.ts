import { expect, type Locator } from '@playwright/test'
import { test } from './kitPage.ts'

const caretOf = (field: Locator) => field.evaluate((input: HTMLInputElement) => input.selectionStart)

test('an amount keeps its caret while groups appear, and copied texts are understood', async ({ page, context }) => {
  const amount = page.getByLabel('Qarz summasi')
  await amount.tap()
  await page.keyboard.type('1234567')
  await expect(amount).toHaveValue('1,234,567')

  for (let step = 0; step < 5; step++) await page.keyboard.press('ArrowLeft')
  await page.keyboard.type('89')
  await expect(amount).toHaveValue('123,894,567')
  expect(await caretOf(amount)).toBe(6)
  await page.keyboard.press('Backspace')
  await page.keyboard.press('Backspace')
  await page.keyboard.press('Backspace')
  await expect(amount).toHaveValue('124,567')
  expect(await caretOf(amount)).toBe(2)

  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  await page.evaluate(() => navigator.clipboard.writeText("1 250 000 so'm"))
  await page.keyboard.press('ControlOrMeta+a')
  await page.keyboard.press('ControlOrMeta+v')
  await expect(amount).toHaveValue('1,250,000')
  await page.keyboard.type('0')
  await expect(amount).toHaveValue('12,500,000')

  await amount.fill('')
  await page.keyboard.type('1250,5')
  await expect(amount).toHaveValue('1,250.5')

  // A phone's keyboard that sends all that it composes anew for each key, and at last once more.
  const keyboard = await context.newCDPSession(page)
  for (const [text, shown] of [
    ['12505', '12,505'],
    ['1250,5', '1,250.5'],
  ] as const) {
    await amount.fill('')
    for (let end = 4; end <= text.length; end++) {
      await keyboard.send('Input.imeSetComposition', { text: text.slice(0, end), selectionStart: end, selectionEnd: end })
    }
    await keyboard.send('Input.insertText', { text })
    await expect(amount).toHaveValue(shown)
  }

  const phone = page.getByLabel('Mijoz telefoni')
  await page.evaluate(() => navigator.clipboard.writeText('+998 90 123 45 67'))
  await phone.tap()
  await expect(phone).toHaveValue('+998 ')
  await page.keyboard.press('ControlOrMeta+v')
  await expect(phone).toHaveValue('+998 90 123 45 67')
})

test('Enter leads through the fields of a form', async ({ page }) => {
  await page.getByLabel('Qarz summasi').tap()
  await page.keyboard.press('Enter')
  await page.keyboard.type('Aziz')
  await page.keyboard.press('Enter')
  await page.keyboard.type('901234567')
  await expect(page.getByLabel('Mijoz', { exact: true })).toHaveValue('Aziz')
  await expect(page.getByLabel('Mijoz telefoni')).toHaveValue('+998 90 123 45 67')
  await page.keyboard.press('Enter')
  await expect(page.getByText('OK', { exact: true })).toBeVisible()
  await expect(page.getByLabel('Qarz sanasi')).toBeFocused()
})

test('what was typed is offered after a restart, and gone once it is saved', async ({ page }) => {
  page.on('dialog', (dialog) => dialog.accept())
  const amount = page.getByLabel('Qarz summasi')
  await amount.fill('50000')
  await expect(page.getByText('Avto-saqlandi', { exact: true })).toBeVisible()
  await page.reload()
  await page.getByRole('button', { name: 'Davom ettirish' }).tap()
  await expect(amount).toHaveValue('50,000')
  await expect(page.getByText("Saqlanmagan ma'lumot topildi")).toBeHidden()

  await page.getByRole('img', { name: 'Imzo' }).tap()
  await page.getByRole('button', { name: 'Imzolab saqlash' }).tap()
  await expect(page.getByText("🎉 Savdo ma'lumotlari saqlandi")).toBeVisible()
  await expect(page.getByText("🎉 Savdo ma'lumotlari saqlandi")).toBeHidden()
  await page.reload()
  await expect(amount).toBeVisible()
  await expect(page.getByText("Saqlanmagan ma'lumot topildi")).toBeHidden()
})

test('a signature lies under the finger on a stretched surface', async ({ page }) => {
  const pad = page.getByRole('img', { name: 'Imzo' })
  await pad.scrollIntoViewIfNeeded()
  const box = (await pad.boundingBox()) as { x: number; y: number; width: number; height: number }
  const inkAt = (share: number) =>
    pad.evaluate((surface: HTMLCanvasElement, share) => {
      const x = Math.round(surface.width * share)
      return surface
        .getContext('2d')
        ?.getImageData(x - 2, surface.height / 2 - 2, 4, 4)
        .data.some((value) => value > 0)
    }, share)

  expect(box.width).not.toBe(400) // the surface is 400 px wide
  await page.mouse.move(box.x + box.width * 0.5, box.y + box.height / 2)
  await page.mouse.down()
  await page.mouse.move(box.x + box.width * 0.9, box.y + box.height / 2, { steps: 4 })
  await page.mouse.up()
  expect([await inkAt(0.4), await inkAt(0.52), await inkAt(0.88)]).toEqual([false, true, true])

  await page.getByRole('button', { name: 'Tozalash', exact: true }).tap()
  expect(await inkAt(0.52)).toBe(false)
  await expect(page.getByRole('button', { name: 'Imzolab saqlash' })).toBeDisabled()
})
