import { randomUUID } from 'node:crypto'
import type { Person } from './testDatabase.ts'
import type { openPharmacy, Values } from './testPharmacy.ts'

// What the people of a branch do with its money, through the requests of the application. For the random stories of `stories.test.ts`.

/** What a record of each kind does to the second cash. */
export const directions = {
  sale: 1,
  repayment: 1,
  clientPayment: 1,
  expense: -1,
  customerReturn: -1,
  wages: -1,
  loan: -1,
  distributor: -1,
  credit: -1,
}
export type Kind = keyof typeof directions
/** What is typed for a sum: another one, nothing, or the right one in a wrong place. */
export type Typed = number | 'elsewhere'

const bankCash = 500
const reason = 'xato kiritilgan'

export async function openBooks(test: Awaited<ReturnType<typeof openPharmacy>>) {
  const { director } = test
  const branch = await test.newBranch()
  const { manager } = branch
  const aziz = await test.pharmacy.hire('xodim', branch.id)
  const vali = await test.pharmacy.hire('xodim', branch.id, { initial_debt: 100_000 })
  const supplier_id = await test.insert('suppliers', { pharmacy_id: test.pharmacy.id, nom: 'Asklepiy' })

  let now = Date.parse('2026-03-01T09:00:00Z')
  let today = ''
  /** Each request comes a second after the one before. */
  const tick = () => {
    now += 1000
    return `${new Date(now).toISOString().slice(0, 19)}+05:00`
  }
  const ask = <T = Values>(person: Person, sql: string, ...params: unknown[]) => test.ask<T>(person, sql, params, tick())
  /** Who enters: the manager, or the director who puts a mistake right. */
  let author = manager
  const save = (table: string, row: Values) => branch.save(author, table, { created_by: author.id, ...row }, tick())

  const saleOf = (amount: number, typed: Typed) =>
    typed === 'elsewhere' ? { uyga_pul: 0, naxt: bankCash + amount } : { uyga_pul: typed, naxt: bankCash }
  const sourceOf = (typed: Typed) => (typed === 'elsewhere' ? 'director' : 'branch')

  const enter: Record<Kind, (sana: string, miqdor: number, typed: Typed) => Promise<string>> = {
    sale(sana, miqdor, typed) {
      // Two days never take in the same by every figure. If they did, the one left after a deletion would count as the deleted one's correction.
      const humo = Number(sana.slice(-2))
      return branch.save(author, 'sales', { user_id: manager.id, sana, humo, ...saleOf(miqdor, typed) }, tick())
    },
    expense: (sana, miqdor, typed) => save('expenses', { sana, miqdor, turi: 'Transport', source: sourceOf(typed) }),
    customerReturn: (sana, summa) => save('customer_returns', { sana, summa }),
    async wages(sana, miqdor) {
      const wages = { user_id: vali.id, oy: 3, yil: 2026, jami_maosh: miqdor, paid_amount: miqdor, paid_by: author.id }
      const id = await branch.save(author, 'salary_payments', wages, tick())
      await save('expenses', { sana, miqdor, turi: 'Xodim oyligi', client_event_id: id })
      return id
    },
    loan: (day, miqdor, typed) =>
      save('employee_loans', { user_id: aziz.id, miqdor, source: sourceOf(typed), created_at: day + tick().slice(10) }),
    async repayment(day, miqdor, typed) {
      const { id: user_id } = typed === 'elsewhere' ? vali : aziz
      const loans = await ask<{ id: string; qoldiq: number }>(
        manager,
        `select id, qoldiq::float8 from employee_loans
         where user_id = $1 and qoldiq > 0 and not is_deleted and debt_source is distinct from 'kamomad' order by created_at`,
        user_id,
      )
      return repay(user_id, miqdor, loans, day)
    },
    distributor: (sana, miqdor) =>
      branch.save(
        director,
        'supplier_transactions',
        { supplier_id, sana, tur: 'tolov', payment_source: 'uyga', miqdor, created_by: director.id },
        tick(),
      ),
    credit(debt_date, amount) {
      const people = { employee_id: author.id, created_by_employee_id: author.id }
      return branch.save(author, 'client_debts', { client_name: 'Soli', amount, debt_date, due_date: '2026-12-31', ...people }, tick())
    },
    async clientPayment(_, miqdor, typed) {
      const event = randomUUID()
      const method = typed === 'elsewhere' ? 'click' : 'naxt'
      await ask(author, `select apply_client_payment($1, 'n:soli', $2, $3, null, $4)`, branch.id, miqdor, method, event)
      return event
    },
  }

  async function repay(user_id: string, miqdor: number, loans: { id: string; qoldiq: number }[], day = today) {
    const first = randomUUID()
    let rest = miqdor
    const rows = loans.flatMap((loan, i) => {
      const amount = Math.min(rest, loan.qoldiq)
      rest -= amount
      return amount > 0 ? [{ id: i === 0 ? first : randomUUID(), loan_id: loan.id, amount }] : []
    })
    if (rest > 0) throw new Error('Maksimal')
    await ask(
      author,
      `insert into employee_debt_payments (id, loan_id, amount, user_id, branch_id, payment_date, created_by)
       select id, loan_id, amount, $2, $3, $4, $5 from jsonb_to_recordset($1) r (id uuid, loan_id uuid, amount numeric)`,
      JSON.stringify(rows),
      user_id,
      branch.id,
      day,
      author.id,
    )
    return first
  }

  const remove: Record<Kind, string> = {
    sale: `select audit_soft_delete('sales', $1, $2)`,
    expense: `select audit_soft_delete('expenses', $1, $2)`,
    customerReturn: `select audit_soft_delete('customer_returns', $1, $2)`,
    wages: 'select audit_soft_delete_salary($1, $2)',
    loan: 'update employee_loans set is_deleted = true, delete_reason = $2 where id = $1',
    repayment: 'select delete_employee_repayment($1, $2)',
    distributor: `select audit_soft_delete('supplier_transactions', $1, $2)`,
    credit: 'select delete_client_debt($1) where $2::text is not null',
    clientPayment: `select delete_client_debt_payment(part.id) from client_debt_payments first join client_debt_payments part using (branch_id, created_at)
      where first.client_event_id = $1 and $2::text is not null`,
  }

  /** The records that are corrected in their place; of the others the mistake is deleted and entered anew. */
  const correct: Partial<Record<Kind, (id: string, miqdor: number, typed: Typed) => Promise<unknown>>> = {
    sale(id, miqdor, typed) {
      const { uyga_pul, naxt } = saleOf(miqdor, typed)
      return ask(director, 'update sales set uyga_pul = $2, naxt = $3 where id = $1', id, uyga_pul, naxt)
    },
    wages: (id, jami_maosh) => ask(director, 'select audit_edit_salary($1, $2, $3)', id, { jami_maosh, paid_amount: jami_maosh }, reason),
    distributor: (id, miqdor) => ask(director, `select audit_edit('supplier_transactions', $1, $2, $3)`, id, { miqdor }, reason),
  }

  return {
    goTo(day: string) {
      if (day > today) now = Date.parse(`${day}T09:00:00Z`)
      today = day
    },

    /**
     * Enters a record, or corrects the one with this id. Answers the id of the record that stands now, '' when there is none, and null when what
     * was typed is refused.
     */
    async put({ kind, day, amount }: { kind: Kind; day: string; amount: number }, typed: Typed, id?: string): Promise<string | null> {
      const inPlace = correct[kind]
      if (id && inPlace && typed !== 0) {
        await inPlace(id, typed === 'elsewhere' ? amount : typed, typed)
        return id
      }
      const takeBack = () => id && ask(director, remove[kind], id, reason)
      author = id === undefined ? manager : director
      // A client's payments pass to the right debt when that is entered first, as the question before the deletion says.
      if (kind !== 'credit') await takeBack()
      const anew = typed === 0 ? '' : await enter[kind](day, typed === 'elsewhere' ? amount : typed, typed).catch(() => null)
      if (kind === 'credit') await takeBack()
      author = manager
      return anew
    },

    /** Hands over whatever lies open of one kind of money. */
    async handOver(type: string) {
      const open = await ask<{ sana: string }>(
        manager,
        `select sana::text from inkassatsiya_kunlar($1, $2, '2026-03-01', $3) where topshirsa_boladi`,
        branch.id,
        type,
        today,
      )
      if (open.length === 0) return 0
      const days = open.map(({ sana }) => sana)
      const signature = `data:image/png;base64,${randomUUID()}`
      const sql = `select (inkassatsiya_topshir($1, $2, $3, $4, null) ->> 'amount')::float8 as amount`
      return (await ask<{ amount: number }>(manager, sql, branch.id, type, days, signature))[0]?.amount ?? 0
    },

    /** What the books say lies open of one kind of money. */
    async lies(type: string) {
      const sql = `select coalesce(sum(qoldiq), 0)::float8 as open from inkassatsiya_kunlar($1, $2, '2026-03-01', $3) where topshirsa_boladi`
      return (await ask<{ open: number }>(manager, sql, branch.id, type, today))[0]?.open ?? 0
    },

    /** What is short, by day. */
    async shortages(): Promise<Record<string, number>> {
      const sql = 'select sana::text, qolgan_kamomad::float8 as open from kamomad_kunlar($1) order by sana'
      const days = await ask<{ sana: string; open: number }>(director, sql, branch.id)
      return Object.fromEntries(days.map(({ sana, open }) => [sana, open]))
    },

    /** The director decides about a part of each shortage. */
    async decide(source: string, share: number) {
      const action = source === 'note' ? 'not_shortage' : 'fill'
      const told: string[] = []
      for (const [sana, open] of Object.entries(await this.shortages())) {
        const amount = Math.ceil(open * share)
        const [from, debtor] = [source === 'note' ? null : source, source === 'xodim_qarzi' ? aziz.id : null]
        await ask(director, `select kamomad_submit($1, $2, $3, $4, $5, $6, 'x')`, branch.id, sana, action, amount, from, debtor)
        told.push(`${sana}: ${amount} of ${open}`)
      }
      return told.join(', ')
    },

    /** Aziz pays back of what he owes for shortages. Answers how much. */
    async repayShortage(most: number) {
      const debts = await ask<{ id: string; qoldiq: number }>(
        manager,
        `select id, qoldiq::float8 from employee_loans where user_id = $1 and qoldiq > 0 and not is_deleted and debt_source = 'kamomad' order by created_at`,
        aziz.id,
      )
      const amount = Math.min(
        most,
        debts.reduce((sum, { qoldiq }) => sum + qoldiq, 0),
      )
      if (amount > 0) await repay(aziz.id, amount, debts)
      return amount
    },

    /** All that follows from the records. */
    async figures() {
      const [figures] = await test.stored(
        `select
          (select current_balance::float8 from cash_ledger_balances where branch_id = $1) as till,
          (select current_balance::float8 from branch_assets where branch_id = $1) as reserve,
          array(select concat_ws(' ', payment_type, sum(amount)) from cash_collections where branch_id = $1 group by payment_type having sum(amount) > 0 order by 1) as handed_over,
          array( -- less what has to be given back of a shortage
            select concat_ws(' ', user_id = $2, coalesce(debt_source, source), sum(owed))
            from (
              select l.*, case debt_source when 'kamomad' then coalesce(a.stands_for, 0) - miqdor + qoldiq else qoldiq end as owed
              from employee_loans l left join kamomad_actions a on a.id = l.id
              where l.branch_id = $1 and not is_deleted
            ) loans
            group by user_id = $2, coalesce(debt_source, source) having sum(owed) <> 0 order by 1
          ) as staff_owes,
          (select sum(remaining_amount)::float8 from client_debts where branch_id = $1) as clients_owe,
          (select sum(jami_maosh)::float8 from salary_payments where branch_id = $1 and not is_deleted) as wages,
          (select sum(amount)::float8 from cash_ledger where branch_id = $1 and category = 'shortage_fill' and reversed_at is null and reversal_of_id is null) as filled`,
        [branch.id, aziz.id],
      )
      return { ...figures, short: await this.shortages() }
    },

    /** Computes everything anew that follows from the records. */
    async countAnew() {
      await test.stored(`select app.correct_hand_overs($1, '-infinity')`, [branch.id])
      await test.stored(`select app.correct_shortages($1, '-infinity')`, [branch.id])
    },
  }
}
