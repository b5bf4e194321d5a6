import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest'
import type { Person } from '../../testDatabase.ts'
import { day, type LedgerBranch, noon, openPharmacy, type Values } from '../../testPharmacy.ts'

let test: Awaited<ReturnType<typeof openPharmacy>>
let branch: LedgerBranch
let other: LedgerBranch
let seller: Person

beforeAll(async () => {
  test = await openPharmacy()
  other = await test.newBranch()
})
beforeEach(async () => {
  branch = await test.newBranch()
  seller = await test.pharmacy.hire('xodim', branch.id)
})
afterAll(() => test.close())

const noRight = 'Bu amal uchun ruxsat yo‘q'

/** What a procedure answers, or the text of its refusal. */
async function call(person: Person, procedure: string, ...values: unknown[]): Promise<unknown> {
  const places = values.map((_, i) => `$${i + 1}`)
  try {
    const [row] = await test.ask<{ answer: unknown }>(person, `select ${procedure}(${places}) as answer`, values, noon)
    return row?.answer || 'ok'
  } catch (error) {
    return (error as Error).message
  }
}

const open = (more: Values = {}, person = branch.manager) =>
  branch.save(person, 'motivation_campaigns', {
    medicine_name: 'Aspirin',
    total_quantity: 3,
    bonus_per_unit: 5000,
    start_date: day,
    end_date: '2026-03-20',
    ...more,
  })
const sell = async (campaign: string, serial: number | null, person = seller) => {
  const answer = await call(person, 'record_motivation_sale_by_serial', campaign, serial)
  return (answer as { reason?: string }).reason ?? answer
}
const giveBack = (campaign: string, serial: number, person = seller) =>
  call(person, 'record_motivation_return_by_serial', campaign, serial, 'siniq')
const pay = (campaign: string, amount: number, person = branch.manager, id = randomUUID()) =>
  call(person, 'pay_motivation_bonus', seller.id, branch.id, amount, campaign, null, id)
const change = (campaign: string, more: Values = {}, person = branch.manager) => {
  const row = { name: 'Aspirin', bonus: 5000, total: 3, start: day, end: '2026-03-20', image: null, ...more }
  return call(person, 'update_motivation_campaign', campaign, ...Object.values(row))
}

/** "left/total status" */
async function state(campaign: string) {
  const [row] = await test.stored<{ state: string }>(
    `select concat(remaining_quantity, '/', total_quantity, ' ', status) as state from motivation_campaigns where id = $1`,
    [campaign],
  )
  return row?.state
}
const units = async (campaign: string, status = 'available') =>
  (
    await test.stored<{ serial_no: number }>(
      'select serial_no from motivation_serials where campaign_id = $1 and status = $2 order by serial_no',
      [campaign, status],
    )
  ).map((unit) => unit.serial_no)

describe('a campaign', () => {
  it('begins with all its numbers free', async () => {
    const campaign = await open({ remaining_quantity: 1, status: 'sold_out' })
    expect(await state(campaign)).toBe('3/3 active')
    expect(await units(campaign)).toEqual([1, 2, 3])
    expect(await state(await open({ start_date: '2026-03-11' }))).toBe('3/3 pending')
    for (const total_quantity of [2.5, 10_001]) await expect(open({ total_quantity })).rejects.toThrow('Miqdorni kiriting')
  })

  it('is sold unit by unit, each once', async () => {
    const campaign = await open({ total_quantity: 2 })
    expect(await sell(campaign, 1)).toEqual({ success: true, is_last: false, bonus: 5000, medicine_name: 'Aspirin' })
    expect(await sell(campaign, 1)).toBe('Bu raqam allaqachon sotilgan')
    expect(await sell(campaign, 2)).toMatchObject({ is_last: true })
    expect(await state(campaign)).toBe('0/2 payment_pending')
  })

  it('takes one wrong number for a slip, and several for guesses', async () => {
    const campaign = await open()
    const attempts = async () =>
      (
        await test.stored<{ row: string }>(
          `select concat_ws(' ', reason_code, attempted_serial) as row from motivation_fraud_attempts where campaign_id = $1 order by 1`,
          [campaign],
        )
      ).map(({ row }) => row)
    for (const serial of [11, 11]) await sell(campaign, serial)
    expect(await attempts()).toEqual(['serial_not_exists 11', 'serial_not_exists 11'])
    await sell(campaign, 1)
    expect(await attempts()).toEqual([])
    for (const serial of [1, 12, 2]) await sell(campaign, serial)
    expect(await attempts()).toEqual(['serial_duplicate 1', 'serial_not_exists 12'])
  })

  it('refuses who has sold from it and works elsewhere now, and suspects him of nothing', async () => {
    const campaign = await open()
    const [moved, stranger] = [await test.pharmacy.hire('xodim', branch.id), await test.pharmacy.hire('xodim', other.id)]
    await sell(campaign, 1, moved)
    await test.stored('update profiles set branch_id = $2 where user_id = $1', [moved.id, other.id])
    for (const person of [moved, stranger]) expect(await sell(campaign, 2, person)).toBe('Bu motiv sizning filialingizga tegishli emas')
    const attempts = await test.stored('select employee_id from motivation_fraud_attempts where campaign_id = $1', [campaign])
    expect(attempts).toEqual([{ employee_id: stranger.id }])
  })

  it('refuses what cannot be sold', async () => {
    const colleague = await test.pharmacy.hire('xodim', other.id)
    const elsewhere = await test.newPharmacy()
    const stranger = await elsewhere.hire('xodim', await elsewhere.newBranch())
    const [campaign, paused, finished] = [await open(), await open(), await open()]
    await call(branch.manager, 'set_motivation_status', paused, 'pause')
    await call(branch.manager, 'set_motivation_status', finished, 'finish')
    const cases: [string, number | null, string, Person?][] = [
      [campaign, 0, "Motiv raqami noto'g'ri"],
      [campaign, null, "Motiv raqami noto'g'ri"],
      [randomUUID(), 1, 'Motiv topilmadi'],
      [campaign, 1, 'Motiv topilmadi', stranger],
      [finished, 1, 'Motivda dona qolmagan'],
      [paused, 1, "Motiv to'xtatilgan"],
      [await open({ start_date: '2026-03-11' }), 1, 'Motiv hali boshlanmagan'],
      [await open({ start_date: '2026-03-01', end_date: '2026-03-09' }), 1, 'Motiv muddati tugagan'],
      [campaign, 1, 'Bu motiv sizning filialingizga tegishli emas', colleague],
      [campaign, 4, "Bu raqam ushbu motivda yo'q"],
      [campaign, 1, noRight, test.director],
    ]
    for (const [id, serial, reason, person] of cases) expect(await sell(id, serial, person)).toBe(reason)

    await call(branch.manager, 'set_motivation_status', paused, 'resume')
    expect(await sell(paused, 1)).toMatchObject({ success: true })
    await call(branch.manager, 'set_motivation_status', paused, 'archive')
    expect(await sell(paused, 2)).toBe('Motiv yakunlangan')
  })

  it('takes a unit back with the bonus of its seller', async () => {
    const campaign = await open({ total_quantity: 2 })
    const colleague = await test.pharmacy.hire('xodim', branch.id)
    await sell(campaign, 2)
    expect(await giveBack(campaign, 2, await test.pharmacy.hire('xodim', other.id))).toEqual({
      success: false,
      reason: 'Bu raqam sizning filialingizga tegishli emas',
    })
    expect(await giveBack(campaign, 2, colleague)).toEqual({ success: true, bonus_reverted: 5000 })
    expect(await test.stored('select employee_id, returned_bonus::int, reason from motivation_returns')).toEqual([
      { employee_id: seller.id, returned_bonus: 5000, reason: 'siniq' },
    ])
    const refusals: [number, string][] = [
      [1, 'Bu raqam hali sotilmagan'],
      [2, 'Bu raqam avval qaytarilgan'],
      [3, 'Bu raqam ushbu motivga tegishli emas'],
    ]
    for (const [serial, reason] of refusals) expect(await giveBack(campaign, serial)).toEqual({ success: false, reason })
    expect(await state(campaign)).toBe('2/2 active')

    // The last one may have been mistyped.
    for (const serial of [1, 2]) await sell(campaign, serial)
    expect(await change(campaign, { total: 5 })).toBe("Motiv yakunlangan, miqdorini o'zgartirib bo'lmaydi")
    await giveBack(campaign, 1)
    expect(await state(campaign)).toBe('1/2 active')
    await call(branch.manager, 'set_motivation_status', campaign, 'finish')
    await giveBack(campaign, 2)
    expect(await state(campaign)).toBe('0/2 sold_out')
  })

  it('pays who holds a number that a colleague had sold by mistake, and suspects neither', async () => {
    const campaign = await open({ total_quantity: 1 })
    const colleague = await test.pharmacy.hire('xodim', branch.id)
    await sell(campaign, 1)
    expect(await sell(campaign, 1, colleague)).toMatch(/^Bu raqam allaqachon sotilgan\. Sotgan: .* o'zi qaytarsin$/)
    const attempts = () => test.stored('select employee_id from motivation_fraud_attempts where campaign_id = $1', [campaign])
    expect(await attempts()).toEqual([{ employee_id: colleague.id }])
    await giveBack(campaign, 1)
    expect(await sell(campaign, 1, colleague)).toMatchObject({ success: true, bonus: 5000 })
    expect(await attempts()).toEqual([])
  })

  it('pays nobody who returned the sale of a colleague, and tells him whose bonus is gone', async () => {
    const campaign = await open()
    const colleague = await test.pharmacy.hire('xodim', branch.id)
    for (const person of [colleague, branch.manager]) {
      await sell(campaign, 1)
      await giveBack(campaign, 1, person)
      expect(await sell(campaign, 1, person)).toMatch('siz qaytargansiz')
    }
    expect(await test.stored('select from motivation_fraud_attempts where campaign_id = $1', [campaign])).toEqual([])
    const told = await test.stored<{ message: string }>('select message from notifications where user_id = $1', [seller.id])
    expect(told).toEqual(Array(2).fill({ message: expect.stringMatching(/Aspirin, №1\. .*5\s000 so'm/) }))

    // Who returned only his own sale goes on, and so does everybody else.
    const third = await test.pharmacy.hire('xodim', branch.id)
    for (const person of [third, third, seller]) {
      expect(await sell(campaign, 1, person)).toMatchObject({ success: true })
      await giveBack(campaign, 1, person)
    }
  })

  it('tells the director of each bonus that a manager sets, and of each unit that somebody takes back from a colleague', async () => {
    const manager = await test.pharmacy.hire('menejer', branch.id, { ism: 'Karim' })
    const told = (link: string) =>
      test.stored(
        `select title, replace(message, U&'\\00A0', ' ') as message from notifications where user_id = $1 and link = $2 order by title, message`,
        [test.director.id, link],
      )
    const campaign = await open({}, manager)
    for (const bonus of [90_000, 90_000, 5000]) await change(campaign, { bonus }, manager)
    await change(campaign, { bonus: 6000 }, test.director)
    for (const serial of [1, 2]) await sell(campaign, serial)
    await giveBack(campaign, 1)
    await giveBack(campaign, 2, manager)
    expect(await told(`/motivation/${campaign}`)).toEqual([
      { title: "Motiv bonusi o'zgartirildi", message: "Aspirin: 5 000 so'm → 90 000 so'm. Kim: Karim" },
      { title: "Motiv bonusi o'zgartirildi", message: "Aspirin: 90 000 so'm → 5 000 so'm. Kim: Karim" },
      { title: 'Motiv qaytarildi', message: expect.stringContaining('Karim hamkasbi sotgan donani qaytardi: Aspirin, №2. Sotgan: xodim') },
      { title: 'Yangi motiv', message: "Aspirin: 5 000 so'm. Kim: Karim" },
    ])

    const quickSale = { title: 'Sirop', total_amount: 700_000, bonus_pct: 40, start_date: day, end_date: day }
    for (const person of [manager, test.director]) await branch.save(person, 'srog_campaigns', { ...quickSale, created_by: person.id })
    expect(await told('/srog')).toEqual([{ title: 'Yangi kampaniya', message: "Sirop: 700 000 so'm, bonus 40%. Kim: Karim" }])
  })

  it('takes units of an older sale back, as many as were sold, with exactly their bonus', async () => {
    const campaign = await open()
    const own = { pharmacy_id: test.pharmacy.id, branch_id: branch.id, campaign_id: campaign, employee_id: seller.id }
    const sale = await test.insert('motivation_sales', { ...own, quantity: 3, bonus_amount: 10_000 })
    await test.stored(`update motivation_serials set status = 'sold', sale_id = $1 where campaign_id = $2 returning id`, [sale, campaign])
    expect(await giveBack(campaign, 3)).toEqual({ success: true, bonus_reverted: 3333 })
    expect(await units(campaign)).toEqual([3])
    const id = randomUUID()
    const giveSome = (quantity: number, event = randomUUID(), person = seller) =>
      call(person, 'record_motivation_return', sale, quantity, '', event)
    for (const _ of [1, 2]) expect(await giveSome(1, id)).toBe('ok')
    expect(await giveSome(2)).toBe('Faqat 1 dona qaytarish mumkin')
    expect(await giveSome(0.5)).toBe("Miqdor butun son bo'lishi kerak")
    expect(await giveSome(1, randomUUID(), other.manager)).toBe(noRight)
    expect(await giveSome(1)).toBe('ok')
    expect(
      await test.stored('select sum(returned_bonus)::text as bonus, count(*)::int from motivation_returns where campaign_id = $1', [
        campaign,
      ]),
    ).toEqual([{ bonus: '10000', count: 3 }])
  })

  it('gets more units and gives free ones up', async () => {
    const campaign = await open()
    await sell(campaign, 3)
    expect(await change(campaign, { total: 5, bonus: 7000, name: ' Paratsetamol ' })).toBe('ok')
    expect(await units(campaign)).toEqual([1, 2, 4, 5])
    expect(await sell(campaign, 4)).toMatchObject({ bonus: 7000, medicine_name: 'Paratsetamol' })
    expect(await change(campaign, { total: 3 })).toBe('ok')
    expect(await units(campaign)).toEqual([1])
    expect(await state(campaign)).toBe('1/3 active')
    expect(await change(campaign, { total: 1 })).toBe("Sotilgan donalardan kam miqdor kiritib bo'lmaydi")
    expect(await change(campaign, { total: 0 })).toBe('Miqdorni kiriting')
    expect(await change(campaign, {}, other.manager)).toBe(noRight)
    await test.stored('update motivation_campaigns set total_quantity = 15000 where id = $1 returning id', [campaign])
    expect(await change(campaign, { total: 15_000, name: 'Analgin' })).toBe('ok')
  })

  it('keeps what others have changed since the form of a correction opened', async () => {
    const campaign = await open()
    const _seen = {
      medicine_name: 'Aspirin',
      bonus_per_unit: 5000,
      total_quantity: 3,
      start_date: day,
      end_date: '2026-03-20',
      image_url: null,
    }
    expect(await change(campaign, { bonus: 7000, image: 'new.webp', _seen })).toBe('ok')
    expect(await change(campaign, { name: 'Paratsetamol', total: 4, _seen })).toBe('ok')
    expect(await change(campaign, { bonus: 6000, _seen })).toMatch(/^Yozuv hozirgina o'zgartirilgan/)
    expect(
      await test.stored('select medicine_name, bonus_per_unit::int as bonus, image_url from motivation_campaigns where id = $1', [
        campaign,
      ]),
    ).toEqual([{ medicine_name: 'Paratsetamol', bonus: 7000, image_url: 'new.webp' }])
    expect(await state(campaign)).toBe('4/4 active')
  })

  it('only writes statuses that change', async () => {
    const campaign = await open({ start_date: '2026-03-11' })
    const versions = () => test.stored('select id, xmin::text, status from motivation_campaigns order by id')
    const before = await versions()
    await call(seller, 'sync_motivation_statuses')
    expect(await versions()).toEqual(before)
    await test.ask(seller, 'select sync_motivation_statuses()', [], '2026-03-11T08:00:00+05:00')
    expect(await state(campaign)).toBe('3/3 active')
  })
})

describe('a bonus', () => {
  it('is paid once, and never more than was earned', async () => {
    const campaign = await open({ total_quantity: 1 })
    await sell(campaign, 1)
    expect(await pay(campaign, 5001)).toBe("Mavjud bonus: 5,000 so'm")
    const id = randomUUID()
    for (const _ of [1, 2]) expect(await pay(campaign, 3000, branch.manager, id)).toBe(id)
    expect(await pay(campaign, 2001)).toBe("Mavjud bonus: 2,000 so'm")
    expect(await state(campaign)).toBe('0/1 payment_pending')
    await pay(campaign, 2000, test.director)
    expect(await state(campaign)).toBe('0/1 sold_out')
    expect(await branch.cash()).toEqual(['employee_bonus out 3000 03-10']) // the director paid with his own money
    const messages = 'select message from notifications where user_id = $1 order by message'
    const told = await test.stored<{ message: string }>(messages, [seller.id])
    expect(told.map(({ message }) => message)).toEqual([
      expect.stringMatching(/^Aspirin: 2\s000 so'm naqd berildi\. Kim: direktor/),
      expect.stringMatching(/^Aspirin: 3\s000 so'm naqd berildi\. Kim: menejer/),
    ])
  })

  it('is still owed when a colleague brings units back after his payment', async () => {
    const colleague = await test.pharmacy.hire('xodim', branch.id)
    const campaign = await open({ total_quantity: 2 })
    await sell(campaign, 1)
    await sell(campaign, 2, colleague)
    await pay(campaign, 5000)
    await giveBack(campaign, 1)
    await sell(campaign, 1, colleague)
    expect(await state(campaign)).toBe('0/2 payment_pending')
  })

  it('keeps its campaign from being deleted until it is paid', async () => {
    const campaign = await open()
    await sell(campaign, 1)
    const remove = () => test.tryTo(test.director, 'update motivation_campaigns set is_deleted = true where id = $1', [campaign])
    expect(await remove()).toBe("P0001 To'lanmagan bonus bor: 5,000 so'm. Avval uni to'lang yoki motivni arxivlang")
    await pay(campaign, 5000)
    expect(await remove()).toBe('ok')
  })

  it('is corrected and cancelled with a trace', async () => {
    const campaign = await open()
    await sell(campaign, 1)
    const id = await pay(campaign, 5000)
    expect(await call(branch.manager, 'edit_motivation_payout', id, 4000, ' naqd ', 'xato yozilgan')).toBe('ok')
    expect(await call(branch.manager, 'edit_motivation_payout', id, 50_000, null, 'xato yozilgan')).toBe("Mavjud bonus: 5,000 so'm")
    expect(await branch.balances()).toMatchObject({ cash: -4000 })
    expect(await call(branch.manager, 'edit_motivation_payout', id, 0, null, 'xato yozilgan')).toBe("Miqdor noto'g'ri")
    expect(await call(branch.manager, 'delete_motivation_payout', id, 'xato yozilgan')).toBe('ok')
    expect(await branch.balances()).toMatchObject({ cash: 0 })
    expect(await call(branch.manager, 'delete_motivation_payout', id, 'xato yozilgan')).toBe('Yozuv topilmadi')
    expect(
      await test.stored(
        `select action, old_data ->> 'amount' as amount, reason from audit_log where record_id = $1 and action <> 'INSERT'
         order by created_at, action desc`,
        [id],
      ),
    ).toEqual([
      { action: 'UPDATE', amount: '5000', reason: 'xato yozilgan' },
      { action: 'SOFT_DELETE', amount: '4000', reason: 'xato yozilgan' },
    ])
    expect(await pay(campaign, 5000)).toMatch(/-/)
  })

  it('that is raised after a hand-over does not lower what its manager has signed for', async () => {
    const campaign = await open()
    for (const serial of [1, 2, 3]) await sell(campaign, serial)
    const id = await pay(campaign, 5000)
    await branch.saveSale({ uyga_pul: 50_000 })
    const handOver = `select inkassatsiya_topshir($1, 'uyga_pul', array[$2::date], 'data:image/png;base64,iVBORw0KGgo=', null)`
    await test.ask(branch.manager, handOver, [branch.id, day], noon)
    expect(await call(branch.manager, 'edit_motivation_payout', id, 15_000, null, 'xato yozilgan')).toBe('ok')
    expect(await branch.balances()).toMatchObject({ cash: -10_000 })
  })

  it('settles the oldest debt first, without any cash', async () => {
    const campaign = await open()
    for (const serial of [1, 2, 3]) await sell(campaign, serial)
    for (const [miqdor, time] of [
      [4000, '10'],
      [9000, '11'],
    ]) {
      await branch.save(branch.manager, 'employee_loans', { user_id: seller.id, miqdor, source: 'director' }, `${day}T${time}:00:00+05:00`)
    }
    const debts = async () =>
      (
        await test.stored<{ qoldiq: number }>('select qoldiq::int from employee_loans where user_id = $1 order by created_at', [seller.id])
      ).map((loan) => loan.qoldiq)
    const settle = (amount: number) =>
      call(branch.manager, 'pay_motivation_bonus_to_debt', seller.id, branch.id, amount, campaign, null, randomUUID())
    expect(await settle(13_001)).toBe('Xodimning ochiq qarzi yetarli emas')
    expect(await debts()).toEqual([4000, 9000])
    const payout = await settle(10_000)
    expect(await debts()).toEqual([0, 3000])
    expect(await branch.cash()).toEqual([])
    expect(await call(branch.manager, 'edit_motivation_payout', payout, 1, null, 'xato yozilgan')).toMatch('tahrirlab')
    await call(branch.manager, 'delete_motivation_payout', payout, 'xato yozilgan')
    expect(await debts()).toEqual([4000, 9000])
  })

  it("is a manager's to pay only for his own branch, whatever branch he names", async () => {
    const campaign = await open()
    await sell(campaign, 1)
    const payout = await pay(campaign, 1000)
    for (const person of [seller, other.manager]) {
      expect(await call(person, 'pay_motivation_bonus', seller.id, other.id, 1, campaign, null)).toBe(noRight)
      expect(await call(person, 'edit_motivation_payout', payout, 1, null, 'xato yozilgan')).toBe(noRight)
      expect(await call(person, 'delete_motivation_payout', payout, 'xato yozilgan')).toBe(noRight)
      expect(await call(person, 'set_motivation_status', campaign, 'finish')).toBe(noRight)
      expect(await call(person, 'transfer_motivation_serials', campaign, other.id, [2], 'kerak')).toBe(noRight)
    }
  })

  it('brings its manager the bonus that somebody else pays him', async () => {
    const { manager } = branch
    const campaign = await open()
    await sell(campaign, 1, manager)
    const payTo = (person: Person, way = 'bonus') =>
      call(person, `pay_motivation_${way}`, manager.id, branch.id, 1000, campaign, null, randomUUID())
    for (const way of ['bonus', 'bonus_to_debt']) expect(await payTo(manager, way)).toBe(noRight)
    const payout = await payTo(await test.pharmacy.hire('menejer', branch.id))
    expect(await call(manager, 'edit_motivation_payout', payout, 1, null, 'xato yozilgan')).toBe(noRight)
    expect(await call(manager, 'delete_motivation_payout', payout, 'xato yozilgan')).toBe(noRight)
    expect(await call(test.director, 'delete_motivation_payout', payout, 'xato yozilgan')).toBe('ok')
  })
})

describe('a transfer', () => {
  const move = (campaign: string, serials: number[], to = other.id, person = branch.manager) =>
    call(person, 'transfer_motivation_serials', campaign, to, serials, ' zaxira ko‘p ')
  const targetOf = async (campaign: string) => {
    const sql = 'select target_campaign_id as id from campaign_transfers where source_campaign_id = $1'
    return (await test.stored<{ id: string }>(sql, [campaign]))[0]?.id ?? ''
  }

  it('moves exactly the chosen units, with their numbers', async () => {
    const campaign = await open({ total_quantity: 10 })
    await sell(campaign, 5)
    expect(await move(campaign, [4, 5])).toBe("№5 raqami bo'sh emas")
    expect(await move(campaign, [1], branch.id)).toBe("Bir xil filialga o'tkazib bo'lmaydi")
    expect(await move(campaign, [])).toBe('Kamida bitta motiv raqamini tanlang')
    expect(await move(campaign, [2, 1])).toBe('ok')
    const target = await targetOf(campaign)
    expect([await state(campaign), await state(target)]).toEqual(['7/8 active', '2/2 active'])
    expect(await units(target)).toEqual([1, 2])
    expect(await sell(target, 1, other.manager)).toMatchObject({ success: true })

    // More of them go to the same campaign; new ones get numbers that neither branch has.
    await move(campaign, [10])
    expect(await state(target)).toBe('2/3 active')
    await change(target, { total: 4 }, other.manager)
    await change(campaign, { total: 8 })
    expect([await units(target), await units(campaign)]).toEqual([
      [2, 10, 11],
      [3, 4, 6, 7, 8, 9, 12],
    ])
    expect(
      await test.stored('select kind, amount::int, reason, target_campaign_id from campaign_transfers order by created_at, amount desc'),
    ).toEqual([
      { kind: 'motiv', amount: 2, reason: 'zaxira ko‘p', target_campaign_id: target },
      { kind: 'motiv', amount: 1, reason: 'zaxira ko‘p', target_campaign_id: target },
    ])
  })

  it('suspects nobody who holds a unit that the books have in another branch, and takes it back into the same campaign', async () => {
    const campaign = await open({ total_quantity: 2 })
    await move(campaign, [1])
    const elsewhere = /^Bu raqam boshqa filialga tegishli: /
    expect(await sell(campaign, 1)).toMatch(elsewhere)
    const target = await targetOf(campaign)
    expect(await sell(target, 2, other.manager)).toMatch(elsewhere)
    await move(campaign, [2])
    expect(await state(campaign)).toBe('0/0 sold_out')
    expect(await sell(campaign, 2)).toMatch(elsewhere)
    expect(await test.stored('select from motivation_fraud_attempts where campaign_id = any ($1)', [[campaign, target]])).toEqual([])

    await move(target, [1, 2], branch.id, other.manager)
    expect([await state(campaign), await state(target)]).toEqual(['2/2 active', '0/0 sold_out'])
    expect(await sell(target, 1, other.manager)).toMatch(elsewhere)
    expect(await sell(campaign, 1)).toMatchObject({ success: true })
  })

  it('keeps bonus and days where the receiving branch has changed its own', async () => {
    const campaign = await open()
    await move(campaign, [1])
    await change(await targetOf(campaign), { total: 1, bonus: 1 }, other.manager)
    await move(campaign, [2, 3])
    const rows = await test.stored(
      `select remaining_quantity::int as left, bonus_per_unit::int as bonus from motivation_campaigns
       where id in (select target_campaign_id from campaign_transfers where source_campaign_id = $1) order by bonus_per_unit`,
      [campaign],
    )
    expect(rows).toEqual([
      { left: 1, bonus: 1 },
      { left: 2, bonus: 5000 },
    ])
    expect(await state(campaign)).toBe('0/0 sold_out')
    expect(await move(campaign, [1])).toBe('Motiv sotuvda emas')
  })
})

describe('a quick sale', () => {
  const offer = (more: Values = {}, person = branch.manager) =>
    branch.save(person, 'srog_campaigns', {
      title: 'Yanvar',
      total_amount: 500_000,
      bonus_pct: 10,
      start_date: day,
      end_date: day,
      ...more,
    })
  const sellFor = (campaign: string, amount: number, person = seller) => call(person, 'record_srog_sale', campaign, amount, ' ')
  const rest = (id: string) =>
    test.stored('select total_amount::int as total, remaining_amount::int as rest, status from srog_campaigns where branch_id = $1', [id])

  it('goes on until nothing remains', async () => {
    const campaign = await offer()
    expect(await sellFor(campaign, 200_000)).toEqual({ is_last: false, bonus: 20_000 })
    expect(await sellFor(campaign, 300_001)).toBe('Qoldiqdan oshib ketdi')
    expect(await sellFor(campaign, 0)).toBe('Summa kiriting')
    expect(await sellFor(campaign, 1, other.manager)).toBe(noRight)
    expect(await sellFor(campaign, 300_000)).toEqual({ is_last: true, bonus: 30_000 })
    expect(await sellFor(campaign, 1)).toBe('Kampaniya yakunlangan')
    expect(await rest(branch.id)).toEqual([{ total: 500_000, rest: 0, status: 'completed' }])
    const [mistyped] = await test.stored<{ id: string }>('select id from srog_sales where campaign_id = $1 and amount = 300000', [campaign])
    await test.remove('srog_sales', mistyped?.id ?? '')
    expect(await rest(branch.id)).toEqual([{ total: 500_000, rest: 300_000, status: 'active' }])
    const told = `select from notifications where title = 'Muddati yaqin tovar sotuvi o''chirildi'`
    expect(await test.ask(seller, told)).toHaveLength(1)
    const yesterdays = await offer({ end_date: '2026-03-09' })
    expect(await sellFor(yesterdays, 1)).toBe('Muddat tugagan')
    await test.ask(seller, 'select record_srog_sale($1, 1, null)', [yesterdays], `${day}T04:59:00+05:00`)
    expect(await sellFor(await offer({ bonus_pct: 1 }), 150)).toMatchObject({ bonus: 2 })
  })

  it('moves a part of its rest to the same campaign of another branch', async () => {
    const to = await test.newBranch()
    const campaign = await offer()
    const move = (amount: number, person = branch.manager) => call(person, 'transfer_srog_campaign', campaign, to.id, amount, 'zaxira ko‘p')
    expect(await move(500_001)).toBe('Qoldiqdan oshib ketdi')
    expect(await move(1, to.manager)).toBe(noRight)
    for (const amount of [100_000, 400_000]) expect(await move(amount)).toBe('ok')
    expect(await rest(branch.id)).toEqual([{ total: 0, rest: 0, status: 'completed' }])
    expect(await rest(to.id)).toEqual([{ total: 500_000, rest: 500_000, status: 'active' }])
  })
})

it("takes pictures of medicines into the manager's own folder", async () => {
  const cases: [Person, string, boolean][] = [
    [branch.manager, branch.id, true],
    [branch.manager, other.id, false],
    [test.director, other.id, true],
    [test.director, 'boshqa', false],
    [seller, branch.id, false],
  ]
  for (const [person, folder, allowed] of cases) {
    expect((await test.storeFile(person, 'motivation-medicines', `${folder}/1_${randomUUID()}.webp`)) === 'ok').toBe(allowed)
  }
})
