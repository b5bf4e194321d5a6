import { type AreaDemo, type BranchDay, dayOfMonth } from './stage.ts'

/** What one employee of a branch has borrowed, and pays back every month. */
const loans: Record<string, { miqdor: number; source: string; sabab: string; monthly: number }> = {
  Chilonzor: { miqdor: 2_000_000, source: 'branch', sabab: 'Farzandining o‘qish to‘lovi', monthly: 400_000 },
  Yunusobod: { miqdor: 1_200_000, source: 'director', sabab: 'Uy ta’miri', monthly: 0 },
  Sergeli: { miqdor: 600_000, source: 'branch', sabab: 'Telefon ta’miri', monthly: 300_000 },
}

async function lendMoney({ isFirst, date, branch, insert, ask }: BranchDay): Promise<void> {
  const found = loans[branch.name]
  const [borrower] = branch.staff
  if (!found || !borrower) return
  const { monthly, ...loan } = found
  const created_by = branch.manager.id
  if (isFirst) {
    await insert(branch.manager, '15:20', 'employee_loans', [
      { ...loan, note: loan.sabab, user_id: borrower.id, branch_id: branch.id, created_by },
    ])
  } else if (monthly > 0 && dayOfMonth(date) === 5) {
    await ask(
      branch.manager,
      '15:20',
      `insert into employee_debt_payments (loan_id, user_id, branch_id, amount, payment_date, created_by)
       select id, user_id, branch_id, $2, $3, $4 from employee_loans where user_id = $1 and qoldiq >= $2`,
      [borrower.id, monthly, date, created_by],
    )
  }
}

export const demo: AreaDemo = { day: [{ time: '15:20', inBranch: lendMoney }] }
