import { expect } from '@playwright/test'
import { test } from './kitPage.ts'

test('a list of thousands is searched, opened further and drawn as far as the row that a link leads to', async ({ page, kitUrl }) => {
  await page.goto(`${kitUrl}?highlight=4321#page`)
  const rows = page.getByRole('listitem')
  await expect(page.locator('[data-highlight-id="4321"]')).toContainText('4322')
  await expect(page.getByRole('button', { name: "Yana 678 ta ko'rsatish (qoldi: 678)" })).toBeAttached()
  expect(await rows.count()).toBeLessThan(100)

  const search = page.getByRole('textbox', { name: 'Ism, telefon' })
  await search.fill('meros farm 6')
  await expect(rows.first()).toContainText('Meros Farm 6')
  await search.fill('dorixona')
  await expect(page.getByText('Distribyutor topilmadi')).toBeVisible()
  await page.getByRole('button', { name: 'Qidiruvni tozalash' }).tap()
  await expect(rows.first()).toContainText('Buloq Farm 1')
})

test('one entry or several are picked from a long list, and filters behind their button are counted', async ({ page }) => {
  const supplier = page.getByRole('combobox', { name: 'Distribyutor' })
  const sheet = page.getByRole('dialog')
  await supplier.tap()
  await sheet.getByRole('textbox').fill('hamkor')
  await sheet.getByRole('button', { name: 'Hamkor Farm 8 ' }).tap()
  await expect(sheet).toBeHidden()
  await expect(supplier).toHaveText('Hamkor Farm 8')

  const people = page.getByRole('combobox', { name: 'Qatnashchilar' })
  await people.tap()
  await sheet.getByRole('button', { name: 'Buloq Farm 1 ' }).tap()
  await sheet.getByRole('button', { name: 'Meros Farm 6 ' }).tap()
  await sheet.getByRole('button', { name: 'Tanlash · 2' }).tap()
  await expect(people).toHaveText('Buloq Farm 1, Meros Farm 62')

  await page.getByRole('button', { name: 'Filtrlar · 1' }).tap()
  await sheet.getByRole('combobox', { name: 'Filial' }).tap()
  await page.getByRole('option', { name: 'Sergeli' }).tap()
  await sheet.getByRole('button', { name: "Ko'rsatish" }).tap()
  await page.getByRole('button', { name: 'Filtrlar · 2' }).tap()
  await sheet.getByRole('button', { name: 'Tozalash' }).tap()
  await page.keyboard.press('Escape')
  await expect(page.getByRole('button', { name: 'Filtrlar', exact: true }).first()).toBeVisible()
})

test('right where a finger has opened a list, a wheel scrolls it, and a shaking second tap chooses nothing', async ({ page }) => {
  await page.setViewportSize({ width: 390, height: 480 })
  const supplier = page.getByRole('combobox', { name: 'Distribyutor' })
  const rows = page.getByRole('dialog').locator('.overflow-y-auto')
  async function open() {
    await supplier.tap()
    const cover = page.locator('.finger-cover').last()
    await cover.evaluate((one) => one.getAnimations().map((end) => end.pause())) // it waits for the test
    await expect(rows).toHaveCSS('pointer-events', 'auto')
    const { x = 0, y = 0 } = (await cover.boundingBox()) ?? {}
    return { x: x + 48, y: y + 48 }
  }
  const phone = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    phone.send('Input.dispatchTouchEvent', { type, touchPoints })

  const { x, y } = await open()
  await touch('touchStart', { x, y })
  await touch('touchMove', { x, y: y + 8 })
  await touch('touchEnd')
  await page.keyboard.press('Escape')
  await expect(supplier).toHaveText('Distribyutorni tanlang')

  const pointer = await open()
  await page.mouse.move(pointer.x, pointer.y)
  await page.mouse.wheel(0, 40)
  await expect.poll(() => rows.evaluate(({ scrollTop }) => scrollTop)).toBeGreaterThan(0)
})
