import { expect, test } from './fixtures.ts'

test.use({ permissions: ['microphone'] })

test('a client says that he owes, and can be heard in the credit book', async ({ page, pharmacy, signIn }) => {
  await signIn(page, pharmacy.employee, '/client-debts')
  await page.getByRole('button', { name: 'Yangi qarz yozish' }).click()
  const dialog = page.getByRole('dialog', { name: 'Chiqim — qarz yozish' })
  await dialog.getByRole('textbox', { name: 'Telefon' }).fill('901234567')
  await dialog.getByLabel('Mijoz ismi').fill('Ali Valiyev')
  await dialog.getByLabel("Summa (so'm)").fill('150000')
  await dialog.getByRole('button', { name: '1 hafta' }).click()
  await dialog.getByRole('button', { name: 'Ovoz yozish (bosib turing)' }).hover()
  await page.mouse.down()
  await expect(dialog.getByText(/1\.\ds \/ 60s/)).toBeVisible()
  await page.mouse.up()
  await expect(dialog.getByText(/Ovozli xabar · [12]/)).toBeVisible()
  // An iPhone in a pocket forgets what the note's address stands for: the first tap fails, the next one plays.
  const note = dialog.locator('audio')
  const address = await note.evaluate((sound: HTMLAudioElement) => {
    URL.revokeObjectURL(sound.src)
    sound.load()
    return sound.src
  })
  const listen = dialog.getByRole('button', { name: 'Eshitish' })
  await listen.click()
  await expect(note).not.toHaveAttribute('src', address)
  await listen.click()
  await expect(listen).toHaveAttribute('aria-pressed', 'true')
  await dialog.getByRole('button', { name: 'Saqlash' }).click()
  await expect(dialog).toBeHidden()

  await page.getByRole('button', { name: 'Ali Valiyev', exact: true }).click()
  await page.getByText("Ma'lumot", { exact: true }).click()
  await page.locator('audio[controls]').evaluate((note: HTMLAudioElement) => note.play()) // fails for what is no sound
})
