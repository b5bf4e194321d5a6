/*
 * Plays the personal side of the demo: requests of staff, leave of managers, employment contracts,
 * and one account that is blocked and let in again. The handlers are called on each demo day but
 * act only when that day lies a fixed number of days before today in Tashkent, so the story moves
 * along with the calendar. They write as the person concerned, and a decision follows in the same
 * call as the row it decides on. When the last day is over, lookBack adds what builds on the
 * finished days.
 */
import { readFileSync } from 'node:fs'
import { drawSignature } from './picture.ts'
import { type AreaDemo, type Branch, type Day, dateAfter, type Person, type Stage, todayInTashkent } from './stage.ts'

/** The day that ended so many days ago, if it is this one. */
const isDay = (day: Day, daysAgo: number) => day.date === dateAfter(todayInTashkent(), -daysAgo)

/**
 * Staff are found by their place in the branch's list, counted from 0. It throws instead of
 * returning nothing, so a renamed branch or a shorter staff list stops the demo here and not in
 * some later query.
 */
function colleague(branches: Branch[], branchName: string, place: number): { person: Person; branch: Branch } {
  const branch = branches.find(({ name }) => name === branchName)
  const person = branch?.staff[place]
  if (!branch || !person) throw new Error(`${branchName} has no employee ${place}`)
  return { person, branch }
}

// Requests -----------------------------------------------------------------------------------------------------------------

type Request = {
  daysAgo: number
  /**
   * Spread into colleague() as its last two arguments, so the order matters.
   */
  by: [branch: string, place: number]
  /**
   * From here to miqdor the names are column names as well: askAndDecide puts whatever it does not
   * take out by name into the row. A field added to this type lands in the insert unless it is
   * taken out there too.
   */
  turi: string
  sarlavha: string
  izoh?: string
  miqdor?: number
  /** The days asked for, counted from the request. */
  days: [from: number, to: number]
  /** Nobody has decided it yet when it has none. */
  decision?: { status: 'approved' | 'rejected'; rejection_reason?: string }
}

/**
 * The first entry, made 33 days ago with days 7 to 13, asks for the time from 26 to 20 days ago.
 */
const requests: Request[] = [
  {
    daysAgo: 33,
    by: ['Chilonzor', 2],
    turi: 'tatil',
    sarlavha: 'Yillik ta’til',
    izoh: 'Samarqandga, ota-onamnikiga',
    days: [7, 13],
    decision: { status: 'approved' },
  },
  {
    daysAgo: 21,
    by: ['Yunusobod', 1],
    turi: 'pul',
    sarlavha: 'Bog‘cha to‘lovi',
    miqdor: 800_000,
    days: [0, 0],
    decision: { status: 'approved' },
  },
  {
    daysAgo: 12,
    by: ['Chilonzor', 0],
    turi: 'hujjat',
    sarlavha: 'Ish joyidan ma’lumotnoma',
    izoh: 'Bank uchun',
    days: [1, 1],
    decision: { status: 'approved' },
  },
  {
    daysAgo: 6,
    by: ['Chilonzor', 1],
    turi: 'dam_olish',
    sarlavha: 'Bir kun dam olish',
    days: [2, 2],
    decision: { status: 'rejected', rejection_reason: 'O‘sha kuni inventarizatsiya bor' },
  },
  {
    daysAgo: 1,
    by: ['Chilonzor', 1],
    turi: 'pul',
    sarlavha: "Pul so'rovi",
    izoh: 'Tish davolatish uchun',
    miqdor: 1_500_000,
    days: [1, 1],
  },
  { daysAgo: 1, by: ['Chilonzor', 2], turi: 'boshqa', sarlavha: 'Yangi xalat kerak', days: [1, 1] },
]

async function askAndDecide(day: Day): Promise<void> {
  // daysAgo is named here only to keep it out of the row.
  for (const { daysAgo, by, days, decision, ...request } of requests.filter((found) => isDay(day, found.daysAgo))) {
    const { person, branch } = colleague(day.branches, ...by)
    // The title and the date seed the id, so two requests with one title on the same day would get
    // the same id. Knowing it beforehand lets the manager's update find the row without a query.
    const id = day.randomFor(request.sarlavha).uuid()
    const [sana_boshlanish, sana_tugash] = days.map((after) => dateAfter(day.date, after))
    // A missing izoh or miqdor is no key of the row, so insert leaves that column out of its list.
    await day.insert(person, '11:10', 'sorovlar', [{ id, user_id: person.id, ...request, sana_boshlanish, sana_tugash, status: 'pending' }])
    if (!decision) continue
    const { manager } = branch
    // The manager of the asker's own branch answers half an hour later. An approval has no reason
    // and passes null.
    await day.ask(
      manager,
      '11:40',
      'update requests set status = $2, rejection_reason = $3, decided_by = auth.uid(), decided_at = app_now() where id = $1',
      [id, decision.status, decision.rejection_reason ?? null],
    )
  }
}

// Leave --------------------------------------------------------------------------------------------------------------------

type Leave = {
  daysAgo: number
  branch: string
  sabab: string
  days: [from: number, to: number]
  /**
   * The first part becomes the status, the second the decision_note, which is null when left out.
   */
  decision?: [status: string, note?: string]
}

/** What the managers of the branches asked for. The last one was not decided in time. */
const leaves: Leave[] = [
  { daysAgo: 24, branch: 'Chilonzor', sabab: 'To‘y marosimi', days: [9, 10], decision: ['tasdiqlangan'] },
  { daysAgo: 9, branch: 'Yunusobod', sabab: 'Shaxsiy ish', days: [1, 3], decision: ['bekor', 'Oy oxirida hisobot topshiramiz'] },
  { daysAgo: 1, branch: 'Chilonzor', sabab: 'Shifokor ko‘rigi', days: [3, 3] },
]

async function askForLeave(day: Day): Promise<void> {
  for (const { branch, sabab, days, decision } of leaves.filter((found) => isDay(day, found.daysAgo))) {
    // A branch name that is not found gives the leave to the director, where colleague() would
    // throw.
    const manager = day.branches.find(({ name }) => name === branch)?.manager ?? day.director
    const id = day.randomFor(sabab).uuid()
    const [boshlanish_sana, tugash_sana] = days.map((after) => dateAfter(day.date, after))
    await day.insert(manager, '14:30', 'leave_requests', [{ id, user_id: manager.id, boshlanish_sana, tugash_sana, sabab }])
    if (!decision) continue
    await day.ask(
      day.director,
      '14:36',
      `update leave_requests set status = $2, decision_note = $3, decided_by = auth.uid(), decided_at = app_now(), updated_at = app_now()
       where id = $1`,
      [id, decision[0], decision[1] ?? null],
    )
  }
}

// Contracts ----------------------------------------------------------------------------------------------------------------

/** Fills in the contract that waits for this person, and sends it. */
const submit = (day: Day, { id }: Person, salary: number) =>
  day.ask(
    { id, name: '', role: 'xodim' },
    '12:15',
    `update employment_contracts set position = 'Farmatsevt', fixed_salary = $1, work_days = 'Dushanba - Shanba', rest_days = 'Yakshanba',
       work_start = '09:00', work_end = '18:00', agreed_to_terms = true, employee_signature_url = $2, employee_signed_at = app_now(),
       submitted_at = app_now(), status = 'submitted', kpi_rows = $3, responsibilities = 'Dorilarni retsept bo‘yicha berish, kassani topshirish'
     where employee_user_id = auth.uid() and status = 'draft'`,
    [
      salary,
      drawSignature(),
      JSON.stringify([
        { task: "Savdo qilish – mijozlar bilan hushmuomila bo'lish.", kpi: '60 ball' },
        { task: 'Muddati yaqin tovarlar realizatsiyasi.', kpi: '40 ball' },
      ]),
    ],
  )

/**
 * Takes the employee's id as $1, also when it is set inside another statement, which must then
 * keep $1 for it. It finds submitted contracts only, so it has to run after submit and before a
 * decision changes the status.
 */
const contractOf = `select id from employment_contracts where employee_user_id = $1 and status = 'submitted'`

/**
 * Reads the contract's id first because the files are named after it, then stores both files, and
 * sets the status and their paths last. The row thus never points to a file that is still to be
 * uploaded.
 */
async function approve(day: Day, employee: Person): Promise<void> {
  const [contract] = await day.ask<{ id: string }>(day.director, '16:20', contractOf, [employee.id])
  // The number is the moment of approval in milliseconds, the same 16:20 at which the upload and
  // the update run.
  const path = `${employee.id}/${contract?.id}_${Date.parse(`${day.date}T16:20:00+05:00`)}`
  for (const [ending, contentType] of [
    ['pdf', 'application/pdf'],
    ['jpg', 'image/jpeg'],
  ] as const) {
    // Both files lie beside this module. The copy turns Node's Buffer into a plain Uint8Array with
    // an ArrayBuffer of its own.
    const content = new Uint8Array(readFileSync(new URL(`contract.${ending}`, import.meta.url)))
    await day.upload(day.director, '16:20', { bucket: 'contracts', path: `${path}.${ending}`, contentType, content })
  }
  await day.ask(
    day.director,
    '16:20',
    `update employment_contracts set status = 'approved', director_signature_url = $2, pdf_url = $3, jpg_url = $4,
       decided_by = auth.uid(), decided_at = app_now() where id = $1`,
    [contract?.id, drawSignature(13), `${path}.pdf`, `${path}.jpg`],
  )
}

/**
 * One employee for each outcome: approved, still waiting, rejected and cancelled. In every case
 * that is decided, submit must finish first, since the director's statement looks for a submitted
 * contract.
 */
async function workOnContracts(day: Day): Promise<void> {
  const { director, branches, ask } = day
  const approved = colleague(branches, 'Chilonzor', 2).person
  const waiting = colleague(branches, 'Chilonzor', 1).person
  const rejected = colleague(branches, 'Sergeli', 0).person
  const cancelled = colleague(branches, 'Yunusobod', 0).person
  if (isDay(day, 60)) {
    await submit(day, approved, 4_600_000)
    await approve(day, approved)
  }
  if (isDay(day, 45)) {
    await submit(day, cancelled, 4_100_000)
    await ask(director, '17:00', `select cancel_contract(id, 'Maosh 4 500 000 so‘mga oshirildi') from (${contractOf}) contract`, [
      cancelled.id,
    ])
  }
  if (isDay(day, 4)) {
    await submit(day, rejected, 6_200_000)
    // The subquery is compared with =, so it may give one row at most; PostgreSQL fails on more.
    const reject = `update employment_contracts set status = 'rejected', rejection_reason = 'Oylik 4 200 000 so‘m bo‘lishi kerak',
      decided_by = auth.uid(), decided_at = app_now() where id = (${contractOf})`
    await ask(director, '17:10', reject, [rejected.id])
  }
  if (isDay(day, 1)) await submit(day, waiting, 4_500_000)
}

// An account that needed the director's help ---------------------------------------------------------------------------------

async function secureAccount(day: Day): Promise<void> {
  if (!isDay(day, 8)) return
  const { person } = colleague(day.branches, 'Chilonzor', 2)
  const phone = 'Mozilla/5.0 (Linux; Android 14)'
  // Played in this order: blocked at 18:05, new password at 18:40, let in again a minute later.
  // The reset changes no status, hence null.
  const steps: [time: string, action: string, status: string | null][] = [
    ['18:05', 'status_change', 'blocked'],
    ['18:40', 'password_reset', null],
    ['18:41', 'status_change', 'approved'],
  ]
  for (const [time, action, status] of steps) {
    await day.ask(day.director, time, 'select app.change_account($1, $2, $3, $4, $5)', [person.id, action, status, '84.54.72.118', phone])
  }
}

async function lookBack({ database, pharmacy }: Stage): Promise<void> {
  const yesterday = dateAfter(todayInTashkent(), -1)
  await database.as({ role: 'service_role' }, async (tx) => {
    // The last argument keeps this clock within the transaction, so the calls that depend on it
    // must stay in here. 14:40 is ten minutes after yesterday's undecided leave was sent.
    await tx.query(`select set_config('app.now', $1, true)`, [`${yesterday}T14:40:00+05:00`])
    await tx.query('select app.reject_late_leave()')
    await tx.query(
      `update employment_contracts set status = 'archived' where employee_user_id in (select user_id from profiles where archived_at is not null)`,
    )
    // Seven days before yesterday is the day of secureAccount, and 17:52 is thirteen minutes
    // before this same employee is blocked there.
    await tx.query(
      `insert into login_attempts (pharmacy_id, identifier, ip_address, attempt_count, last_attempt_at)
       select pharmacy_id, email, '84.54.72.118', 4, $2 from profiles where user_id = $1`,
      [colleague(pharmacy.branches, 'Chilonzor', 2).person.id, `${dateAfter(yesterday, -7)}T17:52:00+05:00`],
    )
  })
}

/**
 * Each time is that of the part's first action. What follows later, such as the approval at 16:20,
 * runs within the same call.
 */
export const demo: AreaDemo = {
  day: [
    { time: '11:10', inPharmacy: askAndDecide },
    { time: '12:15', inPharmacy: workOnContracts },
    { time: '14:30', inPharmacy: askForLeave },
    { time: '18:05', inPharmacy: secureAccount },
  ],
  finish: lookBack,
}
