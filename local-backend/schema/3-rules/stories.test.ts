import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { seededRandom } from '../../demo/random.ts'
import type { Person } from '../../testDatabase.ts'
import { openPharmacy } from '../../testPharmacy.ts'

const seeds = process.env.SEED ? [process.env.SEED] : Array.from({ length: Number(process.env.STORIES ?? 5) }, (_, i) => String(i + Number(process.env.FROM ?? 0)))

let test: Awaited<ReturnType<typeof openPharmacy>>
beforeAll(async () => {
  test = await openPharmacy()
})
afterAll(() => test.close())

/** What a record of each kind does to the second cash. */
const directions = { sale: 1, expense: -1, return: -1, wages: -1, loan: -1, repayment: 1, distributor: -1, credit: -1, clientPayment: 1 }
type Kind = keyof typeof directions
type RecordOf = { no: number; kind: Kind; day: string; amount: number }
type Step = { day: string } & (
  | { enter: RecordOf; typed: number }
  | { correct: RecordOf; to: number }
  | { handOver: string }
  | { decide: string }
)
type Story = { seed: string; isRich: boolean; steps: Step[] }

const dayOf = (evening: number) => `2026-03-${String(2 + evening).padStart(2, '0')}`

function tell(seed: string): Story {
  const { chance, pick, whole } = seededRandom(`story ${seed}`)
  const isRich = process.env.RICH ? process.env.RICH === '1' : chance(60)
  const steps: Step[] = []
  const wrong = new Map<RecordOf, number>()
  const only = process.env.KINDS?.split(',')
  const kindsOfDay = (Object.keys(directions) as Kind[]).filter((kind) => kind !== 'sale' && (!only || only.includes(kind)))
  let no = 0
  let drawer = 0
  let owedByAziz = 0
  let owedByClient = 0
  const enter = (day: string, kind: Kind, amount: number) => {
    const record = { no: no++, kind, day, amount }
    const slips = [amount * 10, Math.round(amount / 10), amount + 10]
    // Entered anew after the sale, a payment belongs to the next day: that one may be short instead.
    const mayBeWrong = isRich || ['sale', 'wages', 'distributor'].includes(kind)
    const typed = mayBeWrong && chance(35) ? pick(kind === 'loan' || kind === 'credit' ? [amount * 10, amount + 10] : slips) : amount
    steps.push({ day, enter: record, typed })
    if (typed !== amount) wrong.set(record, typed)
    drawer += directions[kind] * amount
  }
  const correct = (day: string) => {
    const record = pick([...wrong.keys()])
    const to = chance(60) ? record.amount : pick([isRich || record.kind === 'sale' ? 0 : 5, record.amount * 10, record.amount + 20])
    steps.push({ day, correct: record, to })
    if (to === record.amount) wrong.delete(record)
    else wrong.set(record, to)
  }
  for (let evening = 0; evening < Number(process.env.EVENINGS ?? 5); evening++) {
    const day = dayOf(evening)
    for (let count = whole(0, 3); count > 0; count--) {
      if (wrong.size > 0 && chance(50)) correct(day)
      const kind = pick(kindsOfDay)
      let amount = 10 * whole(1, 30)
      if (kind === 'repayment') amount = Math.min(amount, owedByAziz)
      if (kind === 'clientPayment') amount = Math.min(amount, owedByClient)
      if (isRich && directions[kind] < 0) amount = Math.min(amount, drawer)
      if (amount <= 0) continue
      if (kind === 'loan') owedByAziz += amount
      if (kind === 'repayment') owedByAziz -= amount
      if (kind === 'credit') owedByClient += amount
      if (kind === 'clientPayment') owedByClient -= amount
      enter(day, kind, amount)
    }
    if (wrong.size > 0 && chance(50)) correct(day)
    enter(day, 'sale', 10 * whole(isRich ? 20 : 1, 40))
    if (wrong.size > 0 && chance(30)) correct(day)
    if (chance(60)) steps.push({ day, decide: pick(['xodim_qarzi', 'direktor', 'filial']) })
    if (wrong.size > 0 && chance(30)) correct(day)
    if (chance(60)) {
      steps.push({ day, handOver: 'uyga_pul' })
      drawer = 0
    }
    if (wrong.size > 0 && chance(30)) correct(day)
  }
  return { seed, isRich, steps }
}

const signature = 'data:image/png;base64,iVBORw0KGgo='

async function live(story: Story, slips: boolean) {
  const branch = await test.newBranch()
  const { manager } = branch
  const { director } = test
  const [aziz, vali] = [await test.pharmacy.hire('xodim', branch.id), await test.pharmacy.hire('xodim', branch.id)]
  const supplier_id = await test.insert('suppliers', { pharmacy_id: test.pharmacy.id, nom: 'Asklepiy' })
  const log: string[] = []
  let now = ''
  const ask = <T = Record<string, unknown>>(person: Person, sql: string, params: unknown[] = []) => test.ask<T>(person, sql, params, now)
  const save = (table: string, row: Record<string, unknown>, person = manager) => branch.save(person, table, row, now)

  const enter: Record<Kind, (day: string, amount: number) => Promise<string>> = {
    sale: (sana, uyga_pul) => save('sales', { user_id: manager.id, sana, uyga_pul, naxt: 500 }),
    expense: (sana, miqdor) => save('expenses', { sana, miqdor, turi: 'Transport', created_by: manager.id }),
    return: (sana, summa) => save('customer_returns', { sana, summa, created_by: manager.id }),
    wages: async (sana, miqdor) => {
      const wages = { user_id: vali.id, oy: 3, yil: 2026, jami_maosh: miqdor, paid_amount: miqdor, paid_by: manager.id }
      const id = await save('salary_payments', wages)
      const expense_id = await save('expenses', { sana, miqdor, turi: 'Xodim oyligi', created_by: manager.id, client_event_id: id })
      await ask(manager, 'update salary_payments set expense_id = $2 where id = $1', [id, expense_id])
      return id
    },
    loan: (_, miqdor) => save('employee_loans', { user_id: aziz.id, miqdor, created_by: manager.id }),
    repayment: async (payment_date, amount) => {
      const loans = await ask<{ id: string; qoldiq: number }>(
        manager,
        `select id, qoldiq::float8 from employee_loans where user_id = $1 and qoldiq > 0 and not is_deleted and debt_source is null order by created_at`,
        [aziz.id],
      )
      const id = randomUUID()
      let rest = amount
      const rows = loans.flatMap((loan) => {
        const part = Math.min(rest, loan.qoldiq)
        rest -= part
        return part > 0 ? [{ id: part === amount || loan === loans[0] ? id : randomUUID(), loan_id: loan.id, amount: part }] : []
      })
      if (rest > 0) throw new Error('Maksimal')
      await ask(
        manager,
        `insert into employee_debt_payments (id, loan_id, amount, user_id, branch_id, payment_date, created_by)
         select r.id, r.loan_id, r.amount, $2, $3, $4, $5 from jsonb_to_recordset($1) r (id uuid, loan_id uuid, amount numeric)`,
        [JSON.stringify(rows), aziz.id, branch.id, payment_date, manager.id],
      )
      return id
    },
    distributor: (sana, miqdor) =>
      save('supplier_transactions', { supplier_id, sana, tur: 'tolov', payment_source: 'uyga', miqdor, created_by: director.id }, director),
    credit: (debt_date, amount) =>
      save('client_debts', {
        client_name: 'Soli',
        amount,
        remaining_amount: amount,
        debt_date,
        due_date: '2026-12-31',
        employee_id: manager.id,
        created_by_employee_id: manager.id,
      }),
    clientPayment: async (_, amount) => {
      const event = randomUUID()
      await ask(manager, `select apply_client_payment($1, 'n:soli', $2, 'naxt', null, $3)`, [branch.id, amount, event])
      const [row] = await test.stored<{ id: string }>('select id from client_debt_payments where client_event_id = $1', [event])
      return row?.id ?? ''
    },
  }
  const anew = { expense: 1, return: 1, loan: 1, repayment: 1, credit: 1, clientPayment: 1 }
  const remove = (kind: Kind, id: string) => {
    const why = 'xato kiritilgan'
    if (kind === 'wages') return ask(director, 'select audit_soft_delete_salary($1, $2)', [id, why])
    if (kind === 'loan')
      return ask(director, 'update employee_loans set is_deleted = true, deleted_at = $3, delete_reason = $2 where id = $1', [id, why, now])
    if (kind === 'repayment') return ask(director, 'select delete_employee_repayment($1, $2)', [id, why])
    if (kind === 'credit') return ask(director, 'select delete_client_debt($1)', [id])
    if (kind === 'clientPayment') return ask(director, 'select delete_client_debt_payment($1)', [id])
    const tables = { sale: 'sales', expense: 'expenses', return: 'customer_returns', distributor: 'supplier_transactions' }
    return ask(director, 'select audit_soft_delete($1, $2, $3)', [tables[kind], id, why])
  }
  const change = (kind: Kind, id: string, amount: number) => {
    if (kind === 'sale') return ask(director, 'update sales set uyga_pul = $2 where id = $1', [id, amount])
    if (kind === 'wages')
      return ask(director, `select audit_edit_salary($1, $2, 'xato kiritilgan')`, [id, JSON.stringify({ jami_maosh: amount, paid_amount: amount })])
    return ask(director, `select audit_edit('supplier_transactions', $1, $2, 'xato kiritilgan')`, [id, JSON.stringify({ miqdor: amount })])
  }

  const stands = new Map<RecordOf, { id: string; amount: number }>()
  async function put(record: RecordOf, amount: number) {
    const { kind, day } = record
    const before = stands.get(record)
    if (before?.amount === amount) return
    if (before && before.amount > 0 && amount > 0 && !(kind in anew)) await change(kind, before.id, amount)
    else {
      if (before && before.amount > 0) await remove(kind, before.id)
      if (before) stands.set(record, { id: '', amount: 0 })
      if (amount > 0) {
        tick(1)
        const id = await enter[kind](kind === 'sale' ? day : now.slice(0, 10), amount)
        stands.set(record, { id, amount })
        return
      }
    }
    stands.set(record, { id: before?.id ?? '', amount })
  }
  let minute = 0
  let today = ''
  function tick(seconds = 60) {
    minute += seconds
    const t = new Date(Date.parse(`${today}T09:00:00Z`) + minute * 1000).toISOString().slice(0, 19)
    now = `${t}+05:00`
  }
  async function correctAll(isWorthIt: (error: number) => boolean, kinds: object = directions) {
    const wrong = [...stands].filter(([record, { amount }]) => record.amount !== amount && record.kind in kinds)
    const error = wrong.reduce((sum, [record, { amount }]) => sum + directions[record.kind] * (amount - record.amount), 0)
    if (!isWorthIt(error)) return
    for (const [record] of wrong) {
      tick(1)
      await put(record, record.amount)
      log.push(`  ${record.kind}${record.no} put right: ${record.amount}`)
    }
  }
  async function handOver(type: string, until: string) {
    const open = await ask<{ sana: string }>(
      manager,
      `select sana::text from inkassatsiya_kunlar($1, $2, '2026-03-01', $3) where topshirsa_boladi`,
      [branch.id, type, until],
    )
    if (open.length === 0) return
    const [row] = await ask<{ r: { amount: number } }>(manager, 'select inkassatsiya_topshir($1, $2, $3, $4, null) as r', [
      branch.id,
      type,
      open.map(({ sana }) => sana),
      `${signature}${now}`,
    ])
    log.push(`${until} handed over ${row?.r.amount}`)
  }
  async function decide(source: string) {
    const short = await ask<{ sana: string; open: number }>(director, 'select sana::text, qolgan_kamomad::float8 as open from kamomad_kunlar($1) order by sana', [
      branch.id,
    ])
    for (const { sana, open } of short) {
      tick(1)
      await ask(director, `select kamomad_submit($1, $2, 'fill', $3, $4, $5, 'x')`, [branch.id, sana, open, source, source === 'xodim_qarzi' ? aziz.id : null])
      log.push(`${today} decided ${sana}: ${open} ${source}`)
    }
  }

  for (const step of story.steps) {
    if (step.day !== today) minute = 0
    today = step.day
    tick()
    try {
      if ('enter' in step) {
        const amount = slips ? step.typed : step.enter.amount
        // A slip that is refused is typed right.
        await put(step.enter, amount).catch(() => put(step.enter, step.enter.amount))
        if (!stands.has(step.enter)) stands.set(step.enter, { id: '', amount: 0 })
        log.push(`${step.day} ${step.enter.kind}${step.enter.no} ${amount}${amount !== step.enter.amount ? ` instead of ${step.enter.amount}` : ''}`)
      } else if ('correct' in step) {
        if (slips && stands.has(step.correct)) {
          await put(step.correct, step.to).catch(() => put(step.correct, step.correct.amount))
          log.push(`${step.day} ${step.correct.kind}${step.correct.no} corrected to ${step.to}`)
        }
      } else if ('handOver' in step) {
        await correctAll((error) => error < 0)
        tick(1)
        await handOver(step.handOver, step.day)
      } else {
        if (!story.isRich) await correctAll((error) => error > 0)
        await decide(step.decide)
      }
    } catch (error) {
      throw new Error(`${log.join('\n')}\n${JSON.stringify(step)}: ${(error as Error).message}`)
    }
  }
  today = '2026-03-25'
  minute = 0
  tick()
  await correctAll(() => true)
  tick()
  await decide('xodim_qarzi')
  tick()
  await handOver('uyga_pul', today)
  await handOver('naxt', today)

  const one = async (sql: string, ...more: unknown[]) => (await test.stored<{ r: unknown }>(`select coalesce((${sql})::text, '0') as r`, [branch.id, ...more]))[0]?.r
  const end = async () => ({
    till: await one('select current_balance from cash_ledger_balances where branch_id = $1'),
    reserve: await one('select current_balance from branch_assets where branch_id = $1'),
    handed: await one(`select jsonb_object_agg(payment_type, total) from (select payment_type, sum(amount) as total from cash_collections where branch_id = $1 group by 1) t`),
    filled: await one(`select sum(amount) from cash_ledger where branch_id = $1 and category = 'shortage_fill' and reversed_at is null and reversal_of_id is null`),
    owedForShortages: await one(`select sum(qoldiq) from employee_loans where branch_id = $1 and debt_source = 'kamomad' and not is_deleted`),
    owed: await one(`select sum(qoldiq) from employee_loans where branch_id = $1 and debt_source is null and not is_deleted`),
    clients: await one(`select sum(remaining_amount) from client_debts where branch_id = $1`),
    wages: await one(`select sum(jami_maosh) from salary_payments where branch_id = $1 and not is_deleted`),
    open: (await ask(manager, 'select sana::text, qolgan_kamomad::float8 as open from kamomad_kunlar($1)', [branch.id])),
  })
  const result = await end()
  if (slips) {
    const everything = '00000000-0000-0000-0000-000000000000'
    await test.stored(`select app.correct_hand_overs($1, type, $2) from unnest(array['uyga_pul', 'naxt']) type`, [branch.id, everything])
    await test.stored(`select app.correct_shortages($1, '-infinity')`, [branch.id])
    expect(await end(), `${log.join('\n')}\ncounted anew`).toEqual(result)
  }
  return { log, result }
}

const same = async (story: Story) => {
  const right = await live(story, false)
  const lived = await live(story, true)
  const isSame = JSON.stringify(right.result) === JSON.stringify(lived.result)
  return { isSame, right, lived }
}

const attempt = async (story: Story): Promise<string> => {
  try {
    const { isSame, right, lived } = await same(story)
    return isSame ? '' : `RIGHT\n${right.log.join('\n')}\n${JSON.stringify(right.result)}\nLIVED\n${lived.log.join('\n')}\n${JSON.stringify(lived.result)}`
  } catch (error) {
    return `ERROR ${(error as Error).message}`
  }
}

let count = 0
it.each(seeds)('story %s', async (seed) => {
  if (process.env.VACUUM && count++ % Number(process.env.VACUUM) === 0) await test.stored('vacuum analyze')
  let story = tell(seed)
  let failure = await attempt(story)
  if (!failure) return
  const kindOf = (text: string) => text.startsWith('ERROR')
  if (process.env.SHRINK !== '0')
    for (let removed = true, size = 8; removed || size > 1; size = Math.max(1, size / 2)) {
      removed = false
      for (let i = story.steps.length - size; i > -size; i -= size) {
        const smaller = { ...story, steps: story.steps.toSpliced(Math.max(i, 0), size) }
        const result = await attempt(smaller)
        if (result && kindOf(result) === kindOf(failure)) {
          story = smaller
          failure = result
          removed = true
        }
      }
    }
  throw new Error(`seed ${seed} rich ${story.isRich}\n${failure}`)
}, 600_000)
