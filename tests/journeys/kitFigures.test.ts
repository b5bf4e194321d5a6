import { expect } from '@playwright/test'
import { test } from './kitPage.ts'
import { runUntil } from './steps.ts'

test('a figure that does not fit takes its short form, and a tap shows all digits', async ({ page }) => {
  await page.setViewportSize({ width: 360, height: 640 })
  const delivered = page.getByRole('button', { name: '128 451 905 000', exact: true })
  await delivered.tap()
  await expect(page.getByRole('dialog')).toHaveText('128 451 905 000 ')
  await page.keyboard.press('Escape')
  await expect(page.getByRole('dialog')).toBeHidden()

  await page.setViewportSize({ width: 700, height: 640 })
  await expect(delivered).toBeHidden()
  await expect(page.locator('.card', { hasText: 'Keltirilgan' }).getByText('128 451 905 000')).toBeVisible()
})

test('a tap below an enlarged figure enlarges the one that was tapped', async ({ page }) => {
  const profit = page.getByRole('button', { name: /^Sof foyda/ })
  const debt = page.getByRole('button', { name: /^Qolgan qarz/ })
  await profit.tap()
  await debt.tap()
  await expect(debt).toHaveAttribute('aria-expanded', 'true')
  await expect(profit).toHaveAttribute('aria-expanded', 'false')
})

test('a tap on a chart writes the day and its value above it', async ({ page }) => {
  const card = page.locator('.card', { hasText: 'Savdo trendi' })
  await expect(card.getByText('30.12 · Savdo')).toBeVisible()
  const chart = card.locator('canvas')
  const { width = 0 } = (await chart.boundingBox()) ?? {}
  await chart.tap({ position: { x: width / 2, y: 90 } })
  const day = await card.getByText(/^1\d\.12 · Savdo$/).innerText()
  const value = await card
    .getByRole('row', { name: day.slice(0, 5) })
    .getByRole('cell')
    .last()
    .innerText()
  await expect(card.locator('p', { hasText: day })).toContainText(value)
})

test('a chart keeps its colours on a phone that shows no motion', async ({ page }) => {
  await page.emulateMedia({ reducedMotion: 'reduce' })
  await page.reload()
  const chart = page.locator('.card', { hasText: 'Savdo trendi' }).locator('canvas')
  const isBlue = (canvas: HTMLCanvasElement) => {
    const { data } = canvas.getContext('2d')?.getImageData(0, 0, canvas.width, canvas.height) ?? { data: [] }
    return data.some((red, i) => i % 4 === 0 && red === 0x1b && data[i + 1] === 0x4f && data[i + 2] === 0x9c)
  }
  await expect.poll(() => chart.evaluate(isBlue)).toBe(true)
})

test('a chart whose code does not come leaves the page as it is, and can be asked for again', async ({ page }) => {
  await page.route('**/ChartCanvas*', (route) => route.abort())
  await page.reload()
  const card = page.locator('.card', { hasText: 'Savdo trendi' })
  const retry = card.getByRole('button', { name: 'Qayta urinish' })
  await expect(card.getByText('30.12 · Savdo')).toBeVisible()
  await expect(retry).toBeVisible()
  await page.unroute('**/ChartCanvas*')
  await retry.tap()
  await expect(card.locator('canvas')).toBeVisible()
})

test('a chart whose code does not come in time says so, and is drawn at the next attempt', async ({ page }) => {
  let bringCode = () => {}
  await page.route('**/ChartCanvas*', (route) => {
    bringCode = () => void route.continue()
  })
  await page.clock.install()
  await page.reload()
  const card = page.locator('.card', { hasText: 'Savdo trendi' })
  const retry = card.getByRole('button', { name: 'Qayta urinish' })
  await runUntil(retry)
  bringCode()
  await retry.tap()
  await expect(card.locator('canvas')).toBeVisible()
})

test('a link to a record opens the group that holds it and draws as far as it', async ({ page, kitUrl }) => {
  await page.goto(`${kitUrl}?highlight=430`)
  await expect(page.getByRole('button', { name: /^Bugun/ })).toHaveAttribute('aria-expanded', 'true')
  await expect(page.locator('[data-highlight-id="430"]')).toBeVisible()
  await expect(page.getByRole('button', { name: /qoldi: 19/ })).toBeVisible()
})

test('a picture is shown small, on the whole screen, and taken out again', async ({ page }) => {
  const card = page.locator('.card', { hasText: 'Galereya' })
  const pictures = card.getByRole('button', { name: 'Faktura: ochish' })
  await expect(pictures).toHaveCount(1)
  await card.getByLabel('Galereya').setInputFiles(['public/icon.svg', 'public/icon.svg'])
  await expect(pictures).toHaveCount(3)

  await pictures.last().tap()
  const viewer = page.getByRole('dialog', { name: 'Faktura' })
  await viewer.getByRole('button', { name: 'Kattalashtirish' }).tap()
  await expect(viewer.getByRole('button', { name: 'Kichraytirish' })).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(viewer).toBeHidden()
  await expect(pictures.last()).toBeFocused()

  await card.getByRole('button', { name: "Rasmni o'chirish" }).first().tap()
  await expect(pictures).toHaveCount(2)
})

test('a folded section opens for a field that was refused', async ({ page }) => {
  const amount = page.getByLabel('Qaytarilgan summa')
  await expect(amount).toBeHidden()
  await page.getByRole('button', { name: 'Tekshirish' }).tap()
  await expect(amount).toBeVisible()
  await page.getByRole('button', { name: /^Qaytarib olingan tovar/ }).tap()
  await expect(amount).toBeHidden()
})
