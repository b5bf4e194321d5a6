import { randomUUID } from 'node:crypto'
import { type AreaDemo, type BranchDay, type Day, dateAfter, dayOfMonth, type Person } from './stage.ts'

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

/** They still wait for the wages of their last cycle. */
const unpaid = ['jasur', 'shahzod']

type OpenCycle = {
  id: string
  user_id: string
  branch_id: string
  username: string
  ism: string
  label: string
  oy: number
  yil: number
  base: number
  paid: number
  loan_id: string | null
  loan: number
}

const openCycles = `
  select c.id, c.user_id, p.branch_id, username, ism, extract(month from cycle_start)::int as oy, extract(year from cycle_start)::int as yil,
    cycle_no || '-davr · ' || to_char(cycle_start, 'DD.MM') || '–' || to_char(cycle_end, 'DD.MM.YYYY') as label, base_salary::int as base,
    (select coalesce(sum(jami_maosh), 0)::int from salary_payments where cycle_id = c.id and not is_deleted) as paid,
    loan.id as loan_id, coalesce(loan.qoldiq, 0)::int as loan
  from salary_cycles c join profiles p using (user_id)
  left join employee_loans loan on loan.user_id = c.user_id and loan.source = 'director' and loan.qoldiq > 0
  where not c.is_deleted and not marked_paid`

/** Pays a part of a cycle as the payer's phone would, and withholds some of it for the employee's loan. */
async function pay({ date, insert }: Day, payer: Person, time: string, cycle: OpenCycle, amount: number, source: string, withheld = 0) {
  const { user_id, branch_id, oy, yil, loan_id, label } = cycle
  const id = randomUUID()
  const amounts = { baza_maosh: cycle.base, jami_maosh: amount, loan_deduction: withheld, paid_amount: amount - withheld }
  const payment_type = cycle.paid + amount < cycle.base ? 'avans' : 'oylik'
  const payment = { id, user_id, branch_id, oy, yil, cycle_id: cycle.id, payment_type, ...amounts, bonus: 0, jarima: 0, paid_by: payer.id }
  await insert(payer, time, 'salary_payments', [{ ...payment, loan_id: withheld > 0 ? loan_id : null }])
  const expense = { branch_id, miqdor: amount, turi: 'Xodim oyligi', sabab: `${cycle.ism} — ${label} oylik`, sana: date, source }
  await insert(payer, time, 'expenses', [{ id: randomUUID(), ...expense, created_by: payer.id, client_event_id: id }])
  if (withheld === 0) return
  const repayment = { id, loan_id, user_id, branch_id, amount: withheld, payment_date: date, created_by: payer.id }
  await insert(payer, time, 'employee_debt_payments', [{ ...repayment, note: `${label} oylikdan ushlab qolindi` }])
}

/** The staff were hired long before the first day: what is older was paid without the application. */
async function closeOldCycles({ isFirst, date, director, ask }: Day): Promise<void> {
  if (!isFirst) return
  await ask(director, '09:40', 'select salary_board(null)')
  await ask(director, '09:40', 'select mark_cycles_paid(array(select id from salary_cycles where cycle_end < $1), true, $2)', [
    date,
    'Dastur o‘rnatilguncha to‘langan',
  ])
}

/** Wages come out of the director's money on the day after a cycle: no till could pay them out of one day's takings. */
async function payWages(day: Day): Promise<void> {
  const { date, firstDay, director, ask } = day
  const yesterday = dateAfter(date, -1)
  await ask(
    director,
    '10:40',
    `select mark_cycles_paid(array(
       select c.id from salary_cycles c join profiles using (user_id) where cycle_end = $1 and employee_status = 'frozen'
     ), true, 'Ta’tilda')`,
    [yesterday],
  )
  const ended = await ask<OpenCycle>(director, '10:40', `${openCycles} and cycle_end = $1 order by username`, [yesterday])
  for (const cycle of ended) {
    const isOpen = unpaid.includes(cycle.username) && yesterday >= dateAfter(firstDay, 61)
    if (!isOpen) await pay(day, director, '10:40', cycle, cycle.base - cycle.paid, 'director', Math.min(cycle.loan, 300_000))
  }
  if (ended.length > 0) await ask(director, '10:45', 'select salary_board(null)') // begins the next cycles
}

async function payAdvance(day: BranchDay): Promise<void> {
  const { date, branch, ask } = day
  const found = await ask<OpenCycle>(branch.manager, '12:20', `${openCycles} and c.user_id = $1 and cycle_start = $2`, [
    branch.staff[0]?.id,
    dateAfter(date, -14),
  ])
  for (const cycle of found) await pay(day, branch.manager, '12:20', cycle, 500_000, 'branch')
}

/** By the day of the month. */
const awards: Record<number, { place: number; amount: number; note: string }> = {
  1: { place: 0, amount: 150_000, note: 'Mijozlardan eng ko‘p minnatdorchilik' },
  8: { place: -1, amount: 200_000, note: 'Oyning eng yaxshi sotuvchisi' },
}

async function giveBonus({ date, branch, director, insert }: BranchDay): Promise<void> {
  const award = awards[dayOfMonth(date)]
  const employee = award && branch.staff.at(award.place)
  if (!employee) return
  const { amount, note } = award
  const client_event_id = randomUUID()
  const bonus = { id: randomUUID(), user_id: employee.id, branch_id: branch.id, amount, note, given_by: director.id, client_event_id }
  await insert(director, '11:30', 'employee_bonuses', [bonus])
  const expense = {
    branch_id: branch.id,
    miqdor: amount,
    turi: 'Bonus',
    sabab: `${employee.name} — ${note}`,
    sana: date,
    source: 'director',
  }
  await insert(director, '11:30', 'expenses', [{ id: randomUUID(), ...expense, created_by: director.id, client_event_id }])
}

export const demo: AreaDemo = {
  day: [
    { time: '09:40', inPharmacy: closeOldCycles },
    { time: '10:40', inPharmacy: payWages },
    { time: '11:30', inBranch: giveBonus },
    { time: '12:20', inBranch: payAdvance },
    { time: '15:20', inBranch: lendMoney },
  ],
}
