import { randomUUID } from 'node:crypto'
import { seededRandom } from './random.ts'
import { type AreaDemo, type Branch, type BranchDay, dateAfter, type Person, todayInTashkent, weekdayOf } from './stage.ts'

type Doctor = { ism: string; ixtisoslik: string; telefon: string | null; products: string[] }

const doctors: Record<string, Doctor[]> = {
  Chilonzor: [
    { ism: 'Karim Yusupov', ixtisoslik: 'Terapevt', telefon: '+998 90 321 44 08', products: ['Paratsetamol 500 mg', 'Vitamin D3'] },
    {
      ism: 'Nilufar Rashidova',
      ixtisoslik: 'Pediatr',
      telefon: '+998 93 518 20 77',
      products: ['Ibuprofen sirop', 'Vitamin D3', 'Nazivin'],
    },
    { ism: 'Baxtiyor Olimov', ixtisoslik: 'Kardiolog', telefon: null, products: ['Amlodipin 5 mg', 'Magniy B6'] },
  ],
  Yunusobod: [
    { ism: 'Saodat Mirzayeva', ixtisoslik: 'Ginekolog', telefon: '+998 97 402 66 15', products: ['Foliy kislotasi', 'Magniy B6'] },
    { ism: 'Jasur Tillayev', ixtisoslik: 'LOR', telefon: '+998 91 177 35 90', products: ['Nazivin', 'Amoksiklav 625'] },
  ],
  'Mirzo Ulug‘bek': [
    { ism: 'Gavhar Sobirova', ixtisoslik: 'Endokrinolog', telefon: '+998 90 955 12 43', products: ['Metformin 1000', 'Vitamin D3'] },
    { ism: 'Ravshan Nazarov', ixtisoslik: 'Nevropatolog', telefon: '+998 94 630 08 21', products: ['Magniy B6', 'Milgamma'] },
  ],
  Sergeli: [{ ism: 'Zuhra Abdullayeva', ixtisoslik: 'Pediatr', telefon: '+998 99 874 51 36', products: ['Ibuprofen sirop', 'Nazivin'] }],
}

/** What a doctor gets for one unit, and how many he is to prescribe. */
const products: Record<string, { bonus: number; target: number }> = {
  'Paratsetamol 500 mg': { bonus: 2000, target: 60 },
  'Vitamin D3': { bonus: 6000, target: 30 },
  'Ibuprofen sirop': { bonus: 4000, target: 40 },
  Nazivin: { bonus: 3000, target: 30 },
  'Amlodipin 5 mg': { bonus: 5000, target: 40 },
  'Magniy B6': { bonus: 7000, target: 25 },
  'Foliy kislotasi': { bonus: 2500, target: 40 },
  'Amoksiklav 625': { bonus: 8000, target: 20 },
  'Metformin 1000': { bonus: 4500, target: 35 },
  Milgamma: { bonus: 9000, target: 20 },
}

const FRIDAY = 5
/** A Friday pays the week that ended so many days before it. */
const DAYS_BEHIND = 5

const som = (amount: number) => `${amount.toLocaleString('en-US').replaceAll(',', '\u00a0')} so'm`
const ofBranch = ({ name }: Branch) => doctors[name] ?? []

function unitsOf(doctor: Doctor, product: string, date: string): number {
  const random = seededRandom(`retsept ${doctor.ism} ${product} ${date}`)
  return random.chance(55) ? random.whole(1, 3) : 0
}

async function findDoctors({ ask, branch }: BranchDay): Promise<Map<string, string>> {
  const found = await ask<{ id: string; ism: string }>(branch.manager, '15:40', 'select id, ism from doctors where branch_id = $1', [
    branch.id,
  ])
  return new Map(found.map(({ id, ism }) => [ism, id]))
}

async function enrolDoctors({ isFirst, date, branch, insert }: BranchDay): Promise<void> {
  if (!isFirst) return
  for (const { products: prescribed, ...doctor } of ofBranch(branch)) {
    const id = randomUUID()
    await insert(branch.manager, '09:50', 'doctors', [{ id, ...doctor, branch_id: branch.id, created_by: branch.manager.id }])
    const rows = prescribed.map((product_name) => ({
      id: randomUUID(),
      doctor_id: id,
      product_name,
      bonus_per_unit: products[product_name]?.bonus,
      target_quantity: products[product_name]?.target,
      is_active: true,
      transaction_date: date,
    }))
    await insert(branch.manager, '09:55', 'doctor_products', rows)
  }
}

type Payment = {
  doctor_id: string
  amount: number
  sabab: string
  izoh: string
  sales_count?: number
  type?: string
  commitment_id?: string
}

async function pay({ date, branch, insert }: BranchDay, payer: Person, { amount, sabab, ...payment }: Payment): Promise<void> {
  const id = randomUUID()
  const expense = {
    id,
    branch_id: branch.id,
    miqdor: amount,
    turi: 'Doctor Bonus',
    sabab,
    sana: date,
    source: 'branch',
    created_by: payer.id,
  }
  await insert(payer, '15:40', 'expenses', [expense])
  const row = { id: randomUUID(), branch_id: branch.id, amount, sales_count: 0, type: 'prescription_bonus', ...payment }
  await insert(payer, '15:40', 'doctor_bonus_payments', [{ ...row, expense_id: id, paid_by: payer.id, sana: date, transaction_date: date }])
}

async function payWeek(day: BranchDay): Promise<void> {
  if (weekdayOf(day.date) !== FRIDAY) return
  const ids = await findDoctors(day)
  const week = Array.from({ length: 7 }, (_, back) => dateAfter(day.date, -DAYS_BEHIND - back)).filter((date) => date >= day.firstDay)
  for (const doctor of ofBranch(day.branch)) {
    for (const product of doctor.products) {
      const units = week.reduce((sum, date) => sum + unitsOf(doctor, product, date), 0)
      const { bonus = 0 } = products[product] ?? {}
      if (units === 0) continue
      await pay(day, day.branch.manager, {
        doctor_id: ids.get(doctor.ism) ?? '',
        amount: units * bonus,
        sales_count: 1,
        sabab: `Doctor Bonus — ${product} (${doctor.ism}, ${units} dona)`,
        izoh: `${product} × ${units} (${som(bonus)}/dona)`,
      })
    }
  }
}

/** Days count back from today, so that something is always half-way. */
async function promiseBonuses(day: BranchDay): Promise<void> {
  const { date, branch, director, insert, ask } = day
  const isDaysAgo = (days: number) => dateAfter(todayInTashkent(), -days) === date
  if (![24, 9, 6, 3, 1].some(isDaysAgo)) return
  const ids = await findDoctors(day)
  const [first, second = first] = ofBranch(branch)
  if (!first || !second) return
  const doctor_id = ids.get(first.ism) ?? ''

  const promise = async (amount: number, izoh: string) => {
    const commitment = { id: randomUUID(), doctor_id, branch_id: branch.id, amount, transaction_date: date, izoh, status: 'open' }
    await insert(director, '15:45', 'doctor_bonus_commitments', [{ ...commitment, created_by: director.id }])
  }
  const payPart = async (share: number) => {
    const [owed] = await ask<{ id: string; amount: number }>(
      director,
      '15:45',
      'select id, amount::float8 from doctor_bonus_commitments where doctor_id = $1 order by created_at desc limit 1',
      [doctor_id],
    )
    if (!owed) return
    const sabab = `Doctor Bonus — ${first.ism} (tayinlangan bonus to'lovi)`
    const payment = { doctor_id, amount: owed.amount * share, sabab, izoh: "Tayinlangan bonus to'lovi" }
    await pay(day, branch.manager, { ...payment, type: 'commitment_payment', commitment_id: owed.id })
    const status = share < 1 ? 'partial' : 'paid'
    await ask(branch.manager, '15:45', 'update doctor_bonus_commitments set status = $2 where id = $1', [owed.id, status])
  }

  if (isDaysAgo(24)) {
    await promise(250_000, 'Choraklik reja bajarildi')
    await payPart(1)
  }
  if (isDaysAgo(9)) await promise(600_000, 'Vitaminlar aksiyasi')
  if (isDaysAgo(6)) await payPart(0.5)
  if (isDaysAgo(3)) {
    const izoh = 'Shifokorlar seminari'
    const payment = { doctor_id: ids.get(second.ism) ?? '', amount: 120_000, izoh, type: 'manual_bonus' }
    await pay(day, branch.manager, { ...payment, sabab: `Qo'shimcha bonus — ${second.ism} — ${izoh}` })
  }
  if (isDaysAgo(1)) await promise(150_000, 'Yangi dori taqdimoti')
}

export const demo: AreaDemo = {
  day: [
    { time: '09:50', inBranch: enrolDoctors },
    { time: '15:40', inBranch: payWeek },
    { time: '15:45', inBranch: promiseBonuses },
  ],
}
