import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest'
import type { Person } from '../../testDatabase.ts'
import { day, type LedgerBranch, noon, openPharmacy, type Values } from '../../testPharmacy.ts'

const signature = 'data:image/png;base64,iVBORw0KGgo='
const [friday, monday, tomorrow] = ['2026-03-06', '2026-03-09', '2026-03-11']

let test: Awaited<ReturnType<typeof openPharmacy>>
let branch: LedgerBranch

beforeAll(async () => {
  test = await openPharmacy()
})
beforeEach(async () => {
  branch = await test.newBranch()
})
afterAll(() => test.close())

/** "day expected handed left state", and whether it may be handed over. */
async function days(type: string, person: Person = branch.manager): Promise<string[]> {
  const sql = `select concat_ws(' ', to_char(sana, 'MM-DD'), kutilgan, topshirilgan, qoldiq, holat, case when topshirsa_boladi then '+' end) as row
    from inkassatsiya_kunlar($1, $2, '2026-03-01', '2026-03-31')`
  return (await test.ask<{ row: string }>(person, sql, [branch.id, type], noon)).map(({ row }) => row)
}

type Receipt = { collection_no: string; amount: number; kunlar: { sana: string; summa: number }[] }

async function handOver(person: Person, type: string, dates: string[], { id = branch.id, sign = signature as string | null } = {}) {
  const sql = 'select inkassatsiya_topshir($1, $2, $3, $4, $5) as receipt'
  const [row] = await test.ask<{ receipt: Receipt }>(person, sql, [id, type, dates, sign, ' kechki '], noon)
  return row?.receipt
}

const leftBehind = (person: Person) =>
  test.ask(person, 'select branch_nom, payment_type, kunlar, summa::float8, eng_eski::text from inkassatsiya_qolgan()', [], noon)

const stored = () =>
  test.stored<Values>(
    `select payment_type, amount::float8, submitter_position, is_legacy_close from cash_collections where branch_id = $1 order by payment_type, amount`,
    [branch.id],
  )

describe('the state of a day', () => {
  it('follows its money from the till to the hand-over', async () => {
    await branch.saveSale({ naxt: 500, click: 40 }, friday)
    const sale = await branch.saveSale({ naxt: 700 }, monday)
    await branch.saveSale({ humo: 5 }, tomorrow)
    expect(await days('naxt')).toEqual(['03-06 500 0 500 topshirilmagan +', '03-09 700 0 700 topshirilmagan +', '03-11 0 0 0 pul_yoq'])
    await handOver(branch.manager, 'naxt', [friday, monday])
    await test.ask(test.director, 'update sales set naxt = 750 where id = $1', [sale], noon)
    expect(await days('naxt')).toEqual(['03-06 500 500 0 topshirilgan', '03-09 750 700 50 qisman +', '03-11 0 0 0 pul_yoq'])
    expect((await handOver(branch.manager, 'naxt', [monday]))?.amount).toBe(50)
    await test.remove('sales', sale)
    expect(await days('naxt')).toContain('03-09 0 0 0 pul_yoq')
  })

  it('counts of the second cash what is left of it, without the surplus', async () => {
    await branch.save(branch.manager, 'expenses', { sana: monday, miqdor: 120, turi: 'Transport' })
    await branch.saveSale({ uyga_pul: 100 }, monday)
    await branch.save(branch.manager, 'expenses', { sana: day, miqdor: 30, turi: 'Transport' })
    await branch.saveSale({ uyga_pul: 100, ortiqcha_summa: 7 })
    expect(await days('uyga_pul')).toEqual(['03-09 0 0 0 minus', '03-10 70 0 50 topshirilmagan +'])
    expect(await days('ortiqcha_summa')).toContain('03-10 7 0 7 topshirilmagan')
  })

  it('follows a sale that is corrected to another day after its money was handed over', async () => {
    const sale = await branch.saveSale({ naxt: 1000 }, monday)
    await handOver(branch.manager, 'naxt', [monday])
    await test.ask(test.director, 'update sales set sana = $2 where id = $1', [sale, friday], noon)
    expect(await days('naxt')).toEqual(['03-06 1000 1000 0 topshirilgan', '03-09 0 0 0 pul_yoq'])
    await branch.saveSale({ naxt: 700 }, monday)
    expect(await days('naxt')).toEqual(['03-06 1000 1000 0 topshirilgan', '03-09 700 0 700 topshirilmagan +'])
  })

  it('leaves out of Click what distributors were paid from it', async () => {
    await branch.saveSale({ click: 500 }, friday)
    await branch.saveSale({ click: 700 }, monday)
    const supplier_id = await test.insert('suppliers', { pharmacy_id: test.pharmacy.id, nom: 'Asklepiy' })
    const payment = { supplier_id, sana: day, tur: 'tolov', payment_source: 'click', miqdor: 600 }
    await branch.save(test.director, 'supplier_transactions', payment)
    expect(await days('click')).toEqual(['03-06 500 0 0 pul_yoq', '03-09 700 0 600 topshirilmagan +', '03-10 0 0 0 pul_yoq'])
  })
})

const remove = (table: string, id: string) =>
  table === 'employee_loans'
    ? test.ask(test.director, `update employee_loans set is_deleted = true, delete_reason = 'xato kiritilgan' where id = $1`, [id])
    : test.remove(table, id)

describe('money that was never there', () => {
  const correct = (sale: string, change: string) => test.ask(test.director, `update sales set ${change} where id = $1`, [sale], noon)
  /** A client pays a debt in cash. */
  async function payBack(amount: number, source_type = 'imported') {
    const client = { client_name: 'Vali', phone: '+998 90 123 45 67', source_type, due_date: day, debt_date: monday }
    await branch.save(branch.manager, 'client_debts', {
      ...client,
      amount,
      employee_id: branch.manager.id,
      created_by_employee_id: branch.manager.id,
    })
    await test.ask(branch.manager, `select apply_client_payment($1, 'p:998901234567', $2, 'naxt', null)`, [branch.id, amount], noon)
  }
  const handed = async () => (await stored()).map(({ payment_type, amount }) => `${payment_type} ${amount}`)

  it('was not handed over either, and comes back to no more than was signed for', async () => {
    await branch.save(branch.manager, 'expenses', { sana: monday, miqdor: 200, turi: 'Transport' })
    const sale = await branch.saveSale({ uyga_pul: 3000, naxt: 900 }, monday)
    await handOver(branch.manager, 'uyga_pul', [monday])
    await handOver(branch.manager, 'naxt', [monday])
    await correct(sale, 'uyga_pul = 300')
    expect(await days('uyga_pul')).toEqual(['03-09 100 100 0 topshirilgan'])
    expect(await branch.cash()).toContain("collection_out out 100 03-10 Yozuv tuzatildi: 2\u00a0800 so'm → 100 so'm")
    expect([await handed(), await branch.balances()]).toMatchObject([['naxt 900', 'uyga_pul 100'], { cash: 0 }])
    for (const person of [branch.manager, test.director]) {
      const told = `select message from notifications where title = 'Inkassatsiya tuzatildi' and message like '№INK-% (10.03.2026), %'`
      expect(await test.ask(person, `${told} and message like '%2' || chr(160) || '800 so''m → 100 so''m.%'`)).toHaveLength(1)
    }

    await correct(sale, 'uyga_pul = 30')
    expect([await handed(), await branch.balances()]).toMatchObject([['naxt 900', 'uyga_pul 0'], { cash: -170 }])
    await correct(sale, 'uyga_pul = 5000, naxt = 800')
    expect([await handed(), await branch.balances()]).toMatchObject([['naxt 800', 'uyga_pul 100', 'uyga_pul 2800'], { cash: 1900 }])
  })

  it('is known by the sale that is entered anew, and what came in later stays open', async () => {
    const sale = await branch.saveSale({ uyga_pul: 3000 }, monday)
    await handOver(branch.manager, 'uyga_pul', [monday])
    await test.remove('sales', sale)
    expect(await branch.balances()).toMatchObject({ cash: 0 })
    const right = await branch.saveSale({ uyga_pul: 300 }, monday)
    expect([await handed(), await branch.balances()]).toMatchObject([['uyga_pul 300'], { cash: 0 }])
    await correct(right, `branch_id = '${(await test.newBranch()).id}'`)
    expect([await handed(), await branch.balances()]).toMatchObject([['uyga_pul 0'], { cash: 0 }])
  })

  it('may have been a client’s payment, or one to a distributor that was larger', async () => {
    const client = { client_name: 'Vali', phone: '+998 90 123 45 67', source_type: 'imported', due_date: day, debt_date: monday }
    const lent = { ...client, employee_id: branch.manager.id, created_by_employee_id: branch.manager.id }
    await branch.save(branch.manager, 'client_debts', { ...lent, amount: 1000 })
    const pay = (amount: number) =>
      test.ask(branch.manager, `select apply_client_payment($1, 'p:998901234567', $2, 'naxt', null)`, [branch.id, amount], noon)
    await pay(300)
    await pay(400)
    const supplier_id = await test.insert('suppliers', { pharmacy_id: test.pharmacy.id, nom: 'Asklepiy' })
    const toSupplier = { supplier_id, sana: day, tur: 'tolov', payment_source: 'uyga', miqdor: 50 }
    const paid = await branch.save(test.director, 'supplier_transactions', toSupplier)
    await handOver(branch.manager, 'uyga_pul', [day])
    await pay(10)
    expect([await handed(), await branch.balances()]).toMatchObject([['uyga_pul 650'], { cash: 10 }])
    await test.ask(test.director, `select audit_edit('supplier_transactions', $1, '{"miqdor": 150}', 'xato kiritilgan')`, [paid], noon)
    expect([await handed(), await branch.balances()]).toMatchObject([['uyga_pul 550'], { cash: 10 }])
    const [largest] = await test.stored<{ id: string }>('select id from client_debt_payments order by amount desc limit 1')
    await test.ask(test.director, 'select delete_client_debt_payment($1)', [largest?.id], noon)
    expect([await handed(), await branch.balances()]).toMatchObject([['uyga_pul 150'], { cash: 10 }])
  })

  it.each<[string, (records: { sale: string; expense: string; wages: string }) => Promise<unknown>, string[], number]>([
    [
      'beside an expense that never was',
      async ({ sale, expense }) => {
        await test.remove('expenses', expense)
        await correct(sale, 'uyga_pul = 900')
      },
      ['uyga_pul 650'],
      0,
    ],
    [
      'before the wages that were larger',
      ({ wages }) =>
        test.ask(test.director, `select audit_edit_salary($1, '{"jami_maosh": 500, "paid_amount": 500}', 'nol kam')`, [wages], noon),
      ['uyga_pul 400'],
      0,
    ],
    [
      'before an expense that was larger, also when another one of its day came after it',
      async ({ expense }) => {
        await test.remove('expenses', expense)
        await branch.save(test.director, 'expenses', { sana: day, miqdor: 300, turi: 'Transport' })
      },
      ['uyga_pul 450'],
      0,
    ],
    [
      'before an expense that was larger and is entered anew before the mistake is deleted',
      async ({ expense }) => {
        await branch.save(test.director, 'expenses', { sana: day, miqdor: 300, turi: 'Transport', created_by: test.director.id })
        await test.remove('expenses', expense)
      },
      ['uyga_pul 450'],
      0,
    ],
    [
      'nowhere when a new expense follows wages that were smaller',
      async ({ wages }) => {
        await test.ask(
          test.director,
          `select audit_edit_salary($1, '{"jami_maosh": 240, "paid_amount": 240}', 'xato kiritilgan')`,
          [wages],
          noon,
        )
        await branch.save(test.director, 'expenses', { sana: day, miqdor: 80, turi: 'Transport' })
      },
      ['uyga_pul 650'],
      -70,
    ],
    [
      'nowhere when a new expense comes long after another one of its day was deleted',
      async ({ expense }) => {
        await test.remove('expenses', expense)
        await branch.save(test.director, 'expenses', { sana: day, miqdor: 300, turi: 'Transport' }, '2026-03-20T12:00:00+05:00')
      },
      ['uyga_pul 650'],
      -200,
    ],
    [
      'of one hand-over, while a second one took what came later',
      async ({ sale }) => {
        await payBack(300)
        await handOver(branch.manager, 'uyga_pul', [day], { sign: `${signature}2` })
        await correct(sale, 'uyga_pul = 800')
      },
      ['uyga_pul 300', 'uyga_pul 450'],
      0,
    ],
    [
      'of a day to which the sale does not belong',
      async ({ sale }) => {
        await correct(sale, `sana = '${monday}'`)
        await correct(sale, 'uyga_pul = 800')
        await branch.saveSale({ uyga_pul: 700 })
      },
      ['uyga_pul 450'],
      700,
    ],
    [
      'of one hand-over, and not what came later',
      async ({ sale }) => {
        await payBack(300)
        await correct(sale, 'uyga_pul = 800')
      },
      ['uyga_pul 450'],
      300,
    ],
  ])('is missing %s', async (_, work, handedOver, cash) => {
    const expense = await branch.save(branch.manager, 'expenses', { sana: day, miqdor: 100, turi: 'Transport' })
    const people = { user_id: (await test.pharmacy.hire('xodim', branch.id)).id, paid_by: branch.manager.id }
    const wages = await branch.save(branch.manager, 'salary_payments', { ...people, oy: 3, yil: 2026, jami_maosh: 250, paid_amount: 250 })
    await branch.save(branch.manager, 'expenses', {
      sana: day,
      miqdor: 250,
      turi: 'Xodim oyligi',
      created_by: branch.manager.id,
      client_event_id: wages,
    })
    const sale = await branch.saveSale({ uyga_pul: 1000 })
    await handOver(branch.manager, 'uyga_pul', [day])
    await work({ sale, expense, wages })
    expect([(await handed()).sort(), await branch.balances()]).toMatchObject([handedOver, { cash }])
  })

  it('is not what a client has paid who is deleted: without his debt the sale has brought it', async () => {
    await payBack(300, 'new')
    await branch.saveSale({ uyga_pul: 1000 }, monday)
    await handOver(branch.manager, 'uyga_pul', [monday, day])
    await test.ask(test.director, `select delete_client_customer($1, 'p:998901234567', 'ketdi')`, [branch.id], noon)
    expect([await handed(), await branch.balances()]).toMatchObject([['uyga_pul 1000'], { cash: 0 }])
  })

  it('may have been what an employee paid back', async () => {
    const employee = await test.pharmacy.hire('xodim', branch.id)
    const loan_id = await branch.save(test.director, 'employee_loans', { user_id: employee.id, miqdor: 900 }, '2026-03-06T12:00:00+05:00')
    await branch.saveSale({ uyga_pul: 1000 }, monday)
    const repayment = { loan_id, user_id: employee.id, amount: 800, payment_date: monday }
    const mistake = await branch.save(branch.manager, 'employee_debt_payments', repayment)
    await handOver(branch.manager, 'uyga_pul', [monday])
    expect([await handed(), await branch.balances()]).toMatchObject([['uyga_pul 900'], { cash: 0 }])
    await test.ask(test.director, `select delete_employee_repayment($1, 'xato kiritilgan')`, [mistake], noon)
    expect([await handed(), await branch.balances()]).toMatchObject([['uyga_pul 100'], { cash: 0 }])
    // He had paid it after all, or somebody else had.
    await branch.save(branch.manager, 'employee_debt_payments', { ...repayment, payment_date: day })
    expect([await handed(), await branch.balances()]).toMatchObject([['uyga_pul 900'], { cash: 0 }])
  })

  it('is not what an employee paid back under a wrong name, also when its sum is mistyped on the way', async () => {
    const lend = async () => {
      const { id: user_id } = await test.pharmacy.hire('xodim', branch.id)
      const loan_id = await branch.save(test.director, 'employee_loans', { user_id, miqdor: 900 }, '2026-03-06T12:00:00+05:00')
      return { loan_id, user_id, payment_date: monday }
    }
    const [wrong, right] = [await lend(), await lend()]
    await branch.saveSale({ uyga_pul: 2000 }, monday)
    const at = (time: string) => `${day}T${time}:00+05:00`
    const repay = (row: Values, time: string) => branch.save(test.director, 'employee_debt_payments', row, at(time))
    const remove = (id: string, time: string) =>
      test.ask(test.director, `select delete_employee_repayment($1, 'xato kiritilgan')`, [id], at(time))
    const mistake = await repay({ ...wrong, amount: 600 }, '08:00')
    await handOver(branch.manager, 'uyga_pul', [monday])
    await remove(mistake, '13:00')
    await remove(await repay({ ...right, amount: 60 }, '13:01'), '13:02')
    await repay({ ...right, amount: 600 }, '13:03')
    expect([await handed(), await branch.balances()]).toMatchObject([['uyga_pul 800'], { cash: 0 }])
  })

  it.each([
    [['naxt = 0, uyga_pul = 500']],
    [['naxt = 0, uyga_pul = 5000', 'uyga_pul = 500']],
    [['naxt = 0, click = 500', 'click = 0, uyga_pul = 500']],
    [["naxt = 0, uyga_pul = 500, sana = '2026-03-05'"]],
  ])('was given all the same when it only changes its kind: %j', async (corrections) => {
    const sale = await branch.saveSale({ naxt: 500 }, friday)
    await branch.saveSale({ naxt: 300 }, monday)
    await handOver(branch.manager, 'naxt', [friday])
    for (const change of corrections) await correct(sale, change)
    expect((await handed()).filter((row) => !row.endsWith(' 0'))).toEqual(['uyga_pul 500'])
    expect([await leftBehind(branch.manager), await branch.balances()]).toMatchObject([[{ payment_type: 'naxt', summa: 300 }], { cash: 0 }])
    await correct(sale, 'naxt = 500, uyga_pul = 0')
    expect((await handed()).filter((row) => !row.endsWith(' 0'))).toEqual(['naxt 500'])
    // Who looks for a missing receipt finds none.
    const numbers = await test.stored<{ no: string }>(
      'select right(collection_no, 6) as no from cash_collections where branch_id = $1 order by 1',
      [branch.id],
    )
    expect(Number(numbers.at(-1)?.no) - Number(numbers[0]?.no)).toBe(numbers.length - 1)
  })

  it.each<[Values, string, string[]]>([
    [{ uyga_pul: 500, qora_kassa: 200 }, 'qora_kassa = 100', ['qora_kassa 100', 'uyga_pul 100', 'uyga_pul 300']],
    [{ uyga_pul: 150 }, 'uyga_pul = 100, ortiqcha_summa = 50', ['uyga_pul 150']],
    [{ naxt: 150 }, 'naxt = 100, ortiqcha_summa = 50', ['naxt 100', 'uyga_pul 50']],
    [{ naxt: 300 }, 'naxt = 0, uyga_pul = 300, qora_kassa = 100', ['qora_kassa 100', 'uyga_pul 200']],
    [{ naxt: 3000 }, 'naxt = 0, uyga_pul = 300', ['uyga_pul 300']],
  ])('is not asked for again when %j was typed for %s, whether it was signed for or closed', async (typed, change, given) => {
    const signFor = async () => {
      for (const type of ['naxt', 'uyga_pul', 'qora_kassa'])
        if ((await days(type)).some((row) => row.endsWith('+'))) await handOver(branch.manager, type, [monday])
    }
    const close = () => test.ask(test.director, 'select inkassatsiya_eski_yopish($1, $2, null, null)', [monday, branch.id], noon)
    for (const isGiven of [signFor, close]) {
      branch = await test.newBranch()
      const sale = await branch.saveSale(typed, monday)
      await isGiven()
      await correct(sale, change)
      expect([(await handed()).filter((row) => !row.endsWith(' 0')).sort(), await leftBehind(branch.manager)]).toEqual([given, []])
    }
  })

  it('is not asked for again when two kinds of it were wrong, corrected one after the other', async () => {
    const sale = await branch.saveSale({ naxt: 200, click: 200, uyga_pul: 100 }, monday)
    for (const type of ['click', 'naxt', 'uyga_pul']) await handOver(branch.manager, type, [monday])
    await correct(sale, 'naxt = 100, uyga_pul = 200')
    await correct(sale, 'click = 0, uyga_pul = 400')
    expect([await leftBehind(branch.manager), await branch.balances()]).toMatchObject([[], { cash: 0 }])
    await correct(sale, 'uyga_pul = 430')
    expect([await leftBehind(branch.manager), await branch.balances()]).toMatchObject([[{ summa: 30 }], { cash: 30 }])
  })

  it('stays given when the sale of its day is entered afterwards', async () => {
    await payBack(100)
    await handOver(branch.manager, 'uyga_pul', [day])
    await branch.saveSale({ naxt: 300 })
    expect(await handed()).toEqual(['uyga_pul 100'])
  })

  it('is not asked for again when its day was handed over in parts, one of them with another day', async () => {
    const expense = await branch.save(branch.manager, 'expenses', { sana: monday, miqdor: 200, turi: 'Transport' })
    const sale = await branch.saveSale({ uyga_pul: 500 }, monday)
    await handOver(branch.manager, 'uyga_pul', [monday])
    await test.remove('expenses', expense)
    await branch.saveSale({ uyga_pul: 400 })
    await handOver(branch.manager, 'uyga_pul', [monday, day], { sign: `${signature}2` })
    await correct(sale, 'uyga_pul = 0, naxt = 500')
    expect([await leftBehind(branch.manager), await branch.balances()]).toMatchObject([[], { cash: 0 }])
  })

  it('is not what somebody spends after a mistake was deleted', async () => {
    const spend = (person: Person, sana: string, miqdor: number, now = `${sana}T10:00:00+05:00`) =>
      branch.save(person, 'expenses', { sana, miqdor, turi: 'Transport' }, now)
    await spend(branch.manager, monday, 50)
    const mistakes = [await spend(branch.manager, monday, 50), await spend(branch.manager, day, 70)] // entered twice, and never spent
    await branch.saveSale({ uyga_pul: 1000 }, monday)
    for (const mistake of mistakes)
      await test.ask(test.director, `select audit_soft_delete('expenses', $1, 'xato kiritilgan')`, [mistake], `${day}T11:00:00+05:00`)
    await spend(test.director, monday, 60, `${day}T11:30:00+05:00`)
    await handOver(branch.manager, 'uyga_pul', [monday])
    await spend(branch.manager, day, 70, `${day}T15:00:00+05:00`)
    expect([await handed(), await branch.balances()]).toMatchObject([['uyga_pul 890'], { cash: -70 }])
  })

  const ways = ['corrected', 'deleted and entered anew', 'entered anew and deleted', 'deleted, for it was entered twice'] as const
  it.each(ways)('was that of yesterday when its sale is %s', async (way) => {
    const takings = { uyga_pul: 2000, naxt: 300 }
    const enter = () => branch.saveSale(takings, monday)
    if (way === 'deleted, for it was entered twice') await enter()
    const sale = await branch.saveSale(takings)
    for (const type of ['uyga_pul', 'naxt']) await handOver(branch.manager, type, [day])
    if (way === 'corrected') await correct(sale, `sana = '${monday}'`)
    if (way === 'entered anew and deleted') await enter()
    if (way !== 'corrected') await test.remove('sales', sale)
    if (way === 'deleted and entered anew') await enter()
    await branch.saveSale({ uyga_pul: 1000, naxt: 900 })
    expect([await handed(), await branch.balances()]).toMatchObject([['naxt 300', 'uyga_pul 2000'], { cash: 1000 }])
  })

  it('was paid from Click, and not from the till', async () => {
    const supplier_id = await test.insert('suppliers', { pharmacy_id: test.pharmacy.id, nom: 'Asklepiy' })
    const payment = { supplier_id, sana: day, tur: 'tolov', miqdor: 200, created_by: test.director.id }
    await branch.saveSale({ click: 500 }, monday)
    const mistake = await branch.save(test.director, 'supplier_transactions', { ...payment, payment_source: 'uyga' })
    await handOver(branch.manager, 'click', [monday])
    await branch.saveSale({ click: 300 })
    await test.remove('supplier_transactions', mistake)
    await branch.save(test.director, 'supplier_transactions', { ...payment, payment_source: 'click' })
    expect([await handed(), await leftBehind(branch.manager)]).toMatchObject([['click 300'], []])
  })

  it.each<[string, Values, 'his own money' | 'another branch', string?]>([
    ['expenses', { sana: day, turi: 'Transport', source: 'branch' }, 'his own money'],
    ['expenses', { sana: day, turi: 'Transport', source: 'branch' }, 'another branch'],
    ['expenses', { sana: day, turi: 'Transport', source: 'branch' }, 'another branch', ', and enters rightly before he deletes it'],
    ['employee_loans', { source: 'branch' }, 'his own money'],
    ['employee_loans', { source: 'branch' }, 'another branch'],
    ['supplier_transactions', { sana: day, tur: 'tolov', payment_source: 'uyga' }, 'his own money'],
    ['supplier_transactions', { sana: day, tur: 'tolov', payment_source: 'uyga' }, 'another branch'],
  ])('was spent: %s %j, which the director had entered for %s%s', async (table, row, mistake, isDeletedLast) => {
    const payment: Values = { ...row, miqdor: 100, created_by: test.director.id }
    if (table === 'employee_loans') payment.user_id = branch.manager.id
    if (table === 'supplier_transactions')
      payment.supplier_id = await test.insert('suppliers', { pharmacy_id: test.pharmacy.id, nom: 'Asklepiy' })
    const wrong =
      mistake === 'another branch' ? { branch_id: (await test.newBranch()).id } : { source: 'director', payment_source: 'director' }
    const typed = Object.entries(wrong).filter(([column]) => column === 'branch_id' || column in row)
    const id = await branch.save(test.director, table, { ...payment, ...Object.fromEntries(typed) })
    await branch.saveSale({ uyga_pul: 1000 }, monday)
    await handOver(branch.manager, 'uyga_pul', [monday])
    if (!isDeletedLast) await remove(table, id)
    await branch.save(test.director, table, payment)
    if (isDeletedLast) await remove(table, id)
    expect([await handed(), await branch.balances()]).toMatchObject([['uyga_pul 900'], { cash: 0 }])
  })

  it.each(['another branch', 'his own money'])('was not spent when the director had entered the same twice for %s', async (mistake) => {
    const rent = { sana: day, miqdor: 100, turi: 'Ijara', created_by: test.director.id }
    const elsewhere = mistake === 'another branch' ? { branch_id: (await test.newBranch()).id } : { source: 'director' }
    const pay = (where = {}) => branch.save(test.director, 'expenses', { ...rent, ...where })
    await branch.saveSale({ uyga_pul: 1000 }, monday)
    const [twice] = [await pay(elsewhere), await pay(elsewhere)]
    await handOver(branch.manager, 'uyga_pul', [monday])
    await test.remove('expenses', twice)
    await pay()
    expect([await handed(), await branch.balances()]).toMatchObject([['uyga_pul 1000'], { cash: -100 }])
  })

  it.each([
    ['before', [300, 200]],
    ['after', [300, 200]],
    ['after', [500]],
  ])('was there when it is entered under the right name %s the mistake is deleted, on debts of %j', async (order, owed) => {
    const lent = {
      source_type: 'imported',
      due_date: day,
      debt_date: monday,
      employee_id: branch.manager.id,
      created_by_employee_id: branch.manager.id,
    }
    for (const [client_name, amounts] of [
      ['Ali', owed],
      ['Vali', [100, 900]],
      ['Soli', [500]],
    ] as const)
      for (const amount of amounts) await branch.save(branch.manager, 'client_debts', { ...lent, client_name, amount })
    const pay = (name: string, now = noon) =>
      test.ask(branch.manager, `select apply_client_payment($1, $2, 500, 'naxt', null)`, [branch.id, `n:${name}`], now)
    const undo = async (name: string) => {
      const parts = await test.stored<{ id: string }>(
        `select p.id from client_debt_payments p join client_debts d on d.id = debt_id where lower(client_name) = $2 and d.branch_id = $1`,
        [branch.id, name],
      )
      for (const [i, { id }] of parts.entries())
        await test.ask(test.director, 'select delete_client_debt_payment($1)', [id], `${day}T12:00:0${i}+05:00`)
    }
    await pay('ali', `${monday}T12:00:00+05:00`)
    await handOver(branch.manager, 'uyga_pul', [monday])
    for (const [wrong, right] of [
      ['ali', 'vali'],
      ['vali', 'soli'],
    ] as const) {
      if (order === 'before') await pay(right)
      await undo(wrong)
      if (order === 'after') await pay(right)
      expect([await handed(), await branch.balances()]).toMatchObject([['uyga_pul 500'], { cash: 0 }])
    }
    expect((await days('uyga_pul')).filter((row) => !row.startsWith('03-09'))).toEqual([])
  })

  it.each<[string, Values, Values]>([
    ['expenses', { turi: 'Transport' }, { turi: 'Ijara' }],
    ['supplier_transactions', { tur: 'tolov', payment_source: 'uyga' }, {}],
    ['employee_loans', {}, {}],
  ])('was not spent when the director pays more for something else after a mistake was deleted: %s', async (table, row, other) => {
    const pay = async (miqdor: number, own = {}) => {
      const payment: Values = { ...row, ...own, miqdor, created_by: test.director.id }
      if (table === 'employee_loans') payment.user_id = (await test.pharmacy.hire('xodim', branch.id)).id
      else payment.sana = day
      if (table === 'supplier_transactions')
        payment.supplier_id = await test.insert('suppliers', { pharmacy_id: test.pharmacy.id, nom: `Asklepiy ${miqdor}` })
      return branch.save(test.director, table, payment)
    }
    await branch.saveSale({ uyga_pul: 1000 }, monday)
    const mistake = await pay(50)
    await handOver(branch.manager, 'uyga_pul', [monday])
    await remove(table, mistake)
    await pay(900, other)
    expect([await handed(), await branch.balances()]).toMatchObject([['uyga_pul 950'], { cash: -850 }])
  })

  it('was spent when a payment had a wrong sum and a wrong distributor, corrected one after the other', async () => {
    const pay = async (nom: string, miqdor: number) => {
      const supplier_id = await test.insert('suppliers', { pharmacy_id: test.pharmacy.id, nom })
      const payment = { supplier_id, sana: day, tur: 'tolov', payment_source: 'uyga', miqdor, created_by: test.director.id }
      return branch.save(test.director, 'supplier_transactions', payment)
    }
    await branch.saveSale({ uyga_pul: 1000 }, monday)
    const mistake = await pay('Asklepiy', 50)
    await handOver(branch.manager, 'uyga_pul', [monday])
    await test.ask(test.director, `select audit_edit('supplier_transactions', $1, '{"miqdor": 500}', 'xato kiritilgan')`, [mistake], noon)
    const later = `${day}T13:00:00+05:00`
    await test.ask(test.director, `select audit_soft_delete('supplier_transactions', $1, 'xato kiritilgan')`, [mistake], later)
    await pay('Grand Farm', 500)
    expect([await handed(), await branch.balances()]).toMatchObject([['uyga_pul 500'], { cash: 0 }])
  })

  it.each(['Bonus', 'Doctor Bonus'])('was spent when the director enters a %s anew that was larger', async (turi) => {
    const employee = await test.pharmacy.hire('xodim', branch.id)
    async function pay(miqdor: number) {
      const client_event_id = randomUUID()
      if (turi === 'Bonus') await branch.save(test.director, 'employee_bonuses', { client_event_id, user_id: employee.id, amount: miqdor })
      return branch.save(test.director, 'expenses', { sana: monday, turi, miqdor, client_event_id })
    }
    const mistake = await pay(50)
    await branch.saveSale({ uyga_pul: 1000 }, monday)
    await handOver(branch.manager, 'uyga_pul', [monday])
    await test.remove('expenses', mistake)
    await pay(500)
    expect([await handed(), await branch.balances()]).toMatchObject([['uyga_pul 500'], { cash: 0 }])
  })

  it('was there when two clients had paid the same, one of them under a wrong name', async () => {
    const lent = { source_type: 'imported', due_date: day, debt_date: monday, employee_id: branch.manager.id }
    for (const client_name of ['Ali', 'Vali'])
      await branch.save(branch.manager, 'client_debts', { ...lent, client_name, amount: 900, created_by_employee_id: branch.manager.id })
    const at = (time: string) => `${day}T${time}:00+05:00`
    const pay = async (name: string, time: string) => {
      const sql = `select apply_client_payment($1, $2, 200, 'naxt', null)`
      await test.ask(branch.manager, sql, [branch.id, `n:${name}`], at(time))
    }
    await pay('ali', '08:00')
    await pay('vali', '09:00')
    const sign = `select inkassatsiya_topshir($1, 'uyga_pul', array[$2::date], $3, null)`
    await test.ask(branch.manager, sign, [branch.id, day, signature], at('10:00'))
    const mistake = 'select delete_client_debt_payment(id) from client_debt_payments where branch_id = $1 order by created_at limit 1'
    await test.ask(test.director, mistake, [branch.id], at('11:00'))
    await pay('vali', '11:01')
    expect([await handed(), await branch.balances()]).toMatchObject([['uyga_pul 400'], { cash: 0 }])
  })

  it('is not what another client pays after a payment that was entered twice was deleted', async () => {
    const lent = { source_type: 'imported', due_date: day, debt_date: monday, employee_id: branch.manager.id }
    for (const client_name of ['Ali', 'Vali'])
      await branch.save(branch.manager, 'client_debts', { ...lent, client_name, amount: 900, created_by_employee_id: branch.manager.id })
    const pay = (name: string) =>
      test.ask(branch.manager, `select apply_client_payment($1, $2, 200, 'naxt', null)`, [branch.id, `n:${name}`], noon)
    await pay('ali')
    await pay('ali')
    await handOver(branch.manager, 'uyga_pul', [day])
    const mistake = 'select delete_client_debt_payment(id) from client_debt_payments where branch_id = $1 limit 1'
    await test.ask(test.director, mistake, [branch.id], noon)
    await pay('vali')
    expect([await handed(), await branch.balances()]).toMatchObject([['uyga_pul 200'], { cash: 200 }])
  })

  it('was lent when the credit is entered anew on the next day, for whose day it is then sent', async () => {
    const lend = (person: Person, debt_date: string, amount: number) => {
      const who = { client_name: 'Ali', phone: '+998 90 123 45 67', employee_id: person.id, created_by_employee_id: person.id }
      return branch.save(person, 'client_debts', { ...who, amount, source_type: 'new', due_date: day, debt_date })
    }
    const typed = await lend(branch.manager, monday, 15)
    await branch.saveSale({ uyga_pul: 500 }, monday)
    await handOver(branch.manager, 'uyga_pul', [monday])
    await test.ask(test.director, 'select delete_client_debt($1)', [typed], noon)
    await lend(test.director, day, 150)
    expect([await handed(), await branch.balances()]).toMatchObject([['uyga_pul 350'], { cash: 0 }])
  })

  it('was spent when the day before had paid for wages that were larger', async () => {
    await branch.saveSale({ uyga_pul: 3000 }, monday)
    const people = { user_id: (await test.pharmacy.hire('xodim', branch.id)).id, paid_by: branch.manager.id }
    const wages = await branch.save(branch.manager, 'salary_payments', { ...people, oy: 3, yil: 2026, jami_maosh: 2400, paid_amount: 2400 })
    const expense = { sana: day, miqdor: 2400, turi: 'Xodim oyligi', created_by: branch.manager.id, client_event_id: wages }
    await branch.save(branch.manager, 'expenses', expense)
    await branch.saveSale({ uyga_pul: 1500 })
    await handOver(branch.manager, 'uyga_pul', [monday])
    await test.ask(
      test.director,
      `select audit_edit_salary($1, '{"jami_maosh": 4200, "paid_amount": 4200}', 'xato kiritilgan')`,
      [wages],
      noon,
    )
    expect([await handed(), await branch.balances()]).toMatchObject([['uyga_pul 300'], { cash: 0 }])
    expect(await test.ask(branch.manager, 'select from kamomad_kunlar()')).toEqual([])
  })
})

it('empties a full till without a shortage, and lets open no more than lies in it', async () => {
  const open = async () => {
    const rows = (await days('uyga_pul')).map((row) => row.split(' '))
    return rows.flatMap(([date, , , left, state]) => (state === 'minus' ? `${date} −` : left === '0' ? [] : `${date} ${left}`)).join(', ')
  }
  const short = async () => {
    const rows = await test.ask<{ row: string }>(
      branch.manager,
      `select concat_ws(' ', to_char(sana, 'MM-DD'), kun_qoldigi, qolgan_kamomad) as row from kamomad_kunlar()`,
    )
    return rows.map(({ row }) => row).join(', ')
  }
  const evenings: [string, number, number, { till: number; open: string; short: string }][] = [
    ['2026-03-02', 500, 0, { till: 500, open: '03-02 500', short: '' }],
    ['2026-03-03', 300, 0, { till: 800, open: '03-02 500, 03-03 300', short: '' }],
    ['2026-03-04', 200, 800, { till: 200, open: '03-03 200', short: '' }],
    ['2026-03-05', 100, 400, { till: -100, open: '03-05 −', short: '03-05 -300 100' }],
    [friday, 250, 0, { till: 150, open: '03-05 −, 03-06 150', short: '03-05 -300 100' }],
  ]
  for (const [sana, uyga_pul, miqdor, evening] of evenings) {
    await branch.save(test.director, 'expenses', { sana, miqdor, turi: 'Oylik' })
    await branch.saveSale({ uyga_pul }, sana)
    expect({ till: (await branch.balances())?.cash, open: await open(), short: await short() }).toEqual(evening)
  }
  await test.ask(test.director, `select kamomad_submit($1, '2026-03-05', 'fill', 100, 'direktor', null, null)`, [branch.id], noon)
  expect([(await branch.balances())?.cash, await open(), await short()]).toEqual([250, '03-06 250', ''])
})

it('tells what days have left in the second cash, handed over or not', async () => {
  await branch.saveSale({ naxt: 900, uyga_pul: 500, ortiqcha_summa: 7 }, monday)
  await handOver(branch.manager, 'uyga_pul', [monday])
  await branch.save(branch.manager, 'expenses', { sana: day, miqdor: 30, turi: 'Transport' })
  const left = async (person: Person, from: string) => {
    const [row] = await test.ask<{ amount: number }>(person, 'select ikkinchi_kassa_qoldigi($1, $2, $3)::float8 as amount', [
      from,
      day,
      branch.id,
    ])
    return row?.amount
  }
  expect([await left(test.director, monday), await left(branch.manager, day)]).toEqual([477, -30])
  expect(await left((await test.newBranch()).manager, monday)).toBe(0)
})

it('opens on each of fourteen evenings what lies in the till, whatever was paid, corrected and handed over', async () => {
  const dayOf = (evening: number) => `2026-02-${String(evening).padStart(2, '0')}`
  const sales: string[] = []
  const openDays = () =>
    test.ask<{ sana: string; qoldiq: number }>(
      branch.manager,
      `select sana::text, qoldiq::float8 from inkassatsiya_kunlar($1, 'uyga_pul', '2026-02-01', '2026-02-28') where topshirsa_boladi`,
      [branch.id],
      noon,
    )
  const pay = (turi: string, miqdor: number) => (sana: string) => branch.save(test.director, 'expenses', { sana, turi, miqdor })
  const correct = (evening: number, change: string) => () =>
    test.ask(test.director, `update sales set ${change} where id = $1`, [sales[evening - 1]], noon)
  const supplier_id = await test.insert('suppliers', { pharmacy_id: test.pharmacy.id, nom: 'Asklepiy' })
  const payment = { supplier_id, tur: 'tolov', payment_source: 'uyga', miqdor: 350 }
  const handOverAll = async () => {
    const open = (await openDays()).map(({ sana }) => sana)
    await handOver(branch.manager, 'uyga_pul', open)
  }
  const events: Record<number, (sana: string) => Promise<unknown>> = {
    3: pay('Ijara', 900),
    4: (sana) => branch.save(test.director, 'supplier_transactions', { ...payment, sana }),
    5: handOverAll,
    7: (sana) => branch.save(branch.manager, 'customer_returns', { sana, summa: 80 }),
    8: pay('Oylik', 1100),
    9: correct(5, 'uyga_pul = 350'), // 50 less than was handed over
    10: handOverAll,
    12: correct(11, `sana = '2026-02-20'`),
    13: correct(11, `sana = '2026-02-11'`),
    14: pay('Oylik', 1000),
  }
  for (let evening = 1; evening <= 14; evening++) {
    sales.push(await branch.saveSale({ uyga_pul: 400, ortiqcha_summa: evening === 2 ? 30 : 0 }, dayOf(evening)))
    await events[evening]?.(dayOf(evening))
    const { cash = 0, surplus = 0 } = (await branch.balances()) ?? {}
    const open = (await openDays()).reduce((sum, { qoldiq }) => sum + qoldiq, 0)
    expect([evening, open]).toEqual([evening, cash - surplus])
    expect(await test.ask(branch.manager, 'select sana::text from kamomad_kunlar()')).toEqual([])
  }
})

describe('a hand-over', () => {
  it('takes the second cash out of the till, and its receipt tells each day', async () => {
    await branch.saveSale({ uyga_pul: 100 }, monday)
    await branch.saveSale({ uyga_pul: 60 })
    const receipt = await handOver(branch.manager, 'uyga_pul', [day, monday])
    expect(receipt).toMatchObject({
      collection_no: expect.stringMatching(/^INK-\d{6}$/),
      period_start: monday,
      period_end: day,
      amount: 160,
      submitter_position: 'Menejer',
      note: 'kechki',
      signature,
      kunlar: [
        { sana: monday, summa: 100 },
        { sana: day, summa: 60 },
      ],
    })
    expect(await branch.cash()).toContain('collection_out out 160 03-10 kechki')
    expect(await branch.balances()).toMatchObject({ cash: 0 })
    expect(await days('uyga_pul')).toEqual(['03-09 100 100 0 topshirilgan', '03-10 60 60 0 topshirilgan'])
    const numbers = `select raqamlar from inkassatsiya_kunlar($1, 'uyga_pul', $2, $2)`
    expect(await test.ask(branch.manager, numbers, [branch.id, day])).toEqual([{ raqamlar: [receipt?.collection_no] }])
  })

  it('is stored once when two people hand over the same days', async () => {
    await branch.saveSale({ naxt: 500 }, monday)
    await branch.saveSale({ naxt: 700 })
    const both = await Promise.allSettled([handOver(branch.manager, 'naxt', [monday, day]), handOver(test.director, 'naxt', [day])])
    expect(both).toMatchObject([{ status: 'fulfilled' }, { reason: { message: 'Tanlangan kunlar allaqachon topshirilgan' } }])
    expect(await stored()).toMatchObject([{ amount: 1200 }])
  })

  it('is answered as before when its author tries again, for the first answer may have got lost', async () => {
    await branch.saveSale({ uyga_pul: 500 }, monday)
    await branch.saveSale({ uyga_pul: 700 })
    const receipt = await handOver(branch.manager, 'uyga_pul', [monday, day])
    expect(await handOver(branch.manager, 'uyga_pul', [day, monday])).toEqual(receipt)
    await expect(handOver(branch.manager, 'uyga_pul', [day])).rejects.toThrow('allaqachon topshirilgan')
    expect(await branch.balances()).toMatchObject({ cash: 0 })
  })

  it('is refused to everybody but the director and the branch’s manager', async () => {
    await branch.saveSale({ naxt: 500 })
    const { manager: stranger } = await test.newBranch()
    const employee = await test.pharmacy.hire('xodim', branch.id)
    const { director: competitor } = await test.newPharmacy()
    for (const person of [stranger, employee, competitor])
      await expect(handOver(person, 'naxt', [day])).rejects.toMatchObject({ code: '42501', message: 'Bu amal uchun ruxsat yo‘q' })
    expect(await days('naxt', employee)).toHaveLength(1)
    for (const person of [stranger, competitor]) {
      expect(await days('naxt', person)).toEqual([])
      expect(await leftBehind(person)).toEqual([])
    }
  })

  const taken = 'Tanlangan kunlar allaqachon topshirilgan'
  it.each<[string, string, string[], string | null, string]>([
    ['no signature', 'naxt', [day], null, 'Imzo qo‘ying'],
    ['the surplus', 'ortiqcha_summa', [day], signature, 'Ortiqcha summa inkassatsiya qilinmaydi, faqat hisob uchun'],
    ['no day', 'naxt', [], signature, 'Kunlarni tanlang'],
    ['a day twice', 'naxt', [day, day], signature, taken],
    ['a later day', 'naxt', [day, tomorrow], signature, taken],
    ['another kind of money', 'humo', [day], signature, taken],
  ])('is refused with %s', async (_, type, dates, sign, message) => {
    await branch.saveSale({ naxt: 500, humo: 20, ortiqcha_summa: 7 })
    await branch.saveSale({ naxt: 500 }, tomorrow)
    await expect(handOver(branch.manager, type, dates, { sign })).rejects.toMatchObject({ message })
    expect(await stored()).toEqual([])
  })
})

it('tells the days left behind, and closes an old period without moving the cash', async () => {
  await branch.saveSale({ naxt: 500, uyga_pul: 100, ortiqcha_summa: 7 }, friday)
  await branch.saveSale({ naxt: 700 }, monday)
  await branch.saveSale({ naxt: 900 })
  expect(await leftBehind(branch.manager)).toEqual([
    { branch_nom: 'Chilonzor', payment_type: 'naxt', kunlar: 2, summa: 1200, eng_eski: friday },
    { branch_nom: 'Chilonzor', payment_type: 'uyga_pul', kunlar: 1, summa: 100, eng_eski: friday },
  ])

  const close = (person: Person, until: string) =>
    test.ask(person, `select payment_type, kunlar, summa::float8 from inkassatsiya_eski_yopish($1, $2, null, '')`, [until, branch.id], noon)
  await expect(close(branch.manager, monday)).rejects.toMatchObject({ code: '42501' })
  await expect(close(test.director, day)).rejects.toMatchObject({ message: 'Bugundan oldingi sanani tanlang' })
  expect(await close(test.director, monday)).toEqual([
    { payment_type: 'naxt', kunlar: 2, summa: 1200 },
    { payment_type: 'ortiqcha_summa', kunlar: 1, summa: 7 },
    { payment_type: 'uyga_pul', kunlar: 1, summa: 100 },
  ])
  expect(await close(test.director, monday)).toEqual([])
  expect(await leftBehind(branch.manager)).toEqual([])
  expect(await branch.balances()).toMatchObject({ cash: 107, surplus: 7 })
  // what had gone long ago pays no distributor
  expect(await test.ask(test.director, `select get_supplier_payment_balances($1) ->> 'branch' as till`, [branch.id])).toEqual([
    { till: '0' },
  ])
  expect(await stored()).toMatchObject(Array(3).fill({ submitter_position: 'Direktor', is_legacy_close: true }))
})

it('closes no surplus that the till has spent: no shortage comes of it', async () => {
  await branch.saveSale({ uyga_pul: 100, ortiqcha_summa: 50 }, friday)
  await branch.save(branch.manager, 'expenses', { sana: monday, miqdor: 130, turi: 'Transport' })
  await branch.saveSale({ naxt: 700 }, monday)
  await test.ask(test.director, `select from inkassatsiya_eski_yopish($1, $2, null, '')`, [monday, branch.id], noon)
  expect(await stored()).toMatchObject([{ payment_type: 'naxt' }])
  expect(await test.ask(branch.manager, 'select from kamomad_kunlar()')).toEqual([])
})
