import { expect, test } from './fixtures.ts'

test('the till follows a loan to an employee, his repayment and its deletion', async ({ page, pharmacy, signIn }) => {
  const { client } = pharmacy.manager
  const own = { user_id: pharmacy.employee.id, branch_id: pharmacy.branches[0] }
  await signIn(page, pharmacy.manager, '/sales')
  await expect(page.getByText("Sizda 0 so'm qoldi")).toBeVisible()

  const { data: loan, error } = await client
    .from('employee_loans')
    .insert({ ...own, miqdor: 100_000 })
    .select('id')
    .single()
  expect(error).toBeNull()
  await expect(page.getByText("Sizda -100 000 so'm qoldi")).toBeVisible()

  const repay = (amount: number) => client.from('employee_debt_payments').insert({ ...own, loan_id: loan?.id, amount })
  expect((await repay(40_000)).error).toBeNull()
  await expect(page.getByText("Sizda -60 000 so'm qoldi")).toBeVisible()
  expect((await repay(60_001)).error?.message).toBe("To'lov qarz qoldig'idan katta")
  const { data: left } = await client.from('employee_loans').select('qoldiq, status')
  expect(left).toEqual([{ qoldiq: 60_000, status: 'active' }])

  await client.from('employee_loans').update({ is_deleted: true, delete_reason: 'xato kiritildi' }).eq('id', loan?.id)
  await expect(page.getByText("Sizda 40 000 so'm qoldi")).toBeVisible()

  const toColleague = { user_id: pharmacy.manager.id, branch_id: pharmacy.branches[0], miqdor: 5 }
  expect((await pharmacy.employee.client.from('employee_loans').insert(toColleague)).error?.code).toBe('42501')
})
