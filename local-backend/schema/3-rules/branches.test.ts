import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest'
import { anonymous } from '../../testDatabase.ts'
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

describe('the reserve', () => {
  it('is set by hand', async () => {
    const steps: [string, number | null, string | null, number, string][] = [
      ['deposit', 500, null, opening + 500, 'deposit 500 500 03-10'],
      ['edit', 300, 'sanoq', 300, "adjust 1000200 -1000200 03-10 Qo'lda tahrirlash: sanoq"],
      ['edit', 800, null, 800, "adjust 500 500 03-10 Qo'lda tahrirlash"],
      ['delete', null, null, 0, 'adjust 800 -800 03-10'],
    ]
    for (const [action, amount, note, balance, row] of steps) {
      await test.ask(test.director, 'select asset_action($1, $2, $3, $4)', [branch.id, action, amount, note], noon)
      expect(await branch.balances()).toMatchObject({ reserve: balance })
      expect((await branch.reserve()).at(-1)).toBe(row)
    }
    const late = await test.tryTo(branch.manager, `select asset_action($1, 'deposit', 500, null)`, [branch.id])
    expect(late).toBe('P0001 Filial qoldig‘i sozlanmagan')
    // Begun anew while it runs, it first goes back to 0.
    for (const amount of [700, 900])
      await test.ask(test.director, `select asset_action($1, 'init', $2, null)`, [branch.id, amount], `${day}T13:00:00.${amount}+05:00`)
    expect(await branch.reserve()).toContain('adjust 700 -700 03-10')
    expect(await branch.balances()).toMatchObject({ reserve: 900 })
    for (const action of ['edit', 'init']) {
      const unseen = await test.tryTo(test.director, 'select asset_action($1, $2, 5, null, _seen => 700)', [branch.id, action])
      expect(unseen).toBe("P0001 Balans hozirgina o'zgardi. Summani tekshirib, qayta saqlang")
    }
  })

  it('changes once for each id, also when the amount was corrected before it was sent again', async () => {
    const steps = [
      ['deposit', opening + 500],
      ['edit', 500],
      ['init', 500],
    ] as const
    for (const [minute, [action, sum]] of steps.entries()) {
      const id = crypto.randomUUID()
      const entry = [branch.id, action, id]
      for (const amount of [500, 900])
        await test.ask(test.director, `select asset_action($1, $2, ${amount}, null, $3)`, entry, `2026-03-10T13:0${minute}:00+05:00`)
      expect(await branch.balances()).toMatchObject({ reserve: sum })
      expect(await test.stored('select balance_after::int from branch_asset_logs where id = $1', [id])).toEqual([{ balance_after: sum }])
    }
  })

  it('takes deposits of its manager, and all else only of the director', async () => {
    const act = (person: typeof test.director, action: string, id = branch.id) =>
      test.tryTo(person, 'select asset_action($1, $2, 5, null)', [id, action])
    const other = await test.newBranch()
    const stranger = await test.newPharmacy()
    const frozen = await test.pharmacy.hire('menejer', branch.id, { employee_status: 'frozen' })
    expect(await act(branch.manager, 'deposit')).toBe('ok')
    for (const refused of [
      act(branch.manager, 'edit'),
      act(branch.manager, 'deposit', other.id),
      act(stranger.director, 'deposit'),
      act(frozen, 'deposit'),
    ]) {
      expect(await refused).toBe('42501 Bu amal uchun ruxsat yo‘q')
    }
  })

  it('stays at 0 until it is set up, whatever happens to records', async () => {
    const before = await branch.saveSale({ naxt: 500 })
    await test.ask(test.director, `select asset_action($1, 'delete', null, 'yopildi')`, [branch.id], noon)
    await test.remove('sales', before)
    await test.remove('sales', await branch.saveSale({ naxt: 500 }))
    expect(await branch.reserve()).toEqual(['adjust 1000000 -1000000 03-10 yopildi'])
    expect(await branch.balances()).toMatchObject({ reserve: 0 })
  })
})

describe('a counted reserve', () => {
  const at = (hour: number) => `${day}T${hour}:00:00+05:00`
  const act = (action: string, amount: number | null, hour: number) =>
    test.ask(test.director, 'select asset_action($1, $2, $3, null)', [branch.id, action, amount], at(hour))
  const enterExpired = (amount: number, hour: number) =>
    test.ask(
      branch.manager,
      `insert into expired_products (branch_id, year, month, amount, sana) values ($1, 2026, 3, $2, $3)
       on conflict (branch_id, year, month) do update set amount = excluded.amount, sana = excluded.sana`,
      [branch.id, amount, day],
      at(hour),
    )
  const reserve = async () => (await branch.balances())?.reserve
  /** What the history shows at its end; its rows must add up to it. */
  async function history() {
    const rows = await test.stored<{ before: number; after: number }>(
      `select balance_before::float8 as before, balance_after::float8 as after from branch_asset_logs
       where branch_id = $1 and not is_deleted and coalesce(transfer_status, 'approved') = 'approved' order by sana, created_at, id`,
      [branch.id],
    )
    expect(rows.map(({ before }) => before)).toEqual([0, ...rows.slice(0, -1).map(({ after }) => after)])
    return rows.at(-1)?.after
  }

  it.each(['2026-03-09', day])('stands when a sale, its returns and a delivery of %s are corrected', async (sana) => {
    const supplier = randomUUID()
    await test.ask(test.director, `insert into suppliers (id, nom) values ($1, 'Nika')`, [supplier])
    const sale = await branch.save(branch.manager, 'sales', { user_id: branch.manager.id, sana, naxt: 500 }, at(13))
    const returned = await branch.save(branch.manager, 'customer_returns', { sana, summa: 60, sale_id: sale }, at(13))
    const paidByNextShift = await branch.save(branch.manager, 'customer_returns', { sana, summa: 40 }, at(13))
    const goods = { supplier_id: supplier, tur: 'qarz', miqdor: 800, sana }
    const [changed, removed] = [
      await branch.save(test.director, 'supplier_transactions', goods, at(13)),
      await branch.save(test.director, 'supplier_transactions', goods, at(13)),
    ]
    await act('edit', 5000, 14)
    await test.ask(test.director, 'update sales set naxt = 900 where id = $1', [sale], at(15))
    await test.ask(test.director, `select audit_edit('supplier_transactions', $1, '{"miqdor": 100}', 'xato summa')`, [changed], at(15))
    for (const [table, id] of [
      ['supplier_transactions', removed],
      ['customer_returns', returned],
      ['customer_returns', paidByNextShift],
      ['sales', sale],
    ])
      await test.ask(test.director, `select audit_soft_delete($1, $2, 'xato kiritilgan')`, [table, id], at(16))
    expect([await reserve(), await history()]).toEqual([5000, 5000])
    await act('deposit', 70, 17)
    expect([await reserve(), await history()]).toEqual([5070, 5070])
  })

  it('stands when the sale of its day is deleted and entered anew with its return', async () => {
    const enterDay = async (naxt: number, hour: number) => {
      const sale = await branch.save(branch.manager, 'sales', { user_id: branch.manager.id, sana: day, naxt }, at(hour))
      await branch.save(branch.manager, 'customer_returns', { sana: day, summa: 60, sale_id: sale }, at(hour))
      return sale
    }
    const mistake = await enterDay(900, 13)
    await act('edit', 5000, 14)
    await test.ask(test.director, `select audit_soft_delete('sales', $1, 'xato kiritilgan')`, [mistake], at(15))
    await enterDay(500, 16)
    expect([await reserve(), await history()]).toEqual([5000, 5000])
  })

  it('stands when a sale and its return are entered for the right day before the wrong one goes', async () => {
    const enterFor = async (sana: string, hour: number) => {
      const sale = await branch.save(branch.manager, 'sales', { user_id: branch.manager.id, sana, naxt: 900 }, at(hour))
      await branch.save(branch.manager, 'customer_returns', { sana, summa: 60, sale_id: sale }, at(hour))
      return sale
    }
    const mistake = await enterFor('2026-03-09', 13)
    await act('edit', 5000, 14)
    await enterFor(day, 15)
    await test.ask(test.director, `select audit_soft_delete('sales', $1, 'xato sana')`, [mistake], at(16))
    expect([await reserve(), await history()]).toEqual([5000, 5000])
  })

  it('stands when it begins anew from nothing', async () => {
    const sale = await branch.save(branch.manager, 'sales', { user_id: branch.manager.id, sana: day, naxt: opening }, at(13))
    await act('init', 5000, 14)
    await test.ask(test.director, 'update sales set naxt = 900 where id = $1', [sale], at(15))
    expect([await reserve(), await history()]).toEqual([5000, 5000])
  })

  it('holds from its beginning what was sold before and entered late', async () => {
    const late = { user_id: branch.manager.id, sana: '2026-03-09', naxt: 500 }
    const sale = await branch.save(branch.manager, 'sales', late, at(13))
    expect([await reserve(), await history()]).toEqual([opening, opening])
    await test.ask(test.director, 'update sales set sana = $2 where id = $1', [sale, day], at(14))
    expect([await reserve(), await history()]).toEqual([opening - 500, opening - 500])
  })

  it('is left only by the expired goods that were found since', async () => {
    await enterExpired(90, 13)
    await act('edit', 5000, 14)
    // A mistyped amount, and its corrections.
    for (const [amount, left] of [
      [14, 5000],
      [140, 4950],
      [100, 4990],
    ] as const) {
      await enterExpired(amount, 15)
      expect([await reserve(), await history()]).toEqual([left, left])
    }
    await act('delete', null, 16)
    await enterExpired(200, 17)
    await act('init', 5000, 18)
    for (const [amount, left] of [
      [230, 4970],
      [220, 4980],
    ] as const) {
      await enterExpired(amount, 19)
      expect([await reserve(), await history()]).toEqual([left, left])
    }
  })

  it('is changed by what a transfer moves later, and not by its correction', async () => {
    const other = await test.newBranch()
    const call = async (sql: string, values: unknown[], hour: number) =>
      (await test.ask<{ id: string }>(test.director, sql, values, at(hour)))[0]
    const sent = await call(`select transfer_branch_asset($1, $2, 200, null, null) ->> 'group_id' as id`, [branch.id, other.id], 13)
    await act('edit', 5000, 14)
    await call('select approve_branch_transfer($1, null)', [sent?.id], 15)
    expect([await reserve(), await history(), (await other.balances())?.reserve]).toEqual([4800, 4800, opening + 200])
    await act('edit', 6000, 16)
    await call(`select reverse_branch_transfer($1, 'xato filial', null)`, [sent?.id], 17)
    expect([await reserve(), await history(), (await other.balances())?.reserve]).toEqual([6200, 6200, opening])
  })

  it('takes the goods that were on their way when it closed and began anew', async () => {
    const other = await test.newBranch()
    const id = randomUUID()
    await test.ask(test.director, 'select transfer_branch_asset($1, $2, 200, null, null, $3)', [other.id, branch.id, id], at(13))
    await act('delete', null, 14)
    const nextDay = (sql: string, values: unknown[], hour: number) => test.ask(test.director, sql, values, `2026-03-11T${hour}:00:00+05:00`)
    await nextDay(`select asset_action($1, 'init', 5000, null)`, [branch.id], 10)
    await nextDay('select approve_branch_transfer($1, null)', [id], 11)
    expect([await reserve(), await history()]).toEqual([5200, 5200])
  })
})

describe('a transfer', () => {
  const reason = 'xato filial'
  let other: LedgerBranch
  let stranger: typeof test.director
  beforeEach(async () => {
    other = await test.newBranch()
    stranger = (await test.newPharmacy()).director
  })

  const call = (person: typeof test.director, procedure: string, ...values: unknown[]) =>
    test.tryTo(person, `select ${procedure}(${values.map((_, i) => `$${i + 1}`)})`, values)
  const send = (amount: number, id = randomUUID()) =>
    call(branch.manager, 'transfer_branch_asset', branch.id, other.id, amount, 'shampun', null, id)
  const reserves = async () => [(await branch.balances())?.reserve, (await other.balances())?.reserve]
  async function sent(amount = 200, id = randomUUID()) {
    expect(await send(amount, id)).toBe('ok')
    return id
  }
  const pairOf = (id: string) =>
    test.stored<{ id: string; status: string }>(
      'select id, transfer_status as status from branch_asset_logs where transfer_group_id = $1 order by type desc',
      [id],
    )

  it('moves money when the receiver agrees, and back when the director says so', async () => {
    const id = await sent()
    expect(await send(200, id)).toBe('ok')
    expect(await pairOf(id)).toHaveLength(2)
    expect(await reserves()).toEqual([opening, opening])

    expect(await call(branch.manager, 'approve_branch_transfer', id, null)).toBe('42501 Bu amal uchun ruxsat yo‘q')
    expect(await call(other.manager, 'approve_branch_transfer', id, null)).toBe('ok')
    expect(await call(other.manager, 'approve_branch_transfer', id, null)).toBe("P0001 Transfer allaqachon ko'rib chiqilgan")
    expect(await reserves()).toEqual([opening - 200, opening + 200])
    expect(await test.stored(`select title from branch_events where event_type = 'transfer' and branch_id = $1`, [other.id])).toHaveLength(
      1,
    )

    expect(await call(branch.manager, 'reverse_branch_transfer', id, reason, null)).toMatch(/^42501/)
    expect(await call(test.director, 'reverse_branch_transfer', id, reason, null)).toBe('ok')
    expect(await reserves()).toEqual([opening, opening])
    expect((await other.reserve()).at(-1)).toMatch(/^adjust 200 0 .* Transfer qaytarildi: xato filial$/)
  })

  it('changes the reserves on the day on which it is accepted', async () => {
    const id = randomUUID()
    await test.ask(branch.manager, `select transfer_branch_asset($1, $2, 200, 'shampun', null, $3)`, [branch.id, other.id, id], noon)
    await test.ask(other.manager, 'select approve_branch_transfer($1, null)', [id], '2026-03-11T09:00:00+05:00')
    expect(await branch.reserve()).toEqual(['transfer_out 200 -200 03-11 shampun'])
  })

  it('is refused by the receiver and taken back by the sender', async () => {
    const [refused, takenBack] = [await sent(), await sent()]
    expect(await call(branch.manager, 'reject_branch_transfer', refused, reason, null)).toMatch(/^42501/)
    expect(await call(other.manager, 'reject_branch_transfer', refused, reason, null)).toBe('ok')
    expect(await call(other.manager, 'cancel_branch_transfer', takenBack, null)).toMatch(/^42501/)
    expect(await call(branch.manager, 'cancel_branch_transfer', takenBack, null)).toBe('ok')
    expect([...(await pairOf(refused)), ...(await pairOf(takenBack))].map(({ status }) => status)).toEqual([
      'rejected',
      'rejected',
      'cancelled',
      'cancelled',
    ])
    expect(await reserves()).toEqual([opening, opening])
  })

  it('needs two reserves and enough money, also at the approval', async () => {
    const foreign = await (await test.newPharmacy()).newBranch()
    const cases: [string, unknown[]][] = [
      ['42501 Bu amal uchun ruxsat yo‘q', [other.id, branch.id, 5]],
      ["P0001 Filial bir xil bo'lmasligi kerak", [branch.id, branch.id, 5]],
      ['P0001 Musbat summa kiriting', [branch.id, other.id, 0]],
      ['P0001 Filial qoldig‘i sozlanmagan', [branch.id, foreign, 5]],
      ['P0001 Balans yetarli emas', [branch.id, other.id, opening + 1]],
    ]
    for (const [refusal, values] of cases) {
      expect(await call(branch.manager, 'transfer_branch_asset', ...values, null, null)).toBe(refusal)
    }
    const [first, second] = [await sent(opening), await sent(opening)]
    expect(await call(other.manager, 'approve_branch_transfer', first, null)).toBe('ok')
    expect(await call(other.manager, 'approve_branch_transfer', second, null)).toBe('P0001 Balans yetarli emas')
    expect(await reserves()).toEqual([0, 2 * opening])
  })

  it('arrives although its sender has closed meanwhile, and who is closed sends nothing more', async () => {
    const id = await sent()
    await test.ask(test.director, `select archive_entity('branch', $1, null)`, [branch.id])
    expect(await call(other.manager, 'approve_branch_transfer', id, null)).toBe('ok')
    expect(await reserves()).toEqual([opening - 200, opening + 200])
    expect(await call(test.director, 'transfer_branch_asset', branch.id, other.id, 5, null, null)).toBe('P0001 Filial qoldig‘i sozlanmagan')
  })

  it('is corrected within what the sender has, also when a side has closed since', async () => {
    const id = await sent()
    await call(test.director, 'approve_branch_transfer', id, null)
    const rows = (await pairOf(id)).map((row) => row.id)
    const correct = (amount: number, from = branch.id, to = other.id) =>
      call(test.director, 'edit_transfer_pair', ...rows, amount, from, to, 'izoh')
    expect(await correct(opening + 1)).toBe('P0001 Balans yetarli emas')
    expect(await correct(opening)).toBe('ok')
    expect(await reserves()).toEqual([0, 2 * opening])
    expect(await correct(opening + 1, other.id, branch.id)).toBe('P0001 Balans yetarli emas')

    await test.ask(test.director, `select archive_entity('branch', $1, null)`, [other.id])
    expect(await correct(opening)).toBe('ok')
    expect(await correct(opening, other.id, branch.id)).toBe('P0001 Filial qoldig‘i sozlanmagan')
  })

  it('is corrected and deleted by its two rows', async () => {
    const third = await test.newBranch()
    const id = await sent()
    await call(test.director, 'approve_branch_transfer', id, null)
    const [out, into] = (await pairOf(id)).map((row) => row.id)
    const [wrong] = (await pairOf(await sent())).slice(1)
    expect(await call(test.director, 'edit_transfer_pair', out, wrong?.id, 500, branch.id, third.id, null)).toBe('P0001 Yozuv topilmadi')
    expect(await call(stranger, 'delete_transfer_pair', out, into, reason)).toBe('P0001 Yozuv topilmadi')

    expect(await call(test.director, 'edit_transfer_pair', out, into, 500, branch.id, third.id, null)).toBe('ok')
    expect([...(await reserves()), (await third.balances())?.reserve]).toEqual([opening - 500, opening, opening + 500])
    expect(await call(test.director, 'delete_transfer_pair', out, into, 'xato')).toBe("P0001 Sabab kamida 5 belgi bo'lishi kerak")
    expect(await call(test.director, 'delete_transfer_pair', out, into, reason)).toBe('ok')
    expect([...(await reserves()), (await third.balances())?.reserve]).toEqual([opening, opening, opening])
    expect(await call(test.director, 'delete_transfer_pair', out, into, reason)).toBe('P0001 Yozuv topilmadi')
    expect(await test.stored(`select action, reason from audit_log where record_id = $1 and action <> 'INSERT'`, [out])).toEqual([
      { action: 'SOFT_DELETE', reason },
    ])
  })
})

it('owes no sales of the days on which it was closed', async () => {
  await test.stored(`update branches set created_at = '2026-01-01' where id = $1`, [branch.id])
  await test.ask(test.director, `select archive_entity('branch', $1, null)`, [branch.id], '2026-02-14T20:00:00+05:00')
  await test.ask(test.director, `select restore_entity('branch', $1)`, [branch.id], '2026-03-07T08:00:00+05:00')
  for (const sana of ['2026-02-08', '2026-02-11', '2026-02-12', '2026-03-08', day]) await branch.saveSale({ naxt: 500 }, sana)
  const owed = `select to_char(sana, 'MM-DD') as day from muammo_savdosiz_kunlar() where branch_id = $1 order by sana`
  const days = await test.ask<{ day: string }>(test.director, owed, [branch.id], noon)
  expect(days.map((row) => row.day)).toEqual(['02-09', '02-10', '02-13', '03-07', '03-09'])
  // 4 of 9 days
  expect(await test.ask(test.director, 'select recompute_branch_rating($1)::float8 as score', [branch.id], noon)).toEqual([{ score: 22.2 }])
})

it('owes no sale of a Sunday on which nobody came to work, and of a holiday', async () => {
  await test.stored(`update branches set created_at = '2026-03-07T08:00:00+05:00' where id = $1`, [branch.id])
  const owed = async () => {
    const days = `select to_char(sana, 'MM-DD') as day from muammo_savdosiz_kunlar() where branch_id = $1 order by sana`
    return (await test.ask<{ day: string }>(test.director, days, [branch.id], noon)).map((row) => row.day)
  }
  expect(await owed(), 'it has not opened yet').toEqual([])
  await branch.saveSale({ naxt: 500 }, '2026-03-06')
  expect(await owed(), 'a branch without attendance may have sold on each day').toEqual(['03-07', '03-08', '03-09'])
  for (const day of ['2026-03-07', '2026-03-09']) {
    await test.database.owner.query(
      'insert into attendance (pharmacy_id, user_id, branch_id, keldim_vaqt, ketdim_vaqt) values ($1, $2, $3, $4, $4)',
      [test.pharmacy.id, branch.manager.id, branch.id, `${day}T00:30:00+05:00`],
    )
  }
  await test.stored(`update branches set created_at = '2026-02-20' where id = $1`, [branch.id])
  expect(await owed(), 'nor of the weeks before its first day of work').toEqual(['03-07', '03-09'])
  await test.stored(`delete from attendance where keldim_vaqt > '2026-03-08'`)
  expect(await owed(), 'on the Monday nobody came to any branch').toEqual(['03-07'])

  await branch.saveSale({ naxt: 500 }, '2026-03-07')
  const waitedFor = `select to_char(sanadan, 'MM-DD') as day from ochiq_smena($1)`
  const monday = await test.ask(test.director, waitedFor, [branch.id], '2026-03-09T12:00:00+05:00')
  expect(monday, 'the drawer waits for the takings of today').toEqual([{ day: '03-09' }])

  const elsewhere = await test.newBranch()
  await test.stored(
    `insert into attendance (pharmacy_id, user_id, branch_id, keldim_vaqt, ketdim_vaqt)
     select $1, $2, $3, came, came from unnest('{2026-03-08 09:00, 2026-03-09 09:00}'::timestamptz[]) came`,
    [test.pharmacy.id, elsewhere.manager.id, elsewhere.id],
  )
  expect(await owed(), 'it alone was shut on a working day').toEqual(['03-09'])
  await test.stored('delete from attendance where branch_id = $1', [elsewhere.id])
  expect(await owed()).toEqual([])
  await elsewhere.saveSale({ naxt: 500 }, '2026-03-09')
  expect(await owed(), 'the other branch has sold without attendance').toEqual(['03-09'])
})

it('names who manages a branch, also after he has gone', async () => {
  const successor = await test.pharmacy.hire('menejer', branch.id)
  const manager = async () => (await test.stored('select manager_user_id as id from branches where id = $1', [branch.id]))[0]?.id
  expect(await manager()).toBe(branch.manager.id)
  await test.stored('update profiles set branch_id = $2 where user_id = $1', [branch.manager.id, await test.pharmacy.newBranch()])
  expect(await manager()).toBe(successor.id)
  await test.stored('update profiles set branch_id = $2 where user_id = $1', [branch.manager.id, branch.id])
  expect(await manager()).toBe(successor.id)
  await test.stored(`update profiles set employee_status = 'archived' where user_id = $1`, [successor.id])
  expect(await manager()).toBe(branch.manager.id)
})

it('rates a branch by arrivals in time and by days with a sale, and tells its sales day by day', async () => {
  // What happened at other branches tells whether a day was a holiday.
  for (const table of ['attendance', 'customer_returns', 'sales']) await test.stored(`delete from ${table}`)
  const other = await test.newBranch()
  await test.stored(`update branches set created_at = '2026-01-01' where id = $1`, [branch.id])
  await test.stored(`update profiles set created_at = '2026-01-01' where branch_id = $1`, [branch.id])
  for (const came of ['03-03T08:55', '03-04T09:15', '03-04T14:00', '03-05T09:16', '03-06T12:00']) {
    await test.database.owner.query(
      `insert into attendance (pharmacy_id, user_id, branch_id, keldim_vaqt, ketdim_vaqt) values ($1, $2, $3, $4, $4)`,
      [test.pharmacy.id, branch.manager.id, branch.id, `2026-${came}:00+05:00`],
    )
  }
  for (const sana of ['2026-03-08', day]) await branch.saveSale({ naxt: 500, uyga_pul: 70, qora_kassa: 9 }, sana)
  expect(await test.ask(test.director, 'select recompute_branch_rating($1)::float8 as score', [branch.id], noon)).toEqual([{ score: 41.7 }])
  expect(await test.tryTo(branch.manager, 'select recompute_branch_rating($1)', [branch.id])).toMatch(/^42501/)

  const summary = `select to_char(transaction_date, 'DD') || ' ' || total_sales as row from get_branch_daily_summary($1, '2026-03-06', $2)`
  const rows = async (person: typeof test.director) =>
    (await test.ask<{ row: string }>(person, summary, [branch.id, day], noon)).map(({ row }) => row)
  expect(await rows(test.director), 'nobody came on the 7th and the 9th').toEqual(['06 0', '08 570', '10 570'])
  expect(await rows(other.manager)).toEqual(['06 0'])
  const endless = [
    ['-infinity', day],
    [day, 'infinity'],
    ['2016-01-01', day],
  ]
  for (const [from, to] of endless)
    expect(await test.tryTo(branch.manager, 'select get_branch_daily_summary($1, $2, $3)', [branch.id, from, to])).toMatch('10 yil')
  await test.stored(`update branches set archived_at = '2026-03-06' where id = $1`, [branch.id])
  expect(await rows(test.director), 'a closed branch owes no sale').toEqual(['08 570', '10 570'])
})

it("replaces a month's expired goods", async () => {
  const month = `insert into expired_products (branch_id, year, month, amount, sana, note) values ($1, 2026, 3, $2, $3, 'sirop')
    on conflict (branch_id, year, month) do update set amount = excluded.amount, sana = excluded.sana`
  await test.ask(branch.manager, month, [branch.id, 90, day], noon)
  expect(await branch.reserve()).toEqual(['expired 90 -90 03-10 sirop'])
  await test.ask(branch.manager, month, [branch.id, 50, '2026-03-12'], noon)
  expect(await branch.reserve()).toEqual(['expired 50 -50 03-12 sirop'])
  expect(await branch.balances()).toMatchObject({ reserve: opening - 50 })
})

it('moves expired goods to the reserve of another branch', async () => {
  const goods = await branch.save(branch.manager, 'expired_products', { year: 2026, month: 3, amount: 90, sana: day })
  const other = await test.newBranch()
  await test.ask(test.director, 'update expired_products set branch_id = $2 where id = $1', [goods, other.id], noon)
  expect(await branch.reserve()).toEqual([])
  expect(await other.reserve()).toEqual(['expired 90 -90 03-10'])
  expect([await branch.balances(), await other.balances()]).toMatchObject([{ reserve: opening }, { reserve: opening - 90 }])
})

it("shows the branch's public page and takes messages by its code", async () => {
  const employee = await test.pharmacy.hire('xodim', branch.id)
  const frozen = await test.pharmacy.hire('xodim', branch.id, { employee_status: 'frozen' })
  const send = (publicId: string, more: Values = {}) => {
    const { kind = 'feedback', message = 'Rahmat', about = null, rating = 5, phone = null, photo = null } = more
    const sql = 'select submit_customer_feedback($1, $2, $3, $4, $5, null, $6, $7, null, null)'
    return test.tryTo(anonymous, sql, [publicId, kind, message, about, rating, phone, photo])
  }
  const [info] = await test.stored<{ public_id: string }>('select public_id from branch_public_info where branch_id = $1', [branch.id])
  const [code, oldCode] = [info?.public_id ?? '', '0'.repeat(32)]

  const staff = await test.ask<{ lavozim: string }>(anonymous, 'select lavozim from list_branch_public_employees($1)', [code])
  expect(staff.map((row) => row.lavozim).sort()).toEqual(['menejer', 'xodim'])
  expect(await test.ask(anonymous, 'select get_public_pharmacy_name($1) as name', [code])).toEqual([{ name: 'Shifo' }])
  expect(await test.ask(anonymous, 'select get_public_pharmacy_name($1) as name', [oldCode])).toEqual([{ name: null }])
  expect(await test.ask(anonymous, 'select * from get_branch_public_info($1)', [oldCode])).toEqual([])
  const shownName = () => test.ask(anonymous, 'select display_name as name from get_branch_public_info($1)', [code])
  expect(await shownName()).toEqual(await test.stored('select nom as name from branches where id = $1', [branch.id]))
  await test.ask(branch.manager, `update branch_public_info set display_name = 'Bosh dorixona' where branch_id = $1`, [branch.id])
  expect(await shownName()).toEqual([{ name: 'Bosh dorixona' }])

  // Sent again after an answer that got lost, it is there once.
  for (const _attempt of [1, 2]) expect(await send(code, { about: employee.id, phone: '+998 90 123 45 67' })).toBe('ok')
  expect(await send(oldCode)).toBe('P0001 QR kod yaroqsiz')
  const photo = 'https://example.com/a.png'
  for (const wrong of [{ kind: 'spam' }, { rating: 6 }, { message: 'x'.repeat(2001) }, { phone: '90' }, { about: frozen.id }, { photo }]) {
    expect(await send(code, wrong)).toMatch(/^P0001/)
  }
  expect(await test.ask(branch.manager, 'select kind, status, is_read from customer_submissions')).toEqual([
    { kind: 'feedback', status: 'new', is_read: false },
  ])
  const told = await test.stored<{ user_id: string }>('select user_id from notifications where link = $1', [
    `/customer-relations/${branch.id}/feedback`,
  ])
  expect(told.map(({ user_id }) => user_id).sort()).toEqual([test.director.id, branch.manager.id].sort())

  // Where nobody reads what customers write, the page takes nothing.
  const turn = (modules: string) =>
    test.ask(
      test.director,
      `insert into app_settings (key, value) values ('modules', $1) on conflict (pharmacy_id, key) do update set value = excluded.value`,
      [modules],
    )
  await turn('{"customer_relations": false}')
  expect(await send(code, { message: 'Ertaga' })).toBe('P0001 QR kod yaroqsiz')
  await turn('{}')

  const flood = `select submit_customer_feedback($1, 'feedback', 'x' || n, null, null, null, null, null, null, null) from generate_series(1, $2::int) n`
  expect(await test.tryTo(anonymous, flood, [code, 99])).toBe('ok')
  expect(await send(code, { message: 'yana' })).toBe('P0001 Murojaatlar juda ko‘p. Keyinroq urinib ko‘ring')
})

it("takes a branch's picture from the director of its pharmacy alone", async () => {
  const stranger = await test.newPharmacy()
  const path = `${branch.id}/cover.jpg`
  for (const person of [branch.manager, stranger.director]) expect(await test.storeFile(person, 'branch-images', path)).toMatch(/^42501/)
  expect(await test.storeFile(test.director, 'branch-images', path)).toBe('ok')
})
