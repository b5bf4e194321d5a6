import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import { MENU_ENTRIES } from '#/app/layout/menuEntries'
import type { AssistantAnswer } from '#/assistant/assistantAnswer'
import { AI_FOLLOW_UP_CHIPS, AI_SUGGESTED_QUESTIONS } from '#/assistant/suggestions'
import { addDays, formatDateDmy } from '#/core/days'
import { tashkentDate } from '#/core/tashkent'
import { type RunningBackend, startBackend } from '../server.ts'
import { addPharmacy, forgetPublicHolidays, type Pharmacy, type SignedIn } from '../testPeople.ts'

let backend: RunningBackend
let pharmacy: Pharmacy
let today: string

beforeAll(async () => {
  backend = await startBackend()
  await forgetPublicHolidays(backend)
})
afterAll(() => backend.close())
beforeEach(async () => {
  pharmacy = await addPharmacy(backend)
  today = tashkentDate(Date.now())
})

async function turn(request: object, { client }: Pick<SignedIn, 'client'> = pharmacy.director): Promise<AssistantAnswer> {
  const { data, error } = await client.functions.invoke('ai-assistant', { body: { context: null, prev: null, ...request } })
  return error ? error.context.json() : data
}
const ask = (text: string, more: object = {}) => turn({ text, ...more })

/** "Jami savdo 2000000: Chilonzor 1500000, Yunusobod 500000", or what else was answered. */
function told({ data, status, message, help }: AssistantAnswer) {
  if (data) return `${data.total?.label} ${data.total?.value}: ${data.items?.map(({ label, value }) => `${label} ${value}`).join(', ')}`
  if (help) return help.steps || / qarzi/.test(help.title) ? `help ${help.title}` : NOT_UNDERSTOOD
  return `${status} ${message}`
}

const insert = (table: string, row: object) => pharmacy.director.client.from(table).insert(row).throwOnError()
const sell = (branch: 0 | 1, naxt: number, sana = today) =>
  insert('sales', { user_id: pharmacy.director.id, branch_id: pharmacy.branches[branch], sana, naxt })
const spend = (branch: 0 | 1, miqdor: number, turi = 'Transport', sana = today) =>
  insert('expenses', { branch_id: pharmacy.branches[branch], sana, miqdor, turi, source: 'branch', created_by: pharmacy.director.id })

const NOT_UNDERSTOOD =
  "error Bu savolni tushunmadim. Masalan, shunday so'rang: «Kecha savdo», «Madina keldimi». Yoki uni bo'limga biriktiring: Sozlamalar → AI"

it('answers every suggestion and chip from the records', async () => {
  await spend(0, 100_000)
  await sell(0, 1_500_000)
  await sell(1, 500_000)
  expect(told(await ask('Bugungi savdo'))).toBe('Jami savdo 2000000: Chilonzor 1500000, Yunusobod 500000')
  expect(told(await ask('Bugungi xarajat'))).toBe('Jami xarajat 100000: Transport 100000')
  const { help } = await ask("Xodimni qayerdan qo'shaman?")
  expect(help).toMatchObject({ title: "Xodim qo'shish", steps: expect.arrayContaining([expect.any(String)]), link: { to: '/users' } })
  for (const question of new Set([...AI_SUGGESTED_QUESTIONS, ...Object.values(AI_FOLLOW_UP_CHIPS).flat()]))
    expect((await ask(question)).status, question).toMatch(/^(ok|empty|help)$/)
})

it('knows the days and branches by their names, and has no figure for any others', async () => {
  const firstOfMonth = `${today.slice(0, 7)}-01`
  await sell(0, 1000)
  await sell(1, 20, addDays(today, -1))
  await sell(0, 300, addDays(firstOfMonth, -2))
  const sumOf = async (question: string) => (await ask(question)).data?.total?.value
  for (const [question, sum] of [
    ['Savdo qancha?', 1000],
    ['Kechagi savdomiz', 20],
    ['Kecha Yunusobod filialida savdo qancha bo‘ldi', 20],
    ['O‘tgan oyda Chilonzor savdosi', 300],
    // On the first of a month yesterday belongs to the last one.
    ['otgan oy savdo qancha boldi', today === firstOfMonth ? 320 : 300],
  ] as const)
    expect(await sumOf(question), question).toBe(sum)
  expect((await ask('Bugungi savdo')).data?.warnings).toEqual(['Yunusobod bugun savdo kiritmagan'])
  expect(await ask('Yunusobod savdosi')).toMatchObject({
    status: 'empty',
    understood: expect.stringMatching(/^Savdo, bugun .*, Yunusobod$/),
  })
  // The time alone is unknown: that is said, and nothing waits for the director.
  for (const question of ['Ertaga savdo', 'Kechadan beri savdo', 'Har hafta savdo', 'Oy boshida savdo'])
    expect(told(await ask(question)), question).toMatch(/^error Bu vaqt .* o'tgan oy/)
  for (const question of ['Kecha mijozlar qarzi', 'Chilonzor distribyutorlar qarzi'])
    expect(told(await ask(question)), question).toMatch(/^help (Mijozlar|Distribyutorlar) qarzi/)
  expect((await pharmacy.director.client.from('ai_unrecognized').select('sample')).data).toEqual([])

  for (const question of [
    'Samarqand savdosi',
    'Savdo qancha bo‘ladi',
    'Kim ko‘p sotdi',
    "Savdo o'tgan oydagi shu kun bilan solishtir",
    `savdo${'im'.repeat(40)}x`,
    'Begona Farm qarzi',
    'Jadvalni och',
    'Dorini qayerdan olaman',
    '-50 ming xarajat yoz',
    '50 ming xarjat yoz',
    '100$ xarajat yoz',
    'Mijozlardan naqd qancha tushdi',
    'Mijozlarga qancha qarzimiz bor',
    'Мижозларга карзларимиз',
    'Distribyutorlar bizdan qarzdor',
    'Qancha pul keldi',
    'Xodimlarga qancha pul',
    'Kassa saldosi',
  ])
    expect(told(await ask(question)), question).toBe(NOT_UNDERSTOOD)
})

it('reads what people type: two alphabets, slips, and the words of the counter', async () => {
  await spend(0, 30)
  await spend(1, 5, 'Ijara')
  await sell(0, 1000)
  for (const [question, answer, corrected] of [
    ['бугунги савдо қанча', 'Jami savdo 1000: Chilonzor 1000'],
    ['Чилонзорда канча сотилди', 'Jami savdo 1000: Chilonzor 1000'],
    ['bugngi savod', 'Jami savdo 1000: Chilonzor 1000', '«bugungi», «savdo» deb tushundim'],
    ['segodnya rasxod qancha', 'Jami xarajat 35: Transport 30, Ijara 5'],
    ['xarjat', 'Jami xarajat 35: Transport 30, Ijara 5', '«xarajat» deb tushundim'],
    ['transportga qancha ketdi', 'Jami xarajat 30: Chilonzor 30'],
    ['qaysi filial ko‘p xarajat qildi', 'Jami xarajat 35: Chilonzor 30, Yunusobod 5'],
    ['nechta filialimiz bor', 'Ochiq filiallar 2: undefined'],
    ['kassada qancha pul bor', 'Ikkinchi kassada -35: Yunusobod -5, Chilonzor -30'],
  ]) {
    const reply = await ask(question ?? '')
    expect([told(reply), reply.corrected], question).toEqual([answer, corrected])
  }
  expect(told(await ask('Chlonzor savdosi')), 'no slip in a name').toBe(NOT_UNDERSTOOD)
  expect(await ask('Salom')).toMatchObject({ status: 'info' })
})

it('knows how was paid, who has entered nothing, and what stands beside an earlier time', async () => {
  const [branch_id] = pharmacy.branches
  await insert('sales', { user_id: pharmacy.director.id, branch_id, sana: today, naxt: 1000, humo: 200, uzkard: 30, click: 4 })
  await sell(1, 70, addDays(today, -1))
  for (const [question, answer] of [
    ['Bugun naqd savdo qancha', 'Bank naqd puli 1000: Chilonzor 1000'],
    ['terminaldan qancha pul keldi', 'Humo va UzCard 230: Chilonzor 230'],
    ['Klik orqali qancha pul tushdi', 'Click 4: Chilonzor 4'],
    ['naqd, terminal va click savdosi', 'Jami savdo 1234: Bank naqt puli 1000, Humo 200, UzCard 30, Click 4'],
    ['kechagi savdoni bugungi bilan solishtir', 'Bugun 1234: Bugun 1234, Kecha 70'],
    ['savdo kechagidan ko‘pmi', 'Bugun 1234: Bugun 1234, Kecha 70'],
    // None of these is a question about the takings.
    ['kartaga qancha pul o‘tkazdik', NOT_UNDERSTOOD],
    ['naqd qancha berdik', NOT_UNDERSTOOD],
    ['clickda qancha pul bor', NOT_UNDERSTOOD],
    ['kecha terminal bilan naqd farqi', NOT_UNDERSTOOD],
  ])
    expect(told(await ask(question ?? '')), question).toBe(answer)
  expect((await ask('Qaysi filial savdo kiritdi')).data).toMatchObject({ total: { value: 1 }, summary: 'Chilonzor' })
  for (const question of ['Qaysi filial savdo kiritmadi', 'Bugungi savdoni kim yozmagan', 'Hamma filial savdo yozdimi'])
    expect((await ask(question)).data, question).toMatchObject({ total: { value: 1 }, summary: 'Yunusobod' })
  expect((await ask('Bugungi foyda')).data?.warnings).toEqual(['Yunusobod bugun savdo kiritmagan'])
  await backend.database.owner.query(`update branches set off_days = '{0,1,2,3,4,5,6}' where id = $1`, [pharmacy.branches[1]])
  expect((await ask('Bugungi foyda')).data?.warnings).toEqual([])
  expect((await ask('Qaysi filial savdo kiritmadi')).data).toMatchObject({ total: { value: 0 }, summary: 'Kutilgan savdolar kiritilgan.' })
})

it('knows what was paid for, and to whom', async () => {
  const monthBefore = addDays(`${today.slice(0, 7)}-01`, -1)
  await spend(0, 500, 'Ijara', `${today.slice(0, 7)}-01`)
  await spend(1, 40, 'Ijara', monthBefore)
  expect(told(await ask("Ijara to'landimi")), 'paid once a month').toBe('Jami xarajat 500: Chilonzor 500')
  expect(told(await ask("Ijara o'tgan oy"))).toBe('Jami xarajat 40: Yunusobod 40')
  await spend(0, 7, 'Boshqa')
  expect(told(await ask('Boshqa xarajat'))).toBe('Jami xarajat 7: Chilonzor 7')
  expect(told(await ask('Boshqa filiallarda xarajat qancha')), 'no type').toBe(NOT_UNDERSTOOD)
  expect((await ask('Qancha pul ketdi')).ask?.options?.map(({ label }) => label)).toEqual(['Xarajat', "Distribyutorlarga to'lov"])

  const { data: supplier } = await pharmacy.director.client.from('suppliers').insert({ nom: 'Ozod Farm' }).select('id').single()
  const payment = { supplier_id: supplier?.id, tur: 'tolov', payment_source: 'director', created_by: pharmacy.director.id }
  await insert('supplier_transactions', { ...payment, miqdor: 900, sana: monthBefore })
  for (const question of ["O'tgan oy Ozod Farmga qancha to'ladik", "O'tgan oy distribyutorlarga qancha pul berdik"])
    expect((await ask(question)).data?.total?.value, question).toBe(900)
  for (const question of ["O'tgan oy Ozod Farm qancha berdi", "O'tgan oy Ozod Farmga qancha to'lov qoldi"])
    expect(told(await ask(question)), question).toBe(NOT_UNDERSTOOD)
  await insert('supplier_transactions', {
    ...payment,
    branch_id: pharmacy.branches[1],
    payment_source: 'branch',
    miqdor: 3,
    sana: monthBefore,
  })
  expect(told(await ask("O'tgan oy qaysi filial distribyutorga ko'p to'ladi")), 'the branches').toBe("Filiallar to'ladi 3: Yunusobod 3")
  expect(told(await ask("O'tgan oy kimga oylik bermadik"))).toMatch(/^error To'lanmagan oyliklar: faqat hozirgi/)

  const { owner } = backend.database
  await owner.query(`update profiles set ism = 'Madina Rahimova', baza_maosh = 4800 where user_id = $1`, [pharmacy.employee.id])
  await owner.query(
    `insert into salary_payments (pharmacy_id, user_id, branch_id, oy, yil, baza_maosh, jami_maosh, paid_amount, payment_date)
     values ($1, $2, $3, 1, 2026, 4800, 300, 300, $4)`,
    [pharmacy.id, pharmacy.employee.id, pharmacy.branches[0], monthBefore],
  )
  expect((await ask("Xodimlarga qancha to'lashim kerak")).understood).toBe("To'lanmagan oyliklar, barcha filiallar")
  expect((await ask('Madinaning oyligi qancha')).data?.total).toMatchObject({ label: 'Oylik maoshi', value: 4800 })
  expect((await ask("Madinaga o'tgan oy qancha oylik berildi")).data?.total?.value).toBe(300)
  expect((await ask('oyligi qancha', { prev: { question: 'Madinaning qarzi' } })).data?.total?.value, 'hers').toBe(4800)
  const note = { sabab: 'Madina Rahimova — oylik', turi: 'Boshqa', source: 'branch', created_by: pharmacy.director.id }
  await insert('expenses', { ...note, branch_id: pharmacy.branches[0], sana: today, miqdor: 300 })
  expect((await ask('Madinaga qancha ketdi')).data?.total?.value).toBe(300)
  expect((await ask('Madina qancha xarajat qildi')).status, 'what she spent').toBe('help')
  await owner.query(`update profiles set ism = 'Sardor Ergashev', baza_maosh = 70 where user_id = $1`, [pharmacy.manager.id])
  expect((await ask('Sardor', { prev: { question: 'Madina oylik' } })).data?.total?.value, 'his, of no month').toBe(70)
})

it('knows the money behind other words: notes, lent money, two branches, the time before', async () => {
  const month = addDays(today, -35)
  await sell(0, 900, addDays(today, -1))
  await sell(1, 50, addDays(today, -1))
  await sell(0, 100, month)
  const expense = { branch_id: pharmacy.branches[0], sana: today, turi: 'Boshqa', source: 'branch', created_by: pharmacy.director.id }
  await insert('expenses', { ...expense, miqdor: 70, sabab: 'Ichimlik suvi' })
  await insert('expenses', { ...expense, miqdor: 5, sabab: 'Paketlar' })
  const debt = { branch_id: pharmacy.branches[0], client_name: 'Ali', employee_id: pharmacy.employee.id }
  await insert('client_debts', { ...debt, amount: 40, debt_date: addDays(today, -9), due_date: addDays(today, -2) })
  await insert('client_debts', { ...debt, amount: 3, debt_date: today })
  for (const [question, answer] of [
    ['suvga qancha ketdi', 'Jami xarajat 70: Chilonzor 70'],
    ['bugun kimga nasiya berdik', 'Nasiyaga berildi 3: Ali 3'],
    ["muddati o'tgan qarzlar", 'Jami qarz 40: Ali 40'],
    ['mijozlardan qancha olishimiz kerak', 'Jami qarz 43: Ali 43'],
    ["bugun Chilonzorda kimlar to'lashi kerak", "empty Hali yozuv yo'q"],
    ["ali to'ladimi", 'Mijozning qarzi 43: '],
    ['kecha Chilonzor bilan Yunusobod savdosi', 'Jami savdo 950: Chilonzor 900, Yunusobod 50'],
    ['kecha savdo Chilonzor va Yunusobod solishtir', 'Jami savdo 950: Chilonzor 900, Yunusobod 50'],
    ['savdo oshdimi', `Oxirgi 30 kun 950: Oxirgi 30 kun 950, `],
    ["o'rtacha kunlik savdo", "Kuniga o'rtacha 950: undefined"],
    ['eng kam savdo qaysi filialda', 'Jami savdo 950: Chilonzor 900, Yunusobod 50'],
  ] as const)
    expect(told(await ask(question)), question).toContain(answer)
  expect((await ask("muddati o'tgan qarzlar")).data?.summary).toBe("Shu mijozlarning hamma qarzi: 43 so'm")
  const compared = await ask('kecha bilan solishtir', { prev: { question: `${formatDateDmy(month)} savdo` } })
  expect(told(compared)).toBe(`Kecha 950: Kecha 950, ${formatDateDmy(month)} 100`)
  const elsewhere = await ask('Yunusobodda', { prev: { question: 'bugun suvga qancha ketdi' } })
  expect(elsewhere.understood).toMatch(/^Xarajat: suv, bugun .*, Yunusobod$/)
})

it('counts what a closed branch has earned, and what still lies there', async () => {
  const [open, closed] = pharmacy.branches
  const sale = { user_id: pharmacy.director.id, sana: addDays(today, -1), naxt: 600, uyga_pul: 60 }
  await insert('sales', { ...sale, branch_id: open })
  await insert('sales', { ...sale, branch_id: closed })
  const { owner } = backend.database
  await owner.query('update cash_ledger_balances set closed_balance = 50 where branch_id = $1', [closed])
  await owner.query('update branches set archived_at = now() where id = $1', [closed])
  expect(told(await ask('Kecha foyda'))).toBe('Sof foyda 220: Chilonzor 110, Yunusobod 110')
  expect(told(await ask('Kassada qancha pul bor'))).toBe('Ikkinchi kassada 70: Chilonzor 60, Yunusobod 10')
  expect((await ask("Kecha qaysi filial ko'p savdo qildi")).data?.title, 'both as much').toBe('Kecha savdo')
})

it('lets the director choose where a question may mean several', async () => {
  await sell(0, 70, addDays(today, -1))
  await insert('branches', { nom: 'Chilonzor 2' })
  await insert('branches', { nom: 'Mirzo Ulug‘bek' })
  expect(told(await ask('Kecha Chilonzor savdosi')), 'the whole name').toBe('Jami savdo 70: Chilonzor 70')
  expect(await ask('Ulugbek filiali savdosi')).toMatchObject({ status: 'empty', understood: expect.stringContaining('Mirzo Ulug‘bek') })

  const { data: people } = await pharmacy.director.client.from('profiles').select('ism').neq('role', 'direktor').order('ism')
  const [first = ''] = people?.map(({ ism }) => ism) ?? []
  expect((await ask(`${first} keldimi`)).data?.items?.map(({ label }) => label)).toEqual([first])
  const yesterday = await ask('Kecha-chi?', { prev: { question: `${first} keldimi` } })
  expect(yesterday.data?.title).toBe(`Kecha: ${first}`)
  expect(told(await ask('Begona keldimi'))).toBe(NOT_UNDERSTOOD)

  const { ask: both } = await ask('Chilonzorni Yunusobod bilan solishtir')
  expect((await turn({ text: 'Savdo', reply: both?.options?.[0]?.value })).understood).toMatch(/^Savdo, .*, Chilonzor va Yunusobod$/)

  const { ask: choice } = await ask('Qarzlar')
  expect(choice?.options?.map(({ label }) => label)).toEqual(['Distribyutorlar qarzi', 'Mijozlar qarzi', 'Xodimlar qarzi'])
  expect((await ask('Naqd pul qancha')).ask?.options?.map(({ label }) => label)).toEqual(['Kassadagi pul', 'Naqd savdo'])
  expect((await ask('Eng yaxshi filial')).ask?.options?.[0]?.label).toBe('Savdo')
  expect((await ask('Eng yaxshi filial', { prev: { question: 'Kecha savdo' } })).data?.title).toBe('Kecha savdo')
  const chosen = await turn({ text: 'Mijozlar qarzi', reply: choice?.options?.[1]?.value })
  expect(chosen).toMatchObject({ question: 'Mijozlar qarzi', understood: 'Mijozlar qarzi, barcha filiallar' })
})

it('asks once which of several with one name is meant', async () => {
  const { owner } = backend.database
  for (const [index, { id }] of [pharmacy.manager, pharmacy.employee].entries())
    await owner.query(`update profiles set ism = 'Madina Karimova', baza_maosh = $2, branch_id = $3, created_at = $4 where user_id = $1`, [
      id,
      index + 1,
      pharmacy.branches[index],
      addDays(today, index - 9),
    ])
  const question = 'Madina Karimova oyligi'
  const asked = await ask(question)
  expect(asked.ask?.options).toMatchObject([{ hint: 'Chilonzor' }, { hint: 'Yunusobod' }])
  const chosen = await turn({ text: 'Madina Karimova', reply: asked.ask?.options?.[1]?.value })
  for (const answer of [
    chosen,
    await ask('ikkinchisi', { state: asked.state }),
    await ask('2-chisi', { state: asked.state }),
    await ask('Yunusoboddagi', { prev: { question } }),
  ])
    expect(answer.data?.total?.value).toBe(2)
  for (const next of ["o'tgan oy-chi", "o'tgan oy oyligi", 'kecha keldimi'])
    expect((await ask(next, { prev: chosen, context: chosen.entity })).entity, `${next}: still of her`).toEqual(chosen.entity)
  expect((await ask(question, { context: chosen.entity })).status, 'perhaps of the other').toBe('ask')

  await insert('suppliers', { nom: 'Ozod Farm', branch_id: pharmacy.branches[0] })
  await insert('suppliers', { nom: 'Ozod Farm', branch_id: pharmacy.branches[1] })
  for (const about of ["Ozod Farmga qancha to'ladik", 'Ozod Farm']) {
    const { ask: choice, state } = await ask(about)
    expect(choice?.options, about).toHaveLength(2)
    const named = await ask('Yunusoboddagi', { state, prev: { question: about } })
    const firm = await turn({ text: 'Ozod Farm', reply: choice?.options?.[0]?.value })
    expect(firm.entity, about).toMatchObject({ type: 'supplier', name: 'Ozod Farm' })
    expect([named.entity?.name, named.entity?.id === firm.entity?.id], about).toEqual(['Ozod Farm', false])
  }
  const second = await ask('ikkinchisi', { prev: { question: 'Ozod Farm qarzi' } })
  expect(second.entity, 'of a card of debtors').toMatchObject({ type: 'supplier' })
})

it('leads to the page of what it has no answer for, and keeps the question for the director', async () => {
  await backend.database.owner.query(`update profiles set ism = 'Madina Rahimova' where user_id = $1`, [pharmacy.employee.id])
  const { data: own } = await pharmacy.director.client.from('profiles').select('id').eq('role', 'xodim').single()
  await insert('doctors', { ism: 'Madina Tillayeva', branch_id: pharmacy.branches[0] })
  const { data: doctor } = await pharmacy.director.client.from('doctors').select('id').single()
  for (const [question, path] of [
    ['srogi yaqin dorilar', '/srog'],
    ['inkassatsiya qachon', '/cash-collections'],
    ["Ta'tilga kim chiqadi", '/leave'],
    ['parolni unutdim', '/users'],
    ['avans bormi', '/salary'],
    ['Bugun kassadan qancha pul chiqdi', '/money-flow'],
    ['kunlik hisobotni qayerdan olaman', '/daily-report'],
    ['nega savdo kam', '/reports'],
    ['Madina nega xafa', `/employee/${own?.id}`],
    ['Madina Tillayeva bonusi', `/doctors/${doctor?.id}`],
  ] as const)
    expect((await ask(question)).help?.link?.to, question).toBe(path)
  expect((await pharmacy.director.client.from('ai_unrecognized').select('sample')).data).toHaveLength(10)
  expect((await ask('Nega Yunusobodda savdo kam')).help?.example, 'what it could say').toBe('Yunusobod savdo')

  // Who asks how gets the guide, also of what somebody named is to the pharmacy.
  for (const question of ["Xodim qo'shmoqchiman", "Madinani boshqa filialga o'tkazish"])
    expect((await ask(question)).help, question).toMatchObject({
      steps: expect.arrayContaining([expect.any(String)]),
      link: { to: '/users' },
    })
})

it('opens every page of the director by its name in the menu', async () => {
  const pages = MENU_ENTRIES.flatMap(({ items }) => items).filter(({ roles }) => roles.includes('direktor'))
  for (const { label, path } of pages) expect((await ask(`${label} och`)).nav?.to, label).toBe(path)
  for (const [question, path] of [
    ['hisobotlarni och', '/reports'],
    ['Menga xarajatlar sahifasini ochib ber', '/expenses'],
    ["filial qoldig'ini oching", '/branch-assets'],
  ])
    expect((await ask(question ?? '')).nav?.to, question).toBe(path)
})

it('goes on with the question before, and with the person of the last answer', async () => {
  await sell(0, 700, addDays(today, -1))
  const first = await ask('Kecha-chi?', { prev: { question: 'Chilonzor savdosi' } })
  expect([told(first), first.question]).toEqual(['Jami savdo 700: Chilonzor 700', 'Kecha Chilonzor savdo'])
  expect(await ask('Yunusobod-chi?', { prev: { question: first.question } })).toMatchObject({
    status: 'empty',
    question: 'Kecha Yunusobod savdo',
  })
  expect((await ask('Kecha-chi?')).ask?.options?.map(({ label }) => label)).toEqual(['Savdo', 'Xarajat', 'Sof foyda'])
  await spend(1, 90, 'Ijara', addDays(today, -1))
  for (const [question, before, answer, full] of [
    ['xarajat-chi', 'Kecha savdo', 'Jami xarajat 90: Ijara 90', 'Kecha xarajat'],
    ['barcha filiallarda-chi?', 'Kecha Yunusobod savdosi', 'Jami savdo 700: Chilonzor 700', 'Kecha savdo'],
    ['filiallarda-chi?', 'Kecha Chilonzor savdosi', 'Jami savdo 700: Chilonzor 700', 'Kecha savdo'],
    ['savdosi qancha', 'Kecha Chilonzor xarajati', 'Jami savdo 700: Chilonzor 700', 'Kecha Chilonzor savdo'],
    ['ijarasi', 'Kecha Yunusobod savdosi', 'Jami xarajat 90: Yunusobod 90', 'Kecha Yunusobod Ijara xarajat'],
    ['qaysi filialda ko‘p', 'Kecha Yunusobod savdosi', 'Jami savdo 700: Chilonzor 700', 'Kecha savdo'],
    ['Yunusobodda-chi', 'Kecha ijaraga qancha ketdi', 'Jami xarajat 90: Yunusobod 90', 'Kecha Yunusobod Ijara xarajat'],
  ]) {
    const next = await ask(question ?? '', { prev: { question: before } })
    expect([told(next), next.question], question).toEqual([answer, full])
  }

  for (const [nom, initial_debt] of [
    ['Ozod Farm', 500],
    ['Ozod Servis', 80],
    ['Buxoro Farm', 0],
  ] as const)
    await insert('suppliers', { nom, initial_debt, supplier_type: 'expense_based' })
  expect(told(await ask('Distribyutorlar qarzi'))).toBe('Jami qolgan qarz 580: Ozod Farm 500, Ozod Servis 80')

  expect((await ask('Distribyutor Ozod Farm qarzi')).data?.total?.value).toBe(500)
  const choices = (await ask('Ozodning qarzi')).data
  expect(choices?.type).toBe('debt_choices')
  const chosen = await turn({ select: choices?.items?.[1]?.entity, learn: 'Ozodning qarzi' })
  expect(chosen).toMatchObject({ entity: { type: 'supplier', name: 'Ozod Servis' }, data: { type: 'debt_detail', total: { value: 80 } } })
  expect((await ask('Uning qarzi', { context: chosen.entity })).data?.total?.value).toBe(80)
  const guessed = await ask('Buxro Farm qarzi')
  expect(guessed).toMatchObject({ data: { total: { value: 0 } }, did_you_mean: { label: 'Buxoro Farm' } })
  expect(told(await ask('Hammasining Farmi qarzi')), 'no slip of "Farm"').toBe(NOT_UNDERSTOOD)
  for (const question of ['Distribyutorlar qarzi', 'Firmalarga qarzimiz'])
    expect(told(await ask('mijozlar-chi', { prev: { question } })), question).toBe("empty Hali yozuv yo'q")
  expect((await ask('Qaysi filialda distribyutorlar qarzi kop')).help?.title).toMatch(/filiallar bo'yicha yuritilmaydi/)
  expect((await ask('xodimlarniki', { prev: { question: 'Mijozlar qarzi' } })).understood).toMatch(/^Xodimlar qarzi/)
  expect((await ask('farm qidir')).data).toMatchObject({ term: 'farm', stats: [{ label: 'Distribyutorlar', value: 2 }] })
  const stranger = await addPharmacy(backend)
  expect((await turn({ select: chosen.entity }, stranger.director)).status).toBe('error')
})

/** Of each week three days from now, and always so: nobody is free today, yesterday or the day before. */
async function restLater() {
  await backend.database.owner.query(`update branches set off_days = array[(extract(dow from $1::date)::int + 3) % 7]`, [today])
  await backend.database.owner.query(`update profiles set former_hours = '[]'`)
}

it('tells who came as on "Nazorat"', async () => {
  const come = (person: SignedIn, clock: string, day = today) =>
    backend.database.owner.query(
      `insert into attendance (pharmacy_id, user_id, branch_id, keldim_vaqt, ketdim_vaqt) values ($1, $2, $3, $4, $4)`,
      [pharmacy.id, person.id, pharmacy.branches[0], `${day}T${clock}:00+05:00`],
    )
  const { owner } = backend.database
  await restLater()
  await owner.query(`update profiles set created_at = $1 where pharmacy_id = $2`, [addDays(today, -1), pharmacy.id])
  await come(pharmacy.employee, '08:55', addDays(today, -3))
  await come(pharmacy.manager, '09:15')
  await come(pharmacy.manager, '19:00')
  await come(pharmacy.employee, '09:16')
  await come(pharmacy.manager, '08:55', addDays(today, -1))
  const listed = async (question: string) => (await ask(question)).data?.items?.map(({ time, status }) => `${time} ${status}`)
  expect(await listed('Bugun kim kelmadi')).toEqual([])
  expect(await listed('Kim kech qoldi?')).toEqual(['09:16 late'])
  expect(await listed('Kecha kim kelmadi')).toEqual(['undefined absent'])
  expect((await listed('Davomat'))?.sort()).toEqual(['09:15 ontime', '09:16 late'])
  expect(await listed('Hozir kim ishda'), 'gone home').toEqual([])
  await owner.query('update attendance set ketdim_vaqt = null where user_id = $1 and keldim_vaqt >= $2', [pharmacy.employee.id, today])
  expect(await listed('Hozir kim ishda')).toEqual(['09:16 late'])
  await owner.query(
    `insert into leave_requests (pharmacy_id, user_id, boshlanish_sana, tugash_sana, status) values ($1, $2, $3, $3, 'tasdiqlangan')`,
    [pharmacy.id, pharmacy.employee.id, addDays(today, -1)],
  )
  expect(await listed('Kecha kim kelmadi'), 'on leave').toEqual([])

  const whyNobody = async (question: string) => (await ask(question)).data?.summary
  expect(await whyNobody('Bugun kim kelmadi')).toBe("Kelishi kerak bo'lganlarning hammasi kelgan.")
  await owner.query('delete from attendance where keldim_vaqt >= $1', [today])
  await owner.query(`select set_config('app.now', $1, false)`, [`${today}T07:00:00+05:00`])
  expect(await whyNobody('Bugun kim kelmadi'), 'before work begins').toBe('Hali hech kim kelishi kerak emas.')
  await owner.query(`update branches set off_days = array[extract(dow from $1::date)::int]`, [today])
  expect(await whyNobody('Bugun kim kelmadi'), 'a day off').toBe('Hech kim kelishi kerak emas edi.')
  await owner.exec('reset app.now')
})

it('finds people however their names are written, and counts their days', async () => {
  const { owner } = backend.database
  const [branch_id] = pharmacy.branches
  await restLater()
  await owner.query(`update profiles set ism = 'Madina Xoliqova', created_at = $2 where user_id = $1`, [
    pharmacy.employee.id,
    addDays(today, -40),
  ])
  for (const days of [1, 2])
    await owner.query(`insert into attendance (pharmacy_id, user_id, branch_id, keldim_vaqt, ketdim_vaqt) values ($1, $2, $3, $4, $5)`, [
      pharmacy.id,
      pharmacy.employee.id,
      branch_id,
      `${addDays(today, -days)}T0${10 - days}:40:00+05:00`,
      `${addDays(today, -days)}T17:40:00+05:00`,
    ])
  await insert('employee_loans', {
    user_id: pharmacy.employee.id,
    branch_id,
    miqdor: 700,
    source: 'director',
    created_by: pharmacy.director.id,
  })
  for (const name of ['Madinaxon opa', 'holikova', 'мадина', 'Xoliqova Madina']) {
    expect((await ask(`kecha ${name} keldimi`)).data?.title, name).toBe('Kecha: Madina Xoliqova')
    expect((await ask(`${name}ning oyligi`)).understood, name).toMatch(/^Madina Xoliqova: oylik/)
    expect((await ask(`${name} qarzi`)).data?.total?.value, name).toBe(700)
  }
  expect((await ask('Madina necha marta kechikdi')).data?.stats).toContainEqual({ label: 'Kech qolgan', value: 1, tone: 'warning' })
  expect((await ask('oxirgi 5 kunda kim kech qoldi')).data?.items).toMatchObject([{ label: 'Madina Xoliqova', value: 1 }])
  expect((await ask('Madina')).ask?.options).toHaveLength(3)
  expect((await ask('u kecha keldimi', { prev: { question: 'Madina qarzi' } })).data?.title).toBe('Kecha: Madina Xoliqova')
})

it('counts the staff as on "Foydalanuvchilar"', async () => {
  const change = (person: SignedIn, changes: string) =>
    backend.database.owner.query(`update profiles set ${changes} where user_id = $1`, [person.id])
  await change(pharmacy.manager, `employee_status = 'frozen'`)
  expect((await ask('Xodimlar')).data).toMatchObject({
    total: { value: 2 },
    items: [{ note: expect.stringContaining('(menejer) (muzlatilgan)') }],
  })
  await change(pharmacy.employee, `status = 'rejected'`)
  expect((await ask('Nechta xodim bor?')).data?.total?.value).toBe(1)
})

it('learns what the director assigns, from then on', async () => {
  await sell(0, 900)
  const { client } = pharmacy.director
  expect(told(await ask('Kassada nima gap?'))).toBe(NOT_UNDERSTOOD)
  await ask('kassada nima gap?')
  const { data: waiting } = await client.from('ai_unrecognized').select('question_norm, sample, count')
  expect(waiting).toEqual([{ question_norm: 'kassada nima gap?', sample: 'kassada nima gap?', count: 2 }])

  const learn = (_intent: string) => client.rpc('ai_learn_glossary', { _phrase: ' Kassada nima gap? ', _intent })
  expect((await learn('kassa')).error).not.toBeNull()
  expect((await learn('sales')).error).toBeNull()
  expect(told(await ask('kassada nima gap')), 'not approved yet').toBe(NOT_UNDERSTOOD)
  await client.from('ai_glossary').update({ status: 'approved' }).eq('phrase', 'kassada nima gap?').throwOnError()
  expect(told(await ask('Chilonzor kassada nima gap bugun'))).toBe('Jami savdo 900: Chilonzor 900')
  expect(told(await ask('Ertaga kassada nima gap'))).toMatch(/^error Bu vaqt/)
  expect((await pharmacy.manager.client.rpc('ai_learn_glossary', { _phrase: 'x', _intent: 'sales' })).error?.code).toBe('42501')
})

it('writes an expense once, under the day that it has shown, and takes it back once', async () => {
  await sell(0, 1000)
  const chilonzor = { text: 'Chilonzor', reply: pharmacy.branches[0] }
  const asked = await ask('50 ming xarajat yoz')
  expect(asked.ask?.options?.map(({ label }) => label)).toEqual(['Chilonzor', 'Yunusobod'])
  const { confirm, state } = await turn({ ...chilonzor, state: asked.state })
  expect(confirm?.warnings).toHaveLength(1)
  const stored = async () =>
    (await pharmacy.director.client.from('expenses').select('miqdor, sana, turi, branch_id').eq('is_deleted', false)).data

  const yes = { text: 'Tasdiqlayman', reply: '__confirm', state }
  const { done } = await turn(yes)
  for (const again of [yes, { text: 'Ha', state }]) expect((await turn(again)).done).toEqual(done)
  const row = { miqdor: 50_000, sana: addDays(today, 1), turi: 'Boshqa', branch_id: pharmacy.branches[0] }
  expect(await stored()).toEqual([row])
  for (let times = 0; times < 2; times++) expect((await turn({ text: 'Bekor qilish', reply: done?.undo })).status).toBe('done')
  expect(await stored()).toEqual([])
})

it('says what an expense is for, and takes nothing else for one', async () => {
  await spend(0, 500)
  await insert('suppliers', { nom: 'Ozod Farm' })
  const linesOf = async (question: string) => (await ask(question)).confirm?.lines?.map(({ value }) => value).slice(0, -1)
  expect(await linesOf('yunusobodga 45 ming transport xarajat yoz')).toEqual(['Yunusobod', "45\u00a0000 so'm", 'Transport'])
  expect(await linesOf('30000 suv uchun xarajat yoz Yunusobod')).toEqual(['Yunusobod', "30\u00a0000 so'm", 'Boshqa', 'suv'])
  for (const question of [
    'Yunusobod 1 mln oylik xarajat yoz',
    'Yunusobod Ozod Farmga 50 ming xarajat yoz',
    'Yunusobod 50 ming qarzga xarajat yoz',
    'Yunusobod 100 dollar xarajat yoz',
    'Yunusobod Chilonzor 50 ming xarajat yoz',
    'Yunusobod 50 ming 30 ming xarajat yoz',
    'Yunusobod 5 mln inkassatsiya xarajat yoz',
    "Yunusobod 50 ming taksi xarajat yozib qo'ydingmi",
  ])
    expect((await ask(question)).confirm ?? (await ask(question)).ask, question).toBeUndefined()
  for (const told of ['printer tamiriga 25 ming ketdi', 'printer tamiriga 25 ming'])
    expect((await ask(told)).help, told).toMatchObject({ example: 'Printer tamiriga 25 ming xarajat yoz', link: { to: '/expenses' } })
})

it('writes no expense from another question, a changed state or a foreign record', async () => {
  await sell(1, 10)
  const { state } = await ask("1,5 mln so'm xarajat yoz")
  expect(await ask('Yunusobod', { state })).toMatchObject({ status: 'confirm', confirm: { warnings: [expect.any(String)] } })
  expect(told(await ask("Yo'q", { state }))).toBe('info Bekor qilindi')
  expect(told(await ask('Ha', { state })), 'no branch yet').toBe(NOT_UNDERSTOOD)
  expect(told(await ask('Bugungi savdo', { state }))).toBe('Jami savdo 10: Yunusobod 10')

  const stranger = await addPharmacy(backend)
  const { expense } = state as { expense: object }
  for (const change of [
    { branch: stranger.branches[0] },
    { branch: pharmacy.branches[0], amount: -5 },
    { branch: pharmacy.branches[0], id: "' or true" },
  ])
    expect((await turn({ reply: '__confirm', state: { expense: { ...expense, ...change } } })).status).toBe('error')
  const { data: own } = await pharmacy.director.client
    .from('expenses')
    .insert({ branch_id: pharmacy.branches[0], sana: today, miqdor: 70, turi: 'Ijara', source: 'branch', created_by: pharmacy.director.id })
    .select('id')
    .single()
  expect((await turn({ reply: `undo:${own?.id}` })).status, 'not written here').toBe('error')
  expect((await pharmacy.director.client.from('expenses').select('miqdor').eq('is_deleted', false)).data).toEqual([{ miqdor: 70 }])
})

it('says why an expense has no branch to be written to', async () => {
  const { state } = await ask('50 ming xarajat yoz Chilonzor')
  const close = (id?: string) =>
    backend.database.owner.query(`update branches set archived_at = now() where pharmacy_id = $1 and ($2::uuid is null or id = $2)`, [
      pharmacy.id,
      id ?? null,
    ])
  await close(pharmacy.branches[0])
  expect(told(await turn({ text: 'Tasdiqlayman', reply: '__confirm', state }))).toMatch(/^error Chilonzor filiali yopilgan/)
  await close()
  expect(told(await ask('50 ming xarajat yoz'))).toMatch(/^error .* ochiq filial esa yo'q/)
  expect((await pharmacy.director.client.from('expenses').select('id')).data).toEqual([])
})

it('hears nothing in a recording, serves directors alone, and keeps a log', async () => {
  const form = new FormData()
  form.append('audio', new Blob(['…'], { type: 'audio/webm' }), 'savol.webm')
  const { data: heard } = await pharmacy.director.client.functions.invoke('ai-assistant', { body: form })
  expect(heard).toMatchObject({ status: 'error', stage: 'transcribe', message: 'Bu serverda ovoz tanilmaydi. Savolni yozib yuboring.' })
  const { query_id } = await ask('Xodimlar')
  const refused = { status: 'error', message: 'Bu amal uchun ruxsat yo‘q' }
  expect(await turn({ text: 'Xodimlar' }, pharmacy.manager)).toEqual(refused)
  const { data: logs } = await pharmacy.director.client.from('ai_logs').select('id, layer, question').order('created_at')
  expect(logs).toEqual([
    { id: heard.query_id, layer: 'router', question: '[ovoz]' },
    { id: query_id, layer: 'router', question: 'Xodimlar' },
  ])
})

it('keeps the end of a key, and tests none', async () => {
  const call = async (body: object, { client } = pharmacy.director) => {
    const { data, error } = await client.functions.invoke('ai-settings', { body })
    return error ? error.context.json() : data
  }
  const budget = { monthly_usd: 8, model: 'gpt-4o-mini' }
  expect(await call({ action: 'status' })).toMatchObject({ status: 'none', source: 'none', spent_usd: 0, budget })
  expect(await call({ action: 'test' })).toEqual({ error: 'OpenAI kaliti kiritilmagan' })
  expect(await call({ action: 'set_key', key: 'x'.repeat(19) })).toEqual({ error: "Kalit noto'g'ri" })
  const saved = await call({ action: 'set_key', key: ` ${'secret'.repeat(4)}1234 ` })
  expect(saved).toMatchObject({ status: 'unknown', source: 'app', last4: '1234', test: { status: 'unknown' } })
  expect(JSON.stringify(saved)).not.toContain('secret')
  expect(await call({ action: 'set_budget', monthly_usd: 101, model: 'gpt-4o-mini' })).toHaveProperty('error')
  expect(await call({ action: 'set_budget', monthly_usd: 7.5, model: 'gpt-4.1-mini' })).toMatchObject({
    last4: '1234',
    budget: { monthly_usd: 7.5 },
  })
  expect(await call({ action: 'remove_key' })).toMatchObject({ status: 'none', last4: null })
  expect(await call({ action: 'status' }, pharmacy.manager)).toEqual({ error: 'Bu amal uchun ruxsat yo‘q' })
})
