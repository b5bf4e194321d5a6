import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest'
import type { Person } from '../../testDatabase.ts'
import { day, openPharmacy } from '../../testPharmacy.ts'

let test: Awaited<ReturnType<typeof openPharmacy>>
let branch: string
let person: Person

beforeAll(async () => {
  test = await openPharmacy()
  branch = await test.pharmacy.newBranch()
  await test.stored(`update branches set lat = 41.3111, lng = 69.2797, work_end = '18:00' where id = $1`, [branch])
})
beforeEach(async () => {
  person = await test.pharmacy.hire('xodim', branch)
})
afterAll(() => test.close())

const at = (time: string, date = day) => `${date}T${time}:00+05:00`

const come = (time: string, who = person) =>
  test
    .ask<{ id: string }>(who, 'insert into attendance (user_id, branch_id) values ($1, $2) returning id', [who.id, branch], at(time))
    .then(([row]) => row?.id ?? '')
const sessions = () =>
  test.stored(
    `select to_char(keldim_vaqt, 'DD HH24:MI') as came, to_char(ketdim_vaqt, 'DD HH24:MI') as went, status, needs_review
     from attendance where user_id = $1 order by keldim_vaqt`,
    [person.id],
  )

it('keeps one open session a person, and names it to whoever opens a second', async () => {
  const open = await come('09:00')
  await expect(come('09:01')).rejects.toMatchObject({ message: 'ACTIVE_SESSION_EXISTS', detail: open, code: 'P0001' })
  const go = (time: string) => test.ask(person, 'update attendance set ketdim_vaqt = $1 where id = $2 returning id', [at(time), open])
  expect(await go('17:00')).toHaveLength(1)
  expect(await go('23:00')).toEqual([])
  await come('18:00')
  const whole = 'insert into attendance (user_id, branch_id, keldim_vaqt, ketdim_vaqt) values ($1, $2, $3, $4)'
  await test.ask(person, whole, [person.id, branch, at('08:00', '2026-03-09'), at('17:00', '2026-03-09')], at('19:00'))
  expect(await sessions()).toMatchObject([
    { came: '09 08:00', went: '09 17:00', needs_review: true },
    { came: '10 09:00', went: '10 17:00' },
    { came: '10 18:00', went: null },
  ])
})

describe('times that a phone sends', () => {
  const arrive = (keldim_vaqt: string, now: string, where = branch) =>
    test
      .ask<{ id: string }>(
        person,
        'insert into attendance (user_id, branch_id, keldim_vaqt) values ($1, $2, $3) returning id',
        [person.id, where, keldim_vaqt],
        now,
      )
      .then(([row]) => row?.id ?? '')
  const leave = (id: string, ketdim_vaqt: string | null, now: string, more = '') =>
    test.ask(person, `update attendance set ketdim_vaqt = $1 ${more} where id = $2 returning id`, [ketdim_vaqt, id], now)

  it.each([
    ['without a network for an hour', at('08:00'), at('09:00'), '10 08:00', false],
    ['a clock that is two minutes ahead', at('09:02'), at('09:00'), '10 09:00', false],
    ['a clock that is three hours ahead', at('12:00'), at('09:00'), '10 09:00', true],
    ['of the day before yesterday', at('08:00', '2026-03-08'), at('09:00'), '08 08:00', true],
    ['in 2035', at('08:00', '2035-03-08'), at('09:00'), '10 09:00', true],
  ])('an arrival %s', async (_, sent, now, came, needs_review) => {
    await arrive(sent, now)
    expect(await sessions()).toMatchObject([{ came, needs_review }])
  })

  it('refuses an arrival of more than a month ago, and shows one at another branch to the director', async () => {
    await expect(arrive(at('08:00', '2015-03-10'), at('09:00'))).rejects.toThrow('Bir oydan eski')
    const id = await arrive(at('09:00'), at('09:00'), await test.pharmacy.newBranch())
    expect(await test.ask(person, 'update attendance set needs_review = false where id = $1 returning id', [id])).toHaveLength(1)
    expect(await sessions()).toMatchObject([{ needs_review: true }])
  })

  it.each([
    ['sent an hour later', at('17:00'), at('18:00'), '10 17:00', false],
    ['in the future', at('20:00'), at('17:00'), '10 17:00', true],
    ['before the arrival', at('06:00'), at('17:00'), '10 08:00', true],
    ['after a duty of a day and a night', at('08:05', '2026-03-11'), at('08:05', '2026-03-11'), '11 08:05', true],
    ['sent two days later', at('17:00'), at('18:00', '2026-03-12'), '10 17:00', true],
  ])('a departure %s', async (_, sent, now, went, needs_review) => {
    await leave(await arrive(at('08:00'), at('08:00')), sent, now)
    expect(await sessions()).toMatchObject([{ went, needs_review }])
  })

  it.each([
    ['auto_closed_no_signal', '10 20:00'],
    ['auto_closed_day_end', '10 20:00'],
    ['auto_closed', '10 20:00'],
  ])('the own departure after %s', async (status, went) => {
    const id = await arrive(at('08:00'), at('08:00'))
    const close = 'update attendance set ketdim_vaqt = $1, auto_closed_at = $1, auto_checkout = true, status = $2 where id = $3'
    await test.stored(close, [at('12:00'), status, id])
    // Nobody opens a session again by himself, nor does the phone know better than the backend when he left.
    await leave(id, null, at('12:30')).catch(() => {})
    await leave(id, at('12:30'), at('12:30'), ', auto_checkout = true')
    expect(await sessions()).toMatchObject([{ went: '10 12:00' }])
    await leave(id, at('20:00'), at('20:30'), ", auto_checkout = false, status = 'normal'")
    await leave(id, at('20:30'), at('20:30'), ', auto_checkout = false')
    expect(await sessions()).toMatchObject([{ went }])
  })

  it('the own departure does not reach beyond the next arrival', async () => {
    const id = await arrive(at('08:00'), at('08:00'))
    await test.stored(`update attendance set ketdim_vaqt = $1, auto_closed_at = $1, status = 'auto_closed_no_signal' where id = $2`, [
      at('12:00'),
      id,
    ])
    await arrive(at('14:00'), at('14:00'))
    await leave(id, at('20:00'), at('20:00'), ', auto_checkout = false')
    expect(await sessions()).toMatchObject([
      { went: '10 14:00', needs_review: true },
      { came: '10 14:00', went: null },
    ])
  })
})

it.each([
  ['08:00', '2026-03-09', '18:00', '09 18:00'],
  ['14:05', '2026-03-09', '22:00', '09 22:00'],
  ['20:00', '2026-03-08', '18:00', '08 23:59'],
  ['18:00', '2026-03-09', '18:00', null],
])('a session begun at %s on %s by somebody who works until %s, and forgotten, ends at %s', async (time, date, end, went) => {
  await test.stored('update profiles set work_end_time = $2 where user_id = $1', [person.id, end])
  await test.ask(person, 'insert into attendance (user_id, branch_id) values ($1, $2)', [person.id, branch], at(time, date))
  await test.ask(person, 'select close_my_expired_sessions()', [], at('08:30'))
  expect(await sessions()).toMatchObject([{ went, status: went ? 'auto_closed_day_end' : 'normal', needs_review: went !== null }])
})

it('whoever comes the next day has ended what he forgot', async () => {
  await test.ask(person, 'insert into attendance (user_id, branch_id) values ($1, $2)', [person.id, branch], at('09:00', '2026-03-09'))
  await come('09:00')
  expect(await sessions()).toMatchObject([{ went: '09 18:00' }, { came: '10 09:00', went: null }])
})

it('a forgotten session ends by itself after a day and a half, also when the account is gone', async () => {
  await come('08:00')
  await test.stored('delete from profiles where user_id = $1', [person.id])
  const server: Person = { id: '', claims: { role: 'service_role' } }
  const lookAfter = (time: string) => test.ask(server, 'select app.close_forgotten_sessions()', [], at(time, '2026-03-11'))
  await lookAfter('20:00')
  expect(await sessions()).toMatchObject([{ went: null }])
  await lookAfter('20:01')
  expect(await sessions()).toMatchObject([{ went: '10 18:00', needs_review: true }])
})

it.each([
  ['19:55', '10 08:00'],
  ['10:00', '09 23:59'],
])('a session begun at %s at a branch that works at night, and forgotten, ends at %s', async (time, went) => {
  const night = await test.pharmacy.newBranch()
  await test.stored(`update branches set work_start = '20:00', work_end = '08:00' where id = $1`, [night])
  const guard = await test.pharmacy.hire('xodim', night)
  await test.ask(guard, 'insert into attendance (user_id, branch_id) values ($1, $2)', [guard.id, night], at(time, '2026-03-09'))
  await test.ask(guard, 'select close_my_expired_sessions()', [], at('19:50'))
  const ended = await test.stored(`select to_char(ketdim_vaqt, 'DD HH24:MI') as went from attendance where user_id = $1`, [guard.id])
  expect(ended).toEqual([{ went }])
})

describe('what a sample does to its session', () => {
  const log = (session: string, time: string, more: object = {}, who = person) => {
    const row = { user_id: who.id, attendance_id: session, latitude: 41.3111, longitude: 69.2797, is_inside_radius: true, ...more }
    const full = { ...row, created_at: at(time), client_event_id: randomUUID() }
    const columns = Object.keys(full)
    return test.tryTo(
      who,
      `insert into attendance_location_logs (${columns}) values (${columns.map((_, i) => `$${i + 1}`)})`,
      Object.values(full),
    )
  }
  const signal = async (session: string) =>
    (
      await test.stored(
        `select to_char(last_ping_at, 'HH24:MI') as ping, to_char(last_fix_at, 'HH24:MI') as fix, signal_state, presence_state
         from attendance where id = $1`,
        [session],
      )
    )[0]

  it('tells where he was last, and that his signal is weak', async () => {
    const session = await come('09:00')
    await log(session, '09:10')
    await log(session, '09:05', { is_inside_radius: false })
    expect(await signal(session)).toEqual({ ping: '09:10', fix: '09:10', signal_state: 'ok', presence_state: 'inside' })
    await log(session, '09:15', { event_type: 'low_accuracy' })
    await log(session, '09:20', { event_type: 'gps_failed', latitude: 0, longitude: 0 })
    expect(await signal(session)).toEqual({ ping: '09:20', fix: '09:10', signal_state: 'weak', presence_state: 'inside' })
  })

  it('shows him on the map where he was last, whatever else his phone sends', async () => {
    const session = await come('09:00')
    await log(session, '09:10', { latitude: 41.5 })
    await log(session, '09:05')
    await log(session, '09:20', { event_type: 'gps_failed', latitude: 0, longitude: 0 })
    await log(session, '09:25', { latitude: 95 })
    await log(session, '23:00')
    const lastSeen = (now: string) => test.ask(test.director, 'select latitude from last_positions() where user_id = $1', [person.id], now)
    expect(await lastSeen(at('09:30'))).toEqual([{ latitude: 41.5 }])
    expect(await lastSeen(at('23:01', '2026-03-11'))).toEqual([])
  })

  it('leaves gaps of more than ten minutes, which late samples fill', async () => {
    const session = await come('09:00')
    const gaps = () =>
      test.stored(
        `select to_char(started_at, 'HH24:MI') as since, minutes from attendance_signal_gaps where attendance_id = $1 order by started_at`,
        [session],
      )
    for (const time of ['10:00', '10:05', '10:17', '11:00']) await log(session, time)
    expect(await gaps()).toEqual([
      { since: '10:05', minutes: 12 },
      { since: '10:17', minutes: 43 },
    ])
    await log(session, '10:10')
    await log(session, '10:25')
    expect(await gaps()).toEqual([{ since: '10:25', minutes: 35 }])
  })

  it('ends an evening that was forgotten, since no hours of work do', async () => {
    const session = await come('20:00')
    await log(session, '21:10')
    await log(session, '22:30', { is_inside_radius: false })
    await test.ask(person, 'select close_my_expired_sessions()', [], at('18:00', '2026-03-11'))
    expect(await sessions()).toMatchObject([{ went: '10 21:10', needs_review: true }])
  })

  it('proves later how long he was there, when the backend had closed his session for want of a signal', async () => {
    const session = await come('09:00')
    await test.stored(`update attendance set status = 'auto_closed_no_signal', ketdim_vaqt = $1, auto_closed_at = $1 where id = $2`, [
      at('10:00'),
      session,
    ])
    const reopen = async () =>
      (await test.ask(person, 'select try_reopen_signal_session(41.3111, 69.2797, 20) as done', [], at('13:00')))[0]?.done
    await log(session, '11:00')
    await log(session, '12:30', { is_inside_radius: false })
    expect([await sessions(), await reopen()]).toMatchObject([[{ went: '10 11:00' }], false])
    await log(session, '12:45')
    expect([await reopen(), await sessions()]).toMatchObject([true, [{ went: null }]])
  })

  it.each([
    ['looks at his phone at home again and again', ['18:05 out', '19:00 out', '21:00 out'], 1],
    ['had no network at the door', ['19:00 out', '18:05 out'], 1],
    ['comes back in between', ['13:00 out', '14:00 in', '18:05 out'], 2],
    ['goes to and fro', ['18:00 out', '18:05 in', '18:10 out'], 1],
  ])('tells the leaders how often somebody has left who %s', async (_, samples, times) => {
    const session = await come('09:00')
    for (const sample of samples) {
      const [time = '', where] = sample.split(' ')
      await log(session, time, where === 'out' ? { event_type: 'exit_pending', is_inside_radius: false } : {})
    }
    const told = `select from notifications where user_id = $1 and strpos(message, app.name_of($2)) > 0`
    expect(await test.stored(told, [test.director.id, person.id])).toHaveLength(times)
  })

  it.each([
    ['13:03', ['', '']],
    ['18:00', ['10.03 13:00: ', '10.03 13:03: ']],
  ])('tells the leaders at %s of who has left at one, and when that was if it is over', async (now, times) => {
    const session = await come('09:00')
    const exit = `insert into attendance_location_logs (user_id, attendance_id, latitude, longitude, event_type, created_at)
      values ($1, $2, 41, 69, 'exit_pending', $3)`
    await test.ask(person, exit, [person.id, session, at('13:00')], at(now))
    await test.ask(
      person,
      `update attendance set ketdim_vaqt = $2, status = 'auto_checkout' where id = $1`,
      [session, at('13:03')],
      at(now),
    )
    const told = `select split_part(message, app.name_of($2), 1) as time from notifications
      where user_id = $1 and strpos(message, app.name_of($2)) > 0 order by type`
    expect(await test.stored(told, [test.director.id, person.id])).toEqual(times.map((time) => ({ time })))
  })

  it('is taken from nobody else', async () => {
    const colleague = await test.pharmacy.hire('xodim', branch)
    expect(await log(await come('09:00', colleague), '09:05')).toContain('42501')
  })
})

it('opens a session again that was closed for its lost signal, for who is still there', async () => {
  const session = await come('09:00')
  const reopen = async (lat: number) =>
    (await test.ask(person, 'select try_reopen_signal_session($1, 69.2797, 20) as done', [lat], at('12:30')))[0]?.done
  expect(await reopen(41.3111)).toBe(false)
  // Nobody can bring back by himself what he has ended.
  await test.ask(person, `update attendance set status = 'auto_closed_no_signal', ketdim_vaqt = $1 where id = $2`, [at('12:00'), session])
  expect(await reopen(41.3111)).toBe(false)
  await test.stored(`update attendance set status = 'auto_closed_no_signal', ketdim_vaqt = $1, auto_closed_at = $1 where id = $2`, [
    at('12:00'),
    session,
  ])
  expect([await reopen(41.3125), await reopen(41.3118), await reopen(41.3118)]).toEqual([false, true, false])
  expect(await sessions()).toMatchObject([{ went: null, status: 'normal' }])
})

it('ends the work of who is archived, at the end of the day when he had forgotten to go', async () => {
  const archive = (now: string) => test.ask(test.director, `select set_employee_status($1, 'archived', 'ketdi')`, [person.id], now)
  await come('09:00')
  await archive(at('15:00'))
  expect(await sessions()).toMatchObject([{ went: '10 15:00', status: 'auto_closed', needs_review: true }])

  person = await test.pharmacy.hire('xodim', branch)
  await come('09:00')
  await archive(at('12:00', '2026-03-12'))
  expect(await sessions()).toMatchObject([{ went: '10 18:00', needs_review: true }])
})

it("gives the phone's services a token for as long as the session is open", async () => {
  const session = await come('09:00')
  const issue = async (who: Person) =>
    (await test.ask<{ token: string }>(who, `select issue_attendance_device_token($1, 'telefon') as token`, [session]))[0]?.token
  const holds = async (token?: string) => (await test.stored('select hear_device($1) as holds', [token]))[0]?.holds
  const [first, second, foreign] = [await issue(person), await issue(person), await issue(test.director)]
  expect([await holds(first), await holds(second), foreign, await holds('x')]).toEqual([true, true, null, false])
  expect(await test.stored('select from attendance_tokens where token_hash = $1', [first])).toEqual([])

  await test.ask(person, 'update attendance set ketdim_vaqt = now() where id = $1', [session])
  expect([await holds(first), await issue(person)]).toEqual([false, null])
})

it('reminds those who have not come a quarter of an hour after the start', async () => {
  const manager = await test.pharmacy.hire('menejer', branch)
  await test.stored(`update profiles set created_at = '2026-01-01'`)
  const cameBefore = `insert into attendance (pharmacy_id, user_id, branch_id, keldim_vaqt, ketdim_vaqt)
    select pharmacy_id, user_id, branch_id, '2026-03-09 09:00', '2026-03-09 18:00' from profiles where user_id = $1`
  await test.stored(cameBefore, [person.id])
  const remind = async (time: string) => (await test.ask(test.director, 'select remind_absent() as count', [], at(time)))[0]?.count
  expect(await remind('09:15')).toBe(0)
  await come('09:10', manager)
  await remind('09:16')
  const told = await test.stored<{ user_id: string }>('select user_id from notifications where user_id = any ($1)', [
    [person.id, manager.id],
  ])
  expect(told).toEqual([{ user_id: person.id }])

  const reminded = async (change: string) => {
    await test.stored(change)
    await test.stored('delete from notifications')
    await remind('09:16')
    return (await test.stored('select from notifications where user_id = $1', [person.id])).length
  }
  expect(await reminded(`update profiles set work_start_time = '14:00'`), 'the second shift').toBe(0)
  expect(await reminded(`update profiles set work_start_time = '09:00'`)).toBe(1)
  expect(await reminded(`update branches set work_start = '10:00'`), 'hours that nobody chose').toBe(0)
  expect(await reminded(`update branches set work_start = '09:00', off_days = '{2}'`), 'a day off').toBe(0)
  expect(await reminded(`update branches set off_days = '{}'`)).toBe(1)
  const leave = `insert into leave_requests (pharmacy_id, user_id, boshlanish_sana, tugash_sana, status)
    select pharmacy_id, user_id, '2026-03-10', '2026-03-12', 'tasdiqlangan' from profiles where user_id is not null`
  expect(await reminded(leave), 'on leave').toBe(0)
  expect(await test.tryTo(person, 'select app.remind_absent()')).toContain('42501')
})

describe('who had to come', () => {
  it('is told of himself alone, and to managers also of who has left their branch', async () => {
    const shop = await test.pharmacy.newBranch()
    const [manager, ali, moved] = [
      await test.pharmacy.hire('menejer', shop),
      await test.pharmacy.hire('xodim', shop),
      await test.pharmacy.hire('xodim', shop),
    ]
    await test.stored(`update profiles set status = 'blocked' where user_id = $1`, [moved.id])
    await test.stored(`update profiles set status = 'approved', branch_id = $2 where user_id = $1`, [moved.id, branch])
    const told = async (reader: Person) =>
      (await test.ask<{ user_id: string }>(reader, 'select user_id from work_terms($1, $1)', [day])).map(({ user_id }) => user_id).sort()
    expect(await told(ali)).toEqual([ali.id])
    expect(await told(manager)).toEqual([manager.id, ali.id, moved.id].sort())
  })

  it('counts for the director who came how often, and who came late', async () => {
    const shop = await test.pharmacy.newBranch()
    const [ali, vali] = [await test.pharmacy.hire('xodim', shop), await test.pharmacy.hire('xodim', shop)]
    await test.stored(`update profiles set created_at = '2026-03-01', hired_at = '2026-03-01' where branch_id = $1`, [shop])
    for (const [who, came, status] of [
      [ali, '2026-03-02T09:16', 'normal'],
      [ali, '2026-03-02T14:00', 'normal'],
      [ali, '2026-03-03T09:15', 'normal'],
      [ali, '2026-03-04T10:00', 'gps_error'],
      [vali, '2026-03-08T10:00', 'normal'], // a Sunday
      [vali, '2026-03-09T10:00', 'normal'],
    ] as const) {
      await test.stored(
        `insert into attendance (pharmacy_id, user_id, branch_id, keldim_vaqt, ketdim_vaqt, status) values ($1, $2, $3, $4, $4, $5)`,
        [test.pharmacy.id, who.id, shop, `${came}:00+05:00`, status],
      )
    }
    const ask = (reader: Person) =>
      test.ask(reader, `select user_id, status, visits, late from attendance_totals('2026-03-02', '2026-03-08', $1)`, [shop])
    const rows = await ask(test.pharmacy.director)
    expect(rows).toHaveLength(3)
    expect(rows).toEqual(
      expect.arrayContaining([
        { user_id: ali.id, status: 'normal', visits: 3, late: 1 },
        { user_id: ali.id, status: 'gps_error', visits: 1, late: 1 },
        { user_id: vali.id, status: 'normal', visits: 1, late: 0 },
      ]),
    )
    expect(await ask(ali)).toEqual([])
  })

  it('is nobody on a public holiday, though a colleague keeps the branch open', async () => {
    const shop = await test.pharmacy.newBranch()
    const [ali, colleague] = [await test.pharmacy.hire('xodim', shop), await test.pharmacy.hire('xodim', shop)]
    await test.stored(`update profiles set created_at = '2026-05-01' where branch_id = $1`, [shop])
    await test.stored(
      `insert into attendance (pharmacy_id, user_id, branch_id, keldim_vaqt, ketdim_vaqt)
       select $1, person, $2, day + time '09:00', day + time '18:00'
       from (values ($3::uuid, date '2026-05-07'), ($4, '2026-05-08'), ($4, '2026-05-09')) came (person, day)`,
      [test.pharmacy.id, shop, ali.id, colleague.id],
    )
    const days = await test.stored(`select free from work_days(array[$1::uuid], '2026-05-08', '2026-05-09') order by day`, [ali.id])
    expect(days).toEqual([{ free: null }, { free: 'rest' }])
  })

  /** From Monday the 2nd of March on. On Friday the 6th nobody came, and nothing was sold. */
  const openDays = ['02', '03', '04', '05', '07', '09', '10', '11', '12', '13', '14', '15']
  type Change = [day: string, table: 'profiles' | 'branches', values: string]
  type Story = { changes?: Change[]; came?: string[]; today?: string; hasNoPhone?: boolean }

  it.each<[string, Story, string]>([
    ['on every day of work on which his branch was open', {}, '09 09 09 09 rest 09 rest · 09 09 09 09 09 09 rest'],
    [
      'not before he first says that he comes',
      { hasNoPhone: true, came: ['05'] },
      'before before before 09 rest 09 rest · 09 09 09 09 09 09 rest',
    ],
    [
      'from the day after his account was made, when work had begun by the hours of then',
      {
        changes: [
          ['03', 'profiles', `created_at = '2026-03-03 12:00'`],
          ['10', 'branches', `work_start = '13:00', work_end = '22:00'`],
        ],
      },
      'before before 13 13 rest 13 rest · 13 13 13 13 13 13 rest',
    ],
    [
      'since he was hired',
      { changes: [['02', 'profiles', `hired_at = '2026-03-04'`]] },
      'before before 09 09 rest 09 rest · 09 09 09 09 09 09 rest',
    ],
    [
      'by the old hours or the new ones on the day on which he changes shifts',
      {
        changes: [
          ['02', 'profiles', `work_start_time = '14:00', work_end_time = '22:00'`],
          ['10', 'profiles', `work_start_time = '08:00', work_end_time = '16:00'`],
        ],
      },
      '14 14 14 14 rest 14 rest · 14 14 08 08 08 08 rest',
    ],
    [
      'by the hours of then, if he came long before those of a later shift',
      { changes: [['10', 'profiles', `work_start_time = '14:00', work_end_time = '22:00'`]], came: ['02', '04'] },
      '09 14 09 14 rest 14 rest · 14 14 14 14 14 14 rest',
    ],
    [
      'when his branch opens, also after it has changed its hours',
      { changes: [['10', 'branches', `work_start = '08:00', work_end = '20:00'`]] },
      '09 09 09 09 rest 09 rest · 09 09 08 08 08 08 rest',
    ],
    [
      'by hours of his own, also after his branch has had the same for a while',
      {
        changes: [
          ['02', 'profiles', `work_start_time = '10:00'`],
          ['04', 'branches', `work_start = '10:00'`],
          ['10', 'branches', `work_start = '09:00'`],
        ],
      },
      '10 10 10 10 rest 10 rest · 10 10 10 10 10 10 rest',
    ],
    [
      'on other days since his branch rests on others',
      { changes: [['09', 'branches', `off_days = '{3}'`]] },
      '09 09 rest 09 rest 09 rest · 09 09 rest 09 09 09 09',
    ],
    [
      'on no day on which he was shut out, the first and the last one included',
      {
        changes: [
          ['03', 'profiles', `status = 'blocked'`],
          ['05', 'profiles', `status = 'approved'`],
          ['10', 'profiles', `employee_status = 'frozen'`],
          ['10', 'profiles', `employee_status = 'active'`],
          ['13', 'profiles', `archived_at = '2026-03-13'`],
        ],
        came: ['03', '05', '10'], // that earns him no other day off
      },
      '09 rest rest rest rest 09 rest · 09 rest 09 09 rest rest rest',
    ],
    [
      'on one day less after a Sunday on which he has worked',
      { came: ['02', '03', '04', '05', '07', '08', '10', '11', '12', '13', '14'] },
      '09 09 09 09 rest 09 rest · rest 09 09 09 09 09 rest',
    ],
    ...['12', '21'].map((today): [string, Story, string] => [
      `but on Wednesdays, if he works on Sundays, and on Thursday the 12th, as seen on the ${today}th`,
      { came: ['02', '03', '05', '07', '08', '09', '10', '13', '14', '15'].filter((date) => date <= today), today },
      '09 09 rest 09 rest 09 rest · 09 09 rest 09 09 09 rest',
    ]),
    [
      'on no Wednesday, if he works on Sundays, also after one at home',
      {
        changes: [['02', 'profiles', `created_at = '2026-02-28'`]],
        came: ['01', '02', '03', '05', '07', '09', '10', '12', '13', '14'],
      },
      '09 09 rest 09 rest 09 rest · 09 09 rest 09 09 09 rest',
    ],
    [
      'on two days less after two such Sundays',
      {
        changes: [['02', 'profiles', `created_at = '2026-02-28'`]],
        came: ['01', '02', '03', '04', '05', '07', '08', '12', '13', '14'],
      },
      '09 09 09 09 rest 09 rest · rest rest 09 09 09 09 rest',
    ],
  ])('%s', async (_, { changes = [], came = [], today = '21', hasNoPhone }, expected) => {
    const shop = await test.pharmacy.newBranch()
    const [ali, colleague] = [await test.pharmacy.hire('xodim', shop), await test.pharmacy.hire('xodim', shop)]
    await test.stored(`update profiles set created_at = '2026-03-02 08:00', former_hours = '[]' where branch_id = $1`, [shop])
    const visits = [...openDays.map((date) => [colleague.id, `03-${date}`]), ...came.map((date) => [ali.id, `03-${date}`])]
    if (!hasNoPhone) visits.push([ali.id, '02-28'])
    for (const [who, date] of visits) {
      await test.stored(`insert into attendance (pharmacy_id, user_id, branch_id, keldim_vaqt, ketdim_vaqt) values ($1, $2, $3, $4, $4)`, [
        test.pharmacy.id,
        who,
        shop,
        at('08:50', `2026-${date}`),
      ])
    }
    const onDay = <Row>(date: string, sql: string, params: unknown[] = []) =>
      test.database.owner.transaction(async (tx) => {
        await tx.query(`select set_config('app.now', $1, true)`, [at('12:00', `2026-03-${date}`)])
        return (await tx.query<Row>(sql, params)).rows
      })
    for (const [date, table, values] of changes) {
      await onDay(date, `update ${table} set ${values} where ${table === 'profiles' ? 'user_id' : 'id'} = $1`, [
        table === 'profiles' ? ali.id : shop,
      ])
    }
    for (const asked of [
      `work_days(array[$1::uuid], '2026-03-02', '2026-03-15')`,
      `generate_series('2026-03-02', '2026-03-15', interval '1 day') d, work_days(array[$1::uuid], d::date, d::date)`,
    ]) {
      const weeks = await onDay<{ week: string }>(
        today,
        `select string_agg(coalesce(free, to_char(starts, 'HH24')), ' ' order by day) as week
         from ${asked} group by date_trunc('week', day) order by min(day)`,
        [ali.id],
      )
      expect(weeks.map(({ week }) => week).join(' · ')).toBe(expected)
    }
  })
})
