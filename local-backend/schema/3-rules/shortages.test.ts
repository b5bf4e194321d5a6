import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest'
import type { Person } from '../../testDatabase.ts'
import { day, type LedgerBranch, noon, opening, openPharmacy, type Values } from '../../testPharmacy.ts'

let test: Awaited<ReturnType<typeof openPharmacy>>
let branch: LedgerBranch

beforeAll(async () => {
  test = await openPharmacy()
})
beforeEach(async () => {
  branch = await test.newBranch()
})
afterAll(() => test.close())

/** 100 more went out of the second cash than came in. */
async function fallShort() {
  await branch.save(branch.manager, 'expenses', { sana: day, miqdor: 400, turi: 'Transport' })
  return branch.saveSale({ naxt: 1000, uyga_pul: 300 })
}

type Resolution = { branch?: string; action?: string; amount?: number | null; source?: string | null; employee?: string; note?: string }

async function submit(person: Person, { branch: id, action = 'fill', amount = 60, source = 'filial', employee, note }: Resolution = {}) {
  const values = [id ?? branch.id, day, action, amount, action === 'fill' ? source : null, employee ?? null, note ?? null]
  const [row] = await test.ask<{ id: string }>(person, 'select kamomad_submit($1, $2, $3, $4, $5, $6, $7) as id', values, noon)
  return row?.id ?? ''
}
const approve = (id: string, person = test.director) => test.ask(person, 'select kamomad_decide($1, true)', [id], noon)
const reject = (id: string, reason = 'Avval hujjat') => test.ask(test.director, 'select kamomad_decide($1, false, $2)', [id, reason], noon)

/** "remains open waiting" of each short day. */
async function shortages(person: Person = branch.manager, asked: string | null = branch.id) {
  const sql = `select concat_ws(' ', kun_qoldigi, qolgan_kamomad, kutilmoqda) as row from kamomad_kunlar($1) order by sana`
  return (await test.ask<{ row: string }>(person, sql, [asked], noon)).map(({ row }) => row)
}

const tooMuch = { message: 'Summa qolgan kamomaddan oshmasligi kerak' }
const forbidden = { code: '42501', message: 'Bu amal uchun ruxsat yo‘q' }

describe('a shortage', () => {
  it('begins with the day’s sale, and is filled out of the reserve once the director agrees', async () => {
    await branch.save(branch.manager, 'expenses', { sana: day, miqdor: 400, turi: 'Transport' })
    const tillsBelow0 = () => test.ask(branch.manager, 'select till::float8 from muammo_kassa_minus()', [], noon)
    expect([await shortages(), await tillsBelow0()]).toEqual([[], []])
    await branch.saveSale({ naxt: 1000, uyga_pul: 300 })
    expect([await shortages(), await tillsBelow0()]).toEqual([['-100 100 0'], [{ till: -100 }]])

    const id = await submit(branch.manager, { note: ' seyfdan ' })
    expect(await branch.balances()).toMatchObject({ cash: -100, reserve: opening - 1300 })
    expect(await shortages()).toEqual(['-100 100 60'])
    await expect(submit(branch.manager, { amount: 41 })).rejects.toMatchObject(tooMuch)
    await approve(id)
    expect(await branch.balances()).toMatchObject({ cash: -40, reserve: opening - 1360 })
    expect(await branch.cash()).toContain('shortage_fill in 60 03-10 seyfdan')
    expect(await branch.reserve()).toContain("adjust 60 -60 03-10 Kamomad to'ldirildi")
    expect(await shortages()).toEqual(['-40 40 0'])
    await expect(approve(id)).rejects.toMatchObject({ message: 'Bu so‘rov bo‘yicha qaror qabul qilingan' })
    expect(await branch.balances()).toMatchObject({ cash: -40 })
  })

  it('can become the debt of an employee: the till stays, and a deleted debt opens the day again', async () => {
    await fallShort()
    const employee = await test.pharmacy.hire('xodim', branch.id)
    const id = await submit(test.director, { amount: 100, source: 'xodim_qarzi', employee: employee.id })
    expect(await shortages()).toEqual([])
    expect(await branch.balances()).toMatchObject({ cash: -100, reserve: opening - 1300 })
    const loans = await test.ask<Values>(employee, 'select id, qoldiq::float8, debt_source from employee_loans')
    expect(loans).toEqual([{ id, qoldiq: 100, debt_source: 'kamomad' }])
    expect(await test.ask(employee, 'select title, message from notifications')).toEqual([
      { title: 'Yangi qarz 📋', message: "Kamomad 10.03.2026: sizga 100 so'm qarz yozildi." },
    ])

    const repayment = { loan_id: id, user_id: employee.id, amount: 30, payment_date: '2026-03-11' }
    await branch.save(branch.manager, 'employee_debt_payments', repayment)
    await test.ask(branch.manager, 'update employee_loans set is_deleted = true where id = $1', [id])
    expect(await shortages()).toEqual(['-100 70 0'])
  })

  it.each([
    ['a debt', 'xodim_qarzi', '2026-03-14'],
    ['a debt repaid the same evening', 'xodim_qarzi', day],
    ['a note', undefined, ''],
  ])('makes no later day short again, settled by %s or still open', async (_, source, repaidOn) => {
    await fallShort()
    const employee = await test.pharmacy.hire('xodim', branch.id)
    const settled = { amount: 100, source, employee: employee.id, note: 'Chek topildi' }
    const id = await submit(test.director, { ...settled, action: source ? 'fill' : 'not_shortage' })
    const live = async (sana: string, uyga_pul: number, miqdor: number) => {
      await branch.save(test.director, 'expenses', { sana, miqdor, turi: 'Transport' })
      await branch.save(test.director, 'sales', { user_id: test.director.id, sana, uyga_pul })
      return shortages()
    }
    const repayment = { loan_id: id, user_id: employee.id, amount: 100, payment_date: repaidOn }
    const repay = () => branch.save(branch.manager, 'employee_debt_payments', repayment)
    if (repaidOn === day) await repay()
    expect(await live('2026-03-11', 250, 0)).toEqual([])
    expect(await live('2026-03-12', 0, 200)).toEqual([])
    expect(await live('2026-03-13', 0, 160)).toEqual(['-160 110 0'])
    if (repaidOn > day) await repay()
    expect(await live('2026-03-14', 110, 0)).toEqual(['-160 110 0'])
    expect(await live('2026-03-15', 0, 30)).toEqual(['-160 110 0'])
    expect(await live('2026-03-16', 0, 100)).toEqual(['-160 110 0', '-100 20 0'])
  })

  it.each([
    ['that day', '2026-03-11', '-20 120 0'],
    ['at once', day, '-120 120 0'],
  ])('is not hidden by the money that an earlier one’s debtor brings %s', async (_, payment_date, open) => {
    await fallShort()
    const employee = await test.pharmacy.hire('xodim', branch.id)
    const loan_id = await submit(test.director, { amount: 100, source: 'xodim_qarzi', employee: employee.id })
    await branch.save(branch.manager, 'employee_debt_payments', { loan_id, user_id: employee.id, amount: 100, payment_date })
    const sana = '2026-03-11'
    await branch.save(test.director, 'expenses', { sana, miqdor: 130, turi: 'Transport' })
    await branch.save(test.director, 'sales', { user_id: test.director.id, sana, uyga_pul: 10 })
    expect(await shortages()).toEqual([open])
  })

  it.each<[string, [sana: string, sold: number | null, paid: number][], string[]]>([
    [
      'the next takings cover it',
      [
        ['2026-03-08', null, 50],
        ['2026-03-09', 300, 0],
        [day, 0, 400],
      ],
      ['-400 150 0'],
    ],
    [
      'the next takings do not',
      [
        ['2026-03-07', null, 20],
        ['2026-03-08', null, 50],
        ['2026-03-09', 40, 0],
        [day, 10, 410],
      ],
      ['-30 30 0', '-400 400 0'],
    ],
  ])('counts what a closed day pays out with the next sale: %s', async (_, days, expected) => {
    for (const [sana, uyga_pul, miqdor] of days) {
      if (miqdor) await branch.save(test.director, 'expenses', { sana, miqdor, turi: 'Transport' })
      if (uyga_pul !== null) await branch.saveSale({ uyga_pul }, sana)
    }
    expect(await shortages()).toEqual(expected)
  })

  it('is not smaller for what was entered for a closed day after the next one was handed over', async () => {
    await branch.saveSale({ uyga_pul: 200 }, '2026-03-08')
    const signed = `select inkassatsiya_topshir($1, 'uyga_pul', array[$2::date], 'data:image/png;base64,iVBORw0KGgo=', null)`
    await test.ask(branch.manager, signed, [branch.id, '2026-03-08'], noon)
    await branch.save(branch.manager, 'expenses', { sana: '2026-03-07', miqdor: 50, turi: 'Transport' })
    await branch.saveSale({ uyga_pul: 300 }, '2026-03-09')
    expect(await shortages()).toEqual([])
    await branch.save(branch.manager, 'expenses', { sana: day, miqdor: 650, turi: 'Transport' })
    await branch.saveSale({ naxt: 100 })
    expect(await shortages()).toEqual(['-650 400 0'])
  })

  it('is none where the till still held what was handed over later', async () => {
    const supplier_id = await test.insert('suppliers', { pharmacy_id: test.pharmacy.id, nom: 'Asklepiy' })
    const payment = { supplier_id, sana: '2026-03-07', tur: 'tolov', payment_source: 'uyga', miqdor: 240 }
    await branch.saveSale({ uyga_pul: 630 }, '2026-03-06')
    const paid = await branch.save(test.director, 'supplier_transactions', payment)
    await branch.saveSale({ uyga_pul: 100 }, '2026-03-07')
    await branch.saveSale({ uyga_pul: 300 }, '2026-03-09')
    const handOver = `select inkassatsiya_topshir($1, 'uyga_pul', '{2026-03-06}', 'data:image/png;base64,AA', null)`
    await test.ask(branch.manager, handOver, [branch.id], noon)
    await test.ask(test.director, `select audit_edit('supplier_transactions', $1, '{"miqdor": 420}', 'xato kiritilgan')`, [paid], noon)
    expect([await shortages(), await branch.balances()]).toMatchObject([[], { cash: 120 }])
  })

  it('that grows after its debtor has paid is open by what it grew', async () => {
    const sale = await fallShort()
    const employee = await test.pharmacy.hire('xodim', branch.id)
    const loan_id = await submit(test.director, { amount: 100, source: 'xodim_qarzi', employee: employee.id })
    await branch.save(branch.manager, 'employee_debt_payments', { loan_id, user_id: employee.id, amount: 100, payment_date: day })
    await test.ask(test.director, 'update sales set uyga_pul = 250 where id = $1', [sale], noon)
    expect(await shortages()).toEqual(['-50 50 0'])
  })

  describe('that was a typing error', () => {
    const owe = async (amount: number) => {
      const employee = await test.pharmacy.hire('xodim', branch.id)
      return { employee, id: await submit(test.director, { amount, source: 'xodim_qarzi', employee: employee.id }) }
    }
    const repay = ({ employee, id }: Awaited<ReturnType<typeof owe>>, amount: number) =>
      branch.save(branch.manager, 'employee_debt_payments', { loan_id: id, user_id: employee.id, amount, payment_date: '2026-03-11' })
    const owed = async ({ id }: Awaited<ReturnType<typeof owe>>) =>
      (await test.stored('select miqdor::float8, qoldiq::float8, is_deleted from employee_loans where id = $1', [id]))[0]
    const told = async (person: Person) =>
      (await test.ask<{ message: string }>(person, `select message from notifications where title = 'Kamomad qarzi tuzatildi'`)).map(
        ({ message }) => message.replaceAll('\u00a0', ' '),
      )
    const correct = (sale: string, uyga_pul: number) =>
      test.ask(test.director, 'update sales set uyga_pul = $2 where id = $1', [sale, uyga_pul], noon)

    it('is owed only as far as money is still missing, and everybody concerned is told', async () => {
      const sale = await fallShort()
      const debt = await owe(100)
      await correct(sale, 370)
      expect(await owed(debt)).toEqual({ miqdor: 30, qoldiq: 30, is_deleted: false })
      expect(await shortages()).toEqual([])
      const text = "Kamomad uchun yozilgan qarz qoldig'i: 100 so'm → 30 so'm. Kamomad kuni: 10.03.2026."
      expect(await told(debt.employee)).toEqual([text])
      expect(await told(test.director)).toContainEqual(expect.stringContaining(text))
      await correct(sale, 400)
      expect(await owed(debt)).toMatchObject({ is_deleted: true })
    })

    it('is owed without what was explained of it', async () => {
      const sale = await fallShort()
      await submit(test.director, { action: 'not_shortage', amount: 40, note: 'Chek topildi' })
      const debt = await owe(60)
      await correct(sale, 350)
      expect(await owed(debt)).toMatchObject({ qoldiq: 10 })
      await correct(sale, 300)
      expect(await owed(debt)).toMatchObject({ qoldiq: 60 })
    })

    it('is not owed below what was repaid, and what was too much is told', async () => {
      const expense = await branch.save(branch.manager, 'expenses', { sana: day, miqdor: 400, turi: 'Transport' })
      await branch.saveSale({ uyga_pul: 300 })
      const debt = await owe(100)
      await repay(debt, 40)
      await test.remove('expenses', expense)
      expect(await owed(debt)).toEqual({ miqdor: 40, qoldiq: 0, is_deleted: false })
      expect((await told(debt.employee))[0]).toMatch(/60 so'm qarz yopildi\. Ortiqcha to'langan 40 so'm qaytarilishi kerak\./)
      await branch.save(test.director, 'sales', { user_id: test.director.id, sana: '2026-03-08', uyga_pul: 50 })
      expect(await told(debt.employee)).toHaveLength(1)
    })

    it('is owed by each of its debtors for his part, and stays while the sale is entered anew', async () => {
      const sale = await fallShort()
      const debts = [await owe(75), await owe(25)]
      await test.remove('sales', sale)
      expect(await Promise.all(debts.map(owed))).toMatchObject([{ qoldiq: 75 }, { qoldiq: 25 }])
      await branch.saveSale({ uyga_pul: 360 })
      expect(await Promise.all(debts.map(owed))).toMatchObject([{ qoldiq: 30 }, { qoldiq: 10 }])
    })

    it('comes back with a second correction, less what was repaid, but to no more than was decided', async () => {
      const sale = await fallShort()
      const [first, second] = [await owe(60), await owe(30)]
      const debts = [first, second]
      await repay(first, 20)
      await correct(sale, 3000)
      expect(await Promise.all(debts.map(owed))).toMatchObject([
        { qoldiq: 0, is_deleted: false },
        { qoldiq: 30, is_deleted: true },
      ])
      await correct(sale, 250)
      expect(await Promise.all(debts.map(owed))).toEqual([
        { miqdor: 60, qoldiq: 40, is_deleted: false },
        { miqdor: 30, qoldiq: 30, is_deleted: false },
      ])
      expect(await shortages()).toEqual(['-150 60 0'])
      expect(await told(second.employee)).toContainEqual(expect.stringContaining("qoldig'i: 0 so'm → 30 so'm."))
    })

    it('is not owed again when the wages give back what they withheld for it', async () => {
      const sale = await fallShort()
      const debt = await owe(100)
      const id = randomUUID()
      const wages = { oy: 3, yil: 2026, jami_maosh: 1000, loan_deduction: 100, paid_amount: 900 }
      await branch.save(test.director, 'salary_payments', { id, user_id: debt.employee.id, ...wages, paid_by: test.director.id })
      const expense = {
        miqdor: 1000,
        turi: 'Xodim oyligi',
        source: 'director',
        sana: day,
        created_by: test.director.id,
        client_event_id: id,
      }
      await branch.save(test.director, 'expenses', expense)
      const note = '03.2026 oylikdan ushlab qolindi'
      const withheld = { id, loan_id: debt.id, user_id: debt.employee.id, amount: 100, note, created_by: test.director.id }
      await branch.save(test.director, 'employee_debt_payments', withheld)
      await correct(sale, 370)
      expect(await owed(debt)).toEqual({ miqdor: 100, qoldiq: 0, is_deleted: false })
      const advice = `select from notifications where title = 'Kamomad qarzi tuzatildi' and message like '%u ushlab qolingan oylikni tuzating%'`
      expect(await test.ask(test.director, advice)).toHaveLength(1)
      const giveBack = (amount: number) =>
        test.ask(
          test.director,
          `select audit_edit_salary($1, $2, 'qaytarildi')`,
          [id, { loan_deduction: amount, paid_amount: 1000 - amount }],
          noon,
        )
      await giveBack(30)
      expect(await owed(debt)).toEqual({ miqdor: 30, qoldiq: 0, is_deleted: false })
      await giveBack(0)
      expect(await owed(debt)).toEqual({ miqdor: 30, qoldiq: 30, is_deleted: false })
      await correct(sale, 400)
      expect(await owed(debt)).toMatchObject({ is_deleted: true })
    })

    it('takes back the money that has filled it, and a resolution that waits', async () => {
      const sale = await fallShort()
      await submit(test.director, { amount: 60, source: 'filial' })
      await submit(test.director, { amount: 30, source: 'direktor' })
      const waiting = await submit(branch.manager, { amount: 10 })
      expect(await branch.balances()).toMatchObject({ cash: -10, reserve: opening - 1390 })
      await correct(sale, 370)
      expect(await branch.balances()).toMatchObject({ cash: 0, reserve: opening - 1400 })
      expect(await branch.cash()).toEqual(expect.arrayContaining(['shortage_fill in 20 03-10', 'shortage_fill in 10 03-10']))
      await expect(approve(waiting)).rejects.toMatchObject({ message: 'Bu so‘rov bo‘yicha qaror qabul qilingan' })
      await correct(sale, 450)
      expect(await branch.balances()).toMatchObject({ cash: 50, reserve: opening - 1450 })
      const told = `select message from notifications where title = 'Kamomad tuzatildi' and message like '%Direktorga 20%qaytariladi.'`
      expect(await test.ask(test.director, told)).toHaveLength(1)
      await correct(sale, 300)
      expect(await branch.balances()).toMatchObject({ cash: -10, reserve: opening - 1390 })
      expect(await shortages()).toEqual(['-10 10 0'])
    })

    it('is owed by who entered the correction himself, until the director decides', async () => {
      const mistyped = await fallShort()
      const [own, other] = [await owe(60), await owe(40)]
      const enter = (person: Person, sana: string, uyga_pul: number) => branch.save(person, 'sales', { user_id: person.id, sana, uyga_pul })
      const sales = [await enter(own.employee, '2026-03-08', 50), await enter(branch.manager, '2026-03-07', 10)]
      expect(await Promise.all([own, other].map(owed))).toMatchObject([{ qoldiq: 54 }, { qoldiq: 16 }])
      const question = `select message from notifications where title = 'Kamomad qarzini tekshiring' and message like '%30%kamaytirdi%'`
      expect(await test.ask(test.director, question)).toHaveLength(1)
      for (const uyga_pul of [3000, 300]) await correct(mistyped, uyga_pul)
      expect(await Promise.all([own, other].map(owed))).toMatchObject([{ qoldiq: 54 }, { qoldiq: 16 }])
      for (const sale of sales) await test.remove('sales', sale)
      expect(await Promise.all([own, other].map(owed))).toMatchObject([{ qoldiq: 60 }, { qoldiq: 40 }])
      await enter(test.director, '2026-03-06', 100)
      expect(await Promise.all([own, other].map(owed))).toMatchObject([{ is_deleted: true }, { is_deleted: true }])
    })

    it('is owed by who enters its deleted sale anew himself', async () => {
      const now = () => new Date().toISOString()
      await branch.save(branch.manager, 'expenses', { sana: day, miqdor: 400, turi: 'Transport' }, now())
      const enter = (person: Person, uyga_pul: number) => branch.save(person, 'sales', { user_id: person.id, sana: day, uyga_pul }, now())
      const sale = await enter(branch.manager, 300)
      const debt = await owe(100)
      await test.remove('sales', sale)
      const own = await enter(debt.employee, 450)
      expect(await owed(debt)).toMatchObject({ qoldiq: 100 })
      await test.remove('sales', own)
      await enter(branch.manager, 370)
      expect(await owed(debt)).toMatchObject({ qoldiq: 30 })
    })

    it('is owed by who enters a deleted payment anew himself', async () => {
      const [{ today = '' } = {}] = await test.stored<{ today: string }>('select app.app_today()::text as today')
      const employee = await test.pharmacy.hire('xodim', branch.id)
      const lent = { source_type: 'imported', due_date: today, employee_id: test.director.id, created_by_employee_id: test.director.id }
      for (const client_name of ['Ali', 'Vali']) await branch.save(test.director, 'client_debts', { ...lent, client_name, amount: 100 })
      const pay = (person: Person, name: string) =>
        test.ask(person, `select apply_client_payment($1, $2, 100, 'naxt', null)`, [branch.id, `n:${name}`])
      const undo = () =>
        test.ask(test.director, 'select delete_client_debt_payment(id) from client_debt_payments where branch_id = $1', [branch.id])

      await pay(branch.manager, 'ali')
      await branch.save(branch.manager, 'expenses', { sana: today, miqdor: 400, turi: 'Transport' }, '')
      await branch.save(branch.manager, 'sales', { user_id: branch.manager.id, sana: today, uyga_pul: 300 }, '')
      await undo()
      const sql = `select kamomad_submit($1, $2, 'fill', 100, 'xodim_qarzi', $3, null) as id`
      const [{ id = '' } = {}] = await test.ask<{ id: string }>(test.director, sql, [branch.id, today, employee.id])
      await pay(employee, 'vali')
      expect(await owed({ employee, id })).toMatchObject({ qoldiq: 100 })
      await undo()
      await pay(branch.manager, 'vali')
      expect(await owed({ employee, id })).toMatchObject({ is_deleted: true })
    })

    it('is owed all the same when an earlier sale is entered anew, and a payment goes to and fro between their days', async () => {
      const sunday = '2026-03-08'
      const enter = () =>
        branch.save(branch.manager, 'sales', { user_id: branch.manager.id, sana: sunday, naxt: 500 }, `${sunday}T20:00:00+05:00`)
      const sale = await enter()
      await branch.save(branch.manager, 'expenses', { sana: sunday, miqdor: 400, turi: 'Transport' }, `${sunday}T22:00:00+05:00`)
      await branch.saveSale({ uyga_pul: 300 })
      const debt = await owe(100)
      await test.remove('sales', sale)
      await enter()
      expect([await owed(debt), await shortages()]).toMatchObject([{ qoldiq: 100 }, []])
    })

    it('is owed alike whichever way its sale was corrected', async () => {
      const oweAfter = async (...steps: number[]) => {
        branch = await test.newBranch()
        const sale = await fallShort()
        await submit(test.director, { amount: 50, source: 'direktor' })
        const debt = await owe(50)
        for (const uyga_pul of steps) await correct(sale, uyga_pul)
        return (await owed(debt))?.qoldiq
      }
      expect([await oweAfter(330), await oweAfter(360, 330), await oweAfter(3300, 330)]).toEqual([20, 20, 20])
    })

    it('stays settled when somebody enters something new for an earlier day', async () => {
      await fallShort()
      const debt = await owe(100)
      await branch.save(test.director, 'sales', { user_id: test.director.id, sana: '2026-03-08', uyga_pul: 100 })
      await branch.save(branch.manager, 'expenses', { sana: '2026-03-07', miqdor: 150, turi: 'Transport' })
      expect(await owed(debt)).toMatchObject({ is_deleted: true })
    })

    it('belongs to the day before once its forgotten sale is entered', async () => {
      await branch.save(test.director, 'expenses', { sana: '2026-03-09', miqdor: 400, turi: 'Transport' })
      await branch.saveSale({ uyga_pul: 300 })
      const debt = await owe(100)
      await branch.saveSale({ naxt: 500 }, '2026-03-09')
      expect(await owed(debt)).toMatchObject({ is_deleted: true })
      expect(await shortages()).toEqual(['-400 400 0'])
    })

    it('on an earlier day than the debt is made good too', async () => {
      await fallShort()
      const debt = await owe(100)
      await branch.save(test.director, 'sales', { user_id: test.director.id, sana: '2026-03-08', uyga_pul: 100 })
      expect(await owed(debt)).toMatchObject({ is_deleted: true })
      expect(await shortages()).toEqual([])
    })
  })

  it('whose debtor pays at another branch leaves nothing missing there', async () => {
    await fallShort()
    const debtor = await test.pharmacy.hire('xodim', branch.id)
    const loan_id = await submit(test.director, { amount: 100, source: 'xodim_qarzi', employee: debtor.id })
    branch = await test.newBranch()
    await branch.save(test.director, 'employee_debt_payments', { loan_id, user_id: debtor.id, amount: 100, payment_date: day })
    await branch.save(branch.manager, 'expenses', { sana: day, miqdor: 80, turi: 'Transport' })
    await branch.saveSale({ naxt: 1000 })
    expect([await shortages(), await branch.balances()]).toMatchObject([[], { cash: 20 }])
  })

  it('is settled once when two resolutions wait for it, or the sale is corrected meanwhile', async () => {
    const sale = await fallShort()
    const fill = await submit(branch.manager)
    const dismissal = await submit(branch.manager, { action: 'not_shortage', amount: 100, note: 'Chek topildi' })
    await approve(fill)
    await expect(approve(dismissal)).rejects.toMatchObject(tooMuch)
    await reject(dismissal)
    expect(await shortages()).toEqual(['-40 40 0'])

    const late = await submit(branch.manager, { amount: 40 })
    await test.ask(test.director, 'update sales set uyga_pul = 330 where id = $1', [sale], noon)
    await expect(approve(late)).rejects.toMatchObject(tooMuch)
    expect(await branch.balances()).toMatchObject({ cash: -10 })
    expect(await test.ask(branch.manager, 'select status, reject_reason from kamomad_actions order by created_at, amount desc')).toEqual(
      expect.arrayContaining([
        { status: 'approved', reject_reason: null },
        { status: 'rejected', reject_reason: 'Avval hujjat' },
        { status: 'pending', reject_reason: null },
      ]),
    )
  })

  it.each<[string, Resolution, string]>([
    ['no amount', { amount: null }, 'Summa 0 dan katta bo‘lishi kerak'],
    ['an amount of 0', { amount: 0 }, 'Summa 0 dan katta bo‘lishi kerak'],
    ['no number', { amount: Number.NaN }, tooMuch.message],
    ['more than is short', { amount: 101 }, tooMuch.message],
    ['no note', { action: 'not_shortage', note: '  ' }, 'Izoh yozish majburiy'],
    ['no source', { source: null }, 'Manbani tanlang'],
    ['a debtor of another branch', { source: 'xodim_qarzi', employee: 'elsewhere' }, 'Shu filialning faol xodimini tanlang'],
    ['a debtor who has left', { source: 'xodim_qarzi', employee: 'left' }, 'Shu filialning faol xodimini tanlang'],
  ])('is not settled with %s', async (_, resolution, message) => {
    await fallShort()
    if (resolution.employee) {
      const other = resolution.employee === 'left' ? branch.id : await test.pharmacy.newBranch()
      resolution.employee = (await test.pharmacy.hire('xodim', other, { archived_at: resolution.employee === 'left' ? noon : null })).id
    }
    await expect(submit(test.director, resolution)).rejects.toMatchObject({ message })
    expect(await test.stored('select from kamomad_actions where branch_id = $1', [branch.id])).toEqual([])
  })

  it('is a matter of the director and the branch’s manager', async () => {
    await fallShort()
    const id = await submit(branch.manager)
    const { manager: neighbour } = await test.newBranch()
    const employee = await test.pharmacy.hire('xodim', branch.id)
    const { director: competitor } = await test.newPharmacy()
    for (const person of [neighbour, employee, competitor]) await expect(submit(person)).rejects.toMatchObject(forbidden)
    for (const person of [branch.manager, employee]) await expect(approve(id, person)).rejects.toMatchObject(forbidden)
    await expect(approve(id, competitor)).rejects.toMatchObject({ message: 'Yozuv topilmadi' })
    expect(await shortages(neighbour)).toEqual([])
    expect(await shortages(competitor)).toEqual([])
    await expect(shortages(employee)).rejects.toMatchObject(forbidden)
    await expect(test.ask(employee, 'select muammolar_summary()')).rejects.toMatchObject(forbidden)
  })
})

it.each<[string, [sana: string, sold: number | null, paidLater: number][], number[]]>([
  [
    'before the takings of a closed day and of today are entered',
    [
      ['2026-03-08', 100, 150],
      [day, null, 20],
    ],
    [],
  ],
  ['after the sale was entered and handed over', [[day, 0, 30]], []],
  [
    'that was short at the last sale already',
    [
      ['2026-03-08', null, 70],
      ['2026-03-09', 0, 10],
    ],
    [-80],
  ],
  ['of a branch that sells no more', [['2026-03-01', 0, 5]], [-5]],
])('a till below 0 is no problem before the next takings: %s', async (_, days, tills) => {
  for (const [sana, uyga_pul, miqdor] of days) {
    if (uyga_pul !== null) await branch.saveSale({ uyga_pul }, sana)
    await branch.save(test.director, 'expenses', { sana, miqdor, turi: 'Transport' })
  }
  const problems = await test.ask<{ till: number }>(branch.manager, 'select till::float8 from muammo_kassa_minus()', [], noon)
  expect(problems.map(({ till }) => till)).toEqual(tills)
})

const review = (person: Person) =>
  test.ask<{ kind: string; ref_id: string }>(
    person,
    `select kind, ref_id, branch_nom, summa::float8, nomi, kim_ochirgan, ochirish_sababi from muammo_korib_chiqish() order by kind`,
    [],
    noon,
  )

it('counts every problem of the branches for which the caller answers', async () => {
  const { director, hire, newBranch } = await test.newPharmacy()
  const [here, elsewhere, closed] = [await newBranch(), await newBranch('Yunusobod'), await newBranch('Olmazor')]
  const manager = await hire('menejer', here)
  const opened = '2026-03-07T23:30:00+05:00'
  await test.stored(`update branches set created_at = $1 where id = any ($2)`, [opened, [here, elsewhere, closed]])
  await test.ask(director, `select archive_entity('branch', $1, 'Yopildi')`, [closed])
  const add = (table: string, row: Values, now = noon) => {
    const full: Values = { id: randomUUID(), branch_id: here, ...row }
    const columns = Object.keys(full)
    const sql = `insert into ${table} (${columns}) values (${columns.map((_, i) => `$${i + 1}`)}) returning id`
    return test.ask<{ id: string }>(director, sql, Object.values(full), now).then(([stored]) => stored?.id ?? '')
  }

  const supplier = await add('suppliers', { nom: 'Toshkent Farm' })
  const pay = (miqdor: number, more: Values = {}) =>
    add('supplier_transactions', {
      supplier_id: supplier,
      miqdor,
      sana: '2026-01-02',
      tur: 'tolov',
      payment_source: 'director',
      created_by: director.id,
      ...more,
    })
  await add('supplier_transactions', { supplier_id: supplier, miqdor: 90_000_000, sana: '2026-03-08', tur: 'qarz', ustama_foiz: 0 })
  const large = await pay(50_000_000)
  await pay(60_000_000, { branch_id: null })
  await pay(49_999_999)
  await test.ask(director, `select audit_soft_delete('supplier_transactions', $1, 'Ikki marta')`, [await pay(70_000_000)], noon)
  const expense = await add('expenses', { miqdor: 20, turi: 'Transport', sabab: 'Taksi', sana: '2026-03-08', created_by: director.id })
  await test.ask(director, `select audit_soft_delete('expenses', $1, 'Shaxsiy xarajat')`, [expense], noon)
  await add('expenses', { miqdor: 400, turi: 'Transport', sana: '2026-03-08', created_by: director.id })
  await add('sales', { user_id: director.id, sana: '2026-03-08', naxt: 1000, uyga_pul: 300 })
  await add('sales', { user_id: director.id, branch_id: elsewhere, sana: '2026-03-07' })
  for (const [due_date, branch_id] of [
    ['2026-03-09', here],
    ['2026-03-10', here],
    ['2026-03-01', elsewhere],
    ['2026-03-01', closed],
  ]) {
    const debt = { client_name: 'Ali Valiyev', amount: 500, remaining_amount: 500, debt_date: '2026-02-20', source_type: 'imported' }
    await add('client_debts', { ...debt, due_date, branch_id, employee_id: director.id, created_by_employee_id: director.id })
  }
  await test.ask(director, `select asset_action(id, 'init', 1000000, null) from branches where id in ($1, $2)`, [here, elsewhere], noon)
  await test.ask(manager, 'select transfer_branch_asset($1, $2, 100, null, null)', [here, elsewhere], noon)
  await test.ask(manager, `select kamomad_submit($1, '2026-03-08', 'fill', 60, 'filial', null, null)`, [here], noon)

  const summary = async (person: Person) => (await test.ask<{ sum: Values }>(person, 'select muammolar_summary() as sum', [], noon))[0]?.sum
  const own = {
    kamomad_kunlar: 1,
    kamomad_summa: 100,
    tasdiq_kutmoqda: 1,
    transferlar: 1,
    savdosiz_kunlar: 1, // the 9th
    kassa_minus: 1,
    muddati_otgan_qarz_soni: 1,
    muddati_otgan_qarz_filial: 1,
    muddati_otgan_qarz_summa: 500,
    inkassatsiya_kunlar: 1,
    inkassatsiya_summa: 1000,
    katta_tolovlar: 1,
    ochirilgan_tolovlar: 1,
    ochirilgan_xarajatlar: 1,
  }
  expect(await summary(manager)).toEqual(own)
  expect(await summary(director)).toEqual({
    ...own,
    savdosiz_kunlar: 3,
    muddati_otgan_qarz_soni: 2,
    muddati_otgan_qarz_filial: 2,
    muddati_otgan_qarz_summa: 1000,
    katta_tolovlar: 2,
  })
  const { ism } = (await test.stored<{ ism: string }>('select ism from profiles where user_id = $1', [director.id]))[0] ?? {}
  expect(await review(manager)).toMatchObject([
    { kind: 'katta_tolov', ref_id: large, branch_nom: 'Chilonzor', summa: 50_000_000, nomi: 'Toshkent Farm', kim_ochirgan: null },
    { kind: 'ochirilgan_tolov', summa: 70_000_000, kim_ochirgan: ism, ochirish_sababi: 'Ikki marta' },
    { kind: 'ochirilgan_xarajat', ref_id: expense, summa: 20, nomi: 'Transport: Taksi', ochirish_sababi: 'Shaxsiy xarajat' },
  ])

  const dismiss = (person: Person) => test.ask(person, `select muammo_dismiss('katta_tolov', $1, null)`, [large], noon)
  await expect(dismiss(manager)).rejects.toMatchObject(forbidden)
  await dismiss(test.director) // of another pharmacy
  expect(await review(manager)).toHaveLength(3)
  await dismiss(director)
  await dismiss(director)
  expect(await review(manager)).toHaveLength(2)
})
