import { today } from './days.ts'
import { expect, test } from './fixtures.ts'
import { workOn } from './steps.ts'

test('a day in two parts is one day; who is frozen reads why', async ({ page, browser, backend, pharmacy, signIn }) => {
  const { employee, director, branches } = pharmacy
  await backend.database.owner.query(
    `insert into attendance (pharmacy_id, user_id, branch_id, keldim_vaqt, ketdim_vaqt)
     select $1, $2, $3, ($4 || 'T' || f || '+05:00')::timestamptz, ($4 || 'T' || t || '+05:00')::timestamptz
     from (values ('13:00', '18:00'), ('09:20', '12:00')) as stays (f, t)`,
    [pharmacy.id, employee.id, branches[0], today()],
  )
  await workOn(backend, [today()])
  const { data: profile } = await director.client.from('profiles').select('id, ism').eq('user_id', employee.id).single()
  await signIn(page, director)
  await page.goto('/users') // its list counts as fresh for half an hour
  await page.getByRole('button', { name: profile?.ism, exact: true }).click()
  await expect(page.getByRole('button', { name: 'Muzlatish' })).toBeVisible() // the list stays until the profile's code is here
  const figure = (label: string) => page.locator('dl > div').filter({ has: page.getByText(label, { exact: true }) })
  await expect(figure('Ish vaqti')).toContainText('7s 40d')
  await expect(figure('Keldi')).toContainText('09:20')
  await expect(figure('Kechikish').first()).toContainText('20 min')
  await expect(figure('Ishlangan kunlar')).toContainText('1')

  await page.getByRole('button', { name: 'Muzlatish' }).click()
  const dialog = page.getByRole('dialog', { name: 'Xodimni muzlatish' })
  await dialog.getByRole('textbox').fill("Uzoq ta'til")
  await dialog.getByRole('button', { name: '🧊 Muzlatish' }).click()
  await expect(page.getByText('Bajarildi')).toBeVisible()
  await expect(page.getByText('MUZLATILGAN XODIM')).toBeVisible()
  await page.getByRole('button', { name: 'Orqaga' }).click()
  await expect(page.getByText('🧊 Muzlatilgan')).toBeVisible()

  const employeesPage = await browser.newPage()
  await signIn(employeesPage, employee)
  await expect(employeesPage.getByText('Profil muzlatilgan')).toBeVisible()
  await expect(employeesPage.getByText("Sabab: Uzoq ta'til")).toBeVisible()
  await employeesPage.close()
})

test('somebody is deleted only after three answers, and his page knows it', async ({ page, pharmacy, signIn }) => {
  const { employee, director } = pharmacy
  const { data: profile } = await director.client.from('profiles').select('id').eq('user_id', employee.id).single()
  await signIn(page, director, `/employee/${profile?.id}`)
  await page.getByRole('button', { name: "Butunlay o'chirish" }).click()
  await page.getByRole('button', { name: 'Davom etish' }).click()
  await page.getByRole('button', { name: 'Tushundim' }).click()
  const remove = page.getByRole('dialog').getByRole('button', { name: "O'chirish" })
  await page.getByPlaceholder('DELETE').fill('DELETE ')
  await expect(remove).toBeDisabled()
  await page.getByPlaceholder('DELETE').fill('DELETE')
  await remove.click()
  await expect(page.getByText('Xodim topilmadi')).toBeVisible()
})

test('a manager sees his own people, and nobody of another branch; what cannot be read is no zero', async ({
  page,
  backend,
  pharmacy,
  signIn,
}) => {
  const { employee, manager, branches } = pharmacy
  const { data: profile } = await manager.client.from('profiles').select('id').eq('user_id', employee.id).single()
  await page.route('**/rest/v1/employee_loans*', (route) => route.fulfill({ status: 400, json: { code: '42501', message: 'no' } }))
  await signIn(page, manager, `/employee/${profile?.id}`)
  await expect(page.getByText("Ma'lumot yuklanmadi")).toBeVisible()
  await expect(page.getByText('Bugungi holat')).toBeHidden()
  await page.unroute('**/rest/v1/employee_loans*')
  await page.getByRole('button', { name: 'Qayta urinish' }).click()
  await expect(page.getByText('Bugungi holat')).toBeVisible()
  await expect(page.getByText('Xodim holati')).toBeHidden()

  await backend.database.owner.query('update profiles set branch_id = $2 where user_id = $1', [employee.id, branches[1]])
  await page.reload()
  await expect(page.getByText("Bu profilni ko'rishga ruxsatingiz yo'q")).toBeVisible()
})
