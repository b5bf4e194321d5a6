import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest'
import type { Person } from '../../testDatabase.ts'
import { day, type LedgerBranch, noon, opening, openPharmacy, type Values } from '../../testPharmacy.ts'

let test: Awaited<ReturnType<typeof openPharmacy>>
let branch: LedgerBranch
let supplier: string

const newSupplier = (more: Values = {}) =>
  test.insert('suppliers', { pharmacy_id: test.pharmacy.id, branch_id: branch.id, nom: 'Asklepiy', initial_debt: 1000, ...more })
const save = (row: Values, person: Person = test.director) =>
  branch.save(person, 'supplier_transactions', { supplier_id: supplier, sana: day, ...row })
/** "ok", or why the row is refused. */
const trySave = (row: Values, person?: Person) =>
  save(row, person).then(
    () => 'ok',
    (error: { code: string; message: string }) => `${error.code} ${error.message}`,
  )

beforeAll(async () => {
  test = await openPharmacy()
})
beforeEach(async () => {
  branch = await test.newBranch()
  supplier = await newSupplier()
})
afterAll(() => test.close())

describe('what an entry moves, until it is deleted', () => {
  const paid = { cash: ['supplier_payment out 70 03-10'], reserve: ['adjust 70 0 03-10 Distribyutorga tolov (avto)'] }
  const cases: [string, Values, { cash?: string[]; reserve?: string[] }, deleted?: string[]][] = [
    [
      'goods, at their sale price',
      { tur: 'qarz', ustama_foiz: 25 },
      { reserve: ['supplier_in 88 88 03-10 Distribyutordan tovar keldi (avto)'] },
      ["adjust 88 -88 03-10 Distribyutor tovar kelishi o'chirildi — qaytarildi"],
    ],
    ['a payment from the till', { tur: 'tolov', payment_source: 'branch' }, paid],
    ['a payment from the second cash', { tur: 'tolov', payment_source: 'uyga' }, paid],
    ["a payment from the director's money", { tur: 'tolov', payment_source: 'director', branch_id: null }, {}],
    [
      'a return',
      { tur: 'qaytarish' },
      { reserve: ['adjust 70 -70 03-10 Distribyutorga qaytarish (avto)'] },
      ['adjust 70 70 03-10 Distribyutorga qaytarish bekor qilindi'],
    ],
  ]
  it.each(cases)('%s', async (_, row, { cash = [], reserve = [] }, deleted) => {
    const entry = await save({ miqdor: 70, ...row })
    expect(await branch.cash()).toEqual(cash)
    expect(await branch.reserve()).toEqual(reserve)
    await test.remove('supplier_transactions', entry)
    expect(await branch.cash()).toEqual([])
    expect(await branch.reserve()).toEqual(deleted ? [...reserve, ...deleted] : [])
    expect(await branch.balances()).toMatchObject({ cash: 0, reserve: opening })
  })
})

it('follows corrected amounts, and the expense that an arrival was given', async () => {
  const edit = (id: string, miqdor: number) =>
    test.ask(test.director, `select audit_edit('supplier_transactions', $1, $2, 'xato summa')`, [id, { miqdor, sabab: null }], noon)
  const arrival = await save({ tur: 'qarz', miqdor: 1000, ustama_foiz: 25 })
  const returned = await save({ tur: 'qaytarish', miqdor: 100 })
  const payment = await save({ tur: 'tolov', miqdor: 50, payment_source: 'branch' })
  const expenses = () => test.stored('select miqdor::int, sana::text from expenses where supplier_id = $1 and not is_deleted', [supplier])
  const changeType = async (type: string, toPast: boolean, manager = branch.manager) =>
    (await test.ask(manager, 'select change_supplier_type($1, $2, $3) as answer', [supplier, type, toPast]))[0]?.answer

  const share = (owner: string | null) => test.ask(test.director, 'update suppliers set branch_id = $2 where id = $1', [supplier, owner])
  await share(null)
  const { manager } = await test.newBranch()
  expect(await changeType('expense_based', true, manager)).toMatchObject({ added_expenses: 0 }) // the past of his own branch alone
  await share(branch.id)
  expect(await changeType('expense_based', true)).toEqual({ apply_to_past: true, added_expenses: 1, removed_expenses: 0 })
  await edit(arrival, 900)
  await edit(returned, 80)
  await edit(payment, 60)
  expect((await branch.reserve()).filter((row) => row.includes('tahrirlandi'))).toEqual([
    'adjust 125 -125 03-10 Distribyutor tovar kelishi tahrirlandi (avto)',
    'adjust 20 20 03-10 Distribyutorga qaytarish tahrirlandi (avto)',
  ])
  expect(await branch.balances()).toMatchObject({ cash: -60, reserve: opening + 1125 - 80 })
  expect(await expenses()).toEqual([{ miqdor: 900, sana: day }])

  expect(await changeType('debt_only', false)).toEqual({ apply_to_past: false, added_expenses: 0, removed_expenses: 0 })
  expect(await changeType('debt_only', true)).toEqual({ apply_to_past: true, added_expenses: 0, removed_expenses: 1 })
  expect(await expenses()).toEqual([])
  expect(await branch.balances()).toMatchObject({ cash: -60 })
})

describe('what is refused', () => {
  it('names the reason that the phone looks for', async () => {
    const register = await newSupplier({ supplier_type: 'debt_only' })
    await branch.saveSale({ click: 500 })
    const pay = { tur: 'tolov', miqdor: 10 }
    const cases: [Values, string][] = [
      [pay, 'INVALID_SOURCE'],
      [{ ...pay, payment_source: 'bank' }, 'INVALID_SOURCE'],
      [{ ...pay, payment_source: 'branch', branch_id: null }, 'BRANCH_REQUIRED'],
      [{ ...pay, payment_source: 'click', miqdor: 500.5 }, 'mavjud: 500'],
      [{ ...pay, payment_source: 'click', miqdor: 500 }, 'ok'],
      [{ ...pay, payment_source: 'click', miqdor: 1 }, 'mavjud: 0'],
      [{ tur: 'qarz', miqdor: 5, ustama_foiz: 300.5 }, 'USTAMA_RANGE'],
      [{ tur: 'qarz', miqdor: 5, ustama_foiz: 300, supplier_id: register, invoice_number: ' ' }, 'INVOICE_REQUIRED'],
      [{ tur: 'qarz', miqdor: 5, ustama_foiz: 300, supplier_id: register, invoice_number: 'INV-7' }, 'ok'],
      [{ tur: 'qarz', miqdor: 5, ustama_foiz: 20, supplier_id: register, invoice_number: 'INV-7' }, 'idx_supplier_invoice_unique'],
      [{ tur: 'qaytarish', miqdor: 501 }, 'RETURN_EXCEEDS_DEBT: Summa mavjud qarzdan oshmasligi kerak'],
      [{ tur: 'qaytarish', miqdor: 500 }, 'ok'],
      [{ tur: 'qaytarish', miqdor: 9999, supplier_id: register }, 'ok'],
    ]
    for (const [row, answer] of cases) expect(await trySave(row), JSON.stringify(row)).toContain(answer)
  })

  it('raises a return no further than the debt, and enters nothing for one who is archived', async () => {
    const returned = await save({ tur: 'qaytarish', miqdor: 600 })
    const edit = (miqdor: number) =>
      test.tryTo(test.director, `select audit_edit('supplier_transactions', $1, $2, 'xato summa')`, [returned, { miqdor }])
    expect([await edit(1001), await edit(1000), await edit(900)]).toEqual([expect.stringContaining('RETURN_EXCEEDS_DEBT'), 'ok', 'ok'])

    await test.ask(test.director, `select archive_entity('supplier', $1, null)`, [supplier])
    const pay = { tur: 'tolov', miqdor: 10, payment_source: 'director', branch_id: null }
    for (const row of [pay, { tur: 'qarz', miqdor: 10, ustama_foiz: 20 }, { tur: 'qaytarish', miqdor: 10 }])
      expect(await trySave(row)).toContain('"Asklepiy" arxivga olingan')
  })

  it('keeps managers to their branch, and their payments to the right that they have', async () => {
    const { manager } = branch
    const other = await test.newBranch()
    const employee = await test.pharmacy.hire('xodim', branch.id)
    const pay = { tur: 'tolov', miqdor: 10, payment_source: 'branch' }
    const balances = (person: Person, id: string) =>
      test.tryTo(person, 'select get_supplier_payment_balances($1)', [id]).then((answer) => answer.slice(0, 5))
    expect(await trySave(pay, manager)).toBe('42501 PERMISSION_DENIED')
    expect(await balances(manager, branch.id)).toBe('42501')

    const config = { sources: { uyga: true }, branch_scope: 'own' }
    const right = { pharmacy_id: test.pharmacy.id, permission_key: 'supplier_payment', enabled: true, config }
    for (const { id } of [manager, employee]) await test.insert('user_permissions', { ...right, user_id: id })
    expect(await trySave(pay, employee)).toBe('42501 PERMISSION_DENIED')
    expect(await trySave(pay, manager)).toBe('ok')
    expect(await trySave({ ...pay, branch_id: other.id }, manager)).toBe('42501 PERMISSION_DENIED')
    expect(await trySave({ ...pay, created_by: test.director.id }, manager)).toContain('row-level security')
    expect([await balances(manager, branch.id), await balances(manager, other.id)]).toEqual(['ok', '42501'])

    const goods = { tur: 'qarz', miqdor: 10, ustama_foiz: 20 }
    expect(await trySave(goods, manager)).toBe('ok')
    expect(await trySave({ ...goods, branch_id: other.id }, manager)).toContain('row-level security')
    expect(await trySave(goods, employee)).toContain('row-level security')
    const hidden = await newSupplier({ branch_id: other.id })
    for (const row of [goods, pay]) expect(await trySave({ ...row, supplier_id: hidden }, manager)).toContain('row-level security')
  })
})

it('books a payment into the open shift, but goods under the day they came', async () => {
  await branch.saveSale({ naxt: 500 })
  const sana = async (id: string) => (await test.stored('select sana::text from supplier_transactions where id = $1', [id]))[0]?.sana
  expect(await sana(await save({ tur: 'tolov', miqdor: 10, payment_source: 'branch' }))).toBe('2026-03-11')
  expect(await sana(await save({ tur: 'qarz', miqdor: 10, ustama_foiz: 0 }))).toBe(day)
})

it('keeps a receipt only of what was paid, to whom and how much', async () => {
  const payment = await save({ tur: 'tolov', payment_source: 'director', miqdor: 70, branch_id: null })
  const receipt = { receipt_html: '', receipt_type: 'tolov', supplier_id: supplier, transaction_id: payment, amount: 70 }
  const print = (person: Person, more: Values = {}) => branch.save(person, 'receipts', { ...receipt, ...more })
  const other = await newSupplier({ nom: 'Buloq Farm' })
  for (const lie of [{ amount: 700 }, { supplier_id: other }, { receipt_type: 'qarz' }, { transaction_id: null }])
    await expect(print(branch.manager, lie)).rejects.toMatchObject({ code: '42501' })
  await expect(print((await test.newBranch()).manager)).rejects.toMatchObject({ code: '42501' })
  await expect(print(branch.manager, { signature_data: 'https://x.uz/drawing.svg' })).rejects.toThrow("Rasm noto'g'ri")
  const record = await print(branch.manager, { remaining_balance: 0 })
  const rest = 'select remaining_balance::int as told, supplier_debt($2)::int as owed from receipts where id = $1'
  const [{ told, owed } = {}] = await test.stored<{ told: number; owed: number }>(rest, [record, supplier])
  expect([told, owed], 'whatever the phone says').toEqual([owed, expect.any(Number)])
  expect(owed).toBeGreaterThan(0)
})

it('tells the distributor, and keeps the message that his phone cannot get', async () => {
  const message = async (telefon: string) => {
    supplier = await newSupplier({ telefon })
    const related = await save({ tur: 'qaytarish', miqdor: 100 }, branch.manager)
    const sql = `select status, last_error, variables ->> 'remaining_debt' as debt from notification_outbox
      where related_type = 'supplier_return' and related_id = $1`
    return await test.ask(branch.manager, sql, [related])
  }
  expect(await message('+998 90 123 45 67')).toEqual([{ status: 'queued', last_error: null, debt: '900' }])
  expect(await message('+998 90 123 45')).toEqual([{ status: 'failed', last_error: 'invalid phone', debt: '900' }])
  expect(await message('+998 ')).toEqual([])
})

it('leaves a distributor to the branches that share it when a manager corrects it', async () => {
  const other = await test.newBranch()
  const shared = await newSupplier({ branch_id: null })
  const correct = (id: string, branch_id: string | null, person = branch.manager) =>
    test.ask(person, `update suppliers set telefon = '1', branch_id = $2 where id = $1 returning branch_id`, [id, branch_id])
  expect(await correct(shared, branch.id)).toEqual([{ branch_id: null }])
  expect(await correct(supplier, null)).toEqual([{ branch_id: branch.id }])
  expect(await correct(supplier, other.id, other.manager)).toEqual([])
  expect(await correct(supplier, other.id, test.director)).toEqual([{ branch_id: other.id }])
})

it('sums what was received, paid and returned, of the distributors that the caller sees', async () => {
  const other = await test.newBranch()
  await save({ tur: 'qarz', miqdor: 70, ustama_foiz: 20 })
  await save({ tur: 'qarz', miqdor: 30, ustama_foiz: 20 })
  await save({ tur: 'tolov', miqdor: 40, payment_source: 'branch' })
  await test.remove('supplier_transactions', await save({ tur: 'tolov', miqdor: 9, payment_source: 'branch' }))
  const totals = 'select tur, miqdor::int from supplier_tx_totals() order by tur'
  expect(await test.ask(branch.manager, totals)).toEqual([
    { tur: 'qarz', miqdor: 100 },
    { tur: 'tolov', miqdor: 40 },
  ])
  expect(await test.ask(other.manager, totals)).toEqual([])
})
