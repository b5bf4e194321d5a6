import { expect } from '@playwright/test'
import { test } from './kitPage.ts'

test.use({ viewport: { width: 360, height: 640 } })

test('a small phone with a large font shows every text and control whole, and a closed dialog gives the focus back', async ({ page }) => {
  await page.getByRole('radio', { name: 'Katta' }).tap()
  expect(await page.evaluate(findFaults)).toEqual([])

  const openers = [
    page.getByRole('button', { name: 'To‘lov', exact: true }),
    page.getByRole('button', { name: 'Savol' }),
    page.getByRole('button', { name: 'Filtrlar', exact: true }),
    page.getByRole('button', { name: 'Filtrlar · 1' }),
    page.getByRole('combobox', { name: 'Distribyutor' }),
    page.getByRole('button', { name: "Xarajatni o'chirish" }),
  ]
  for (const opener of openers) {
    await opener.tap()
    await expect(page.locator('[role$="dialog"]')).toBeVisible()
    await page.keyboard.press('Escape')
    await expect(opener).toBeFocused()
  }

  await page.getByRole('link', { name: 'Butun sahifa' }).tap()
  await expect(page.getByText("Distribyutorlar ro'yxati")).toBeVisible()
  expect(await page.evaluate(findFaults)).toEqual([])
})

test('the keyboard covers neither the field that had the focus before it came, nor the buttons', async ({ page }) => {
  await page.getByRole('button', { name: "Xarajatni o'chirish" }).tap()
  const reason = page.getByLabel('Sabab *')
  await expect(reason).toBeFocused()
  await page.setViewportSize({ width: 360, height: 340 })
  const confirm = page.getByRole('dialog').getByRole('button', { name: "O'chirish" })
  await expect(confirm).toBeInViewport({ ratio: 1 })
  await expect
    .poll(async () => {
      const [field, button] = await Promise.all([reason.boundingBox(), confirm.boundingBox()])
      return field && button && field.y > 0 && field.y + field.height < button.y
    })
    .toBe(true)
})

/** Texts wider than their box, amounts cut off, controls that overlap or are too small for a finger. Runs in the page. */
function findFaults(): string[] {
  const faults: string[] = []
  const isShown = (element: Element) =>
    element.checkVisibility({ contentVisibilityAuto: true, opacityProperty: true }) && !element.closest('.sr-only')
  const scrolls = (element: Element) => ['auto', 'scroll'].includes(getComputedStyle(element).overflowX)

  const texts = document.createTreeWalker(document.querySelector('main') as Element, NodeFilter.SHOW_TEXT)
  const range = document.createRange()
  while (texts.nextNode()) {
    const text = texts.currentNode as Text
    if (!text.data.trim() || !isShown(text.parentElement as Element)) continue
    range.selectNodeContents(text)
    const { left, right } = range.getBoundingClientRect()
    for (let box = text.parentElement; box && box !== document.body; box = box.parentElement) {
      const { display, textOverflow } = getComputedStyle(box)
      if (textOverflow === 'ellipsis' || scrolls(box)) break
      const edge = box.getBoundingClientRect()
      if (display === 'inline' || display === 'contents' || (left > edge.left - 1 && right < edge.right + 1)) continue
      faults.push(`leaves its box: ${text.data}`)
      break
    }
  }

  const controls = [...document.querySelectorAll<HTMLElement>('main :is(button, a, input, textarea)')]
    .filter((control) => isShown(control) && !control.closest('.sticky, .chip-row-sticky, .action-bar'))
    .map((control) => ({ control, name: control.ariaLabel || control.textContent || control.id, seen: seenPart(control) }))
  for (const [position, { control, name, seen }] of controls.entries()) {
    if (control instanceof HTMLInputElement && control.inputMode === 'numeric' && control.scrollWidth > control.clientWidth)
      faults.push(`cuts its amount: ${name}`)
    const touched = (control.matches('[type=radio], [type=checkbox]') && control.closest('label')) || control
    const { width, height } = touched.getBoundingClientRect()
    const reach = getComputedStyle(touched, '::after') // makes some of them larger than they look
    if (Math.max(height, Number.parseFloat(reach.height) || 0) < 43.5 || Math.max(width, Number.parseFloat(reach.width) || 0) < 39.5)
      faults.push(`too small: ${name} ${width} × ${height}`)
    for (const other of controls.slice(position + 1)) {
      const across = Math.min(seen.right, other.seen.right) - Math.max(seen.left, other.seen.left)
      const down = Math.min(seen.bottom, other.seen.bottom) - Math.max(seen.top, other.seen.top)
      if (across > 1 && down > 1 && !control.contains(other.control) && getComputedStyle(other.control).position !== 'absolute')
        faults.push(`overlap: ${name} / ${other.name}`)
    }
  }
  return faults

  function seenPart(control: Element) {
    let { left, right, top, bottom } = control.getBoundingClientRect()
    for (let box = control.parentElement; box && box !== document.body; box = box.parentElement) {
      if (getComputedStyle(box).overflowY === 'visible') continue
      const edge = box.getBoundingClientRect()
      left = Math.max(left, edge.left)
      right = Math.min(right, edge.right)
      top = Math.max(top, edge.top)
      bottom = Math.min(bottom, edge.bottom)
    }
    return { left, right, top, bottom }
  }
}
