import { drawPicture } from './picture.ts'
import { type AreaDemo, type BranchDay, type Day, dateAfter, type Person, todayInTashkent, weekdayOf } from './stage.ts'

// Days count back from today, and forward below 0, so that there is always a campaign in every state.

type Colour = [number, number, number]

type Campaign = {
  branch: string
  medicine: string
  colour: Colour
  units: number
  bonus: number
  from: number
  to: number
  /** Sold on every second day. */
  pace: number
  /** Its sellers are paid every Saturday. */
  isPaid?: boolean
  change?: { action: 'pause' | 'archive'; daysAgo: number }
}

const red: Colour = [205, 62, 68]
const blue: Colour = [46, 104, 190]
const green: Colour = [38, 140, 98]
const amber: Colour = [226, 152, 34]

const campaigns: Campaign[] = [
  { branch: 'Chilonzor', medicine: 'Paracetamol 500mg', colour: red, units: 60, bonus: 3000, from: 16, to: -14, pace: 4 },
  { branch: 'Chilonzor', medicine: 'Vitamin C 1000', colour: amber, units: 80, bonus: 4000, from: 1, to: -29, pace: 5 },
  { branch: 'Chilonzor', medicine: 'Omega-3', colour: blue, units: 50, bonus: 8000, from: -4, to: -34, pace: 0 },
  { branch: 'Chilonzor', medicine: 'Magniy B6', colour: green, units: 40, bonus: 6000, from: 40, to: 10, pace: 2, isPaid: true },
  {
    branch: 'Chilonzor',
    medicine: 'Aspirin Kardio',
    colour: blue,
    units: 45,
    bonus: 2500,
    from: 25,
    to: -5,
    pace: 2,
    change: { action: 'pause', daysAgo: 6 },
  },
  { branch: 'Chilonzor', medicine: 'Sinupret', colour: green, units: 24, bonus: 7000, from: 70, to: 40, pace: 3, isPaid: true },
  { branch: 'Chilonzor', medicine: 'Linex Forte', colour: amber, units: 18, bonus: 9000, from: 15, to: -15, pace: 3 },
  {
    branch: 'Chilonzor',
    medicine: 'No-shpa',
    colour: amber,
    units: 30,
    bonus: 2000,
    from: 88,
    to: 60,
    pace: 3,
    isPaid: true,
    change: { action: 'archive', daysAgo: 55 },
  },
  { branch: 'Yunusobod', medicine: 'Kalsiy D3', colour: blue, units: 70, bonus: 5000, from: 20, to: -10, pace: 4, isPaid: true },
  { branch: 'Mirzo Ulug‘bek', medicine: 'Vitamin C 1000', colour: amber, units: 40, bonus: 4000, from: 12, to: -18, pace: 3 },
  { branch: 'Sergeli', medicine: 'Magniy B6', colour: green, units: 12, bonus: 6000, from: 30, to: 0, pace: 2 },
]

const isDay = (date: string, daysAgo: number) => dateAfter(todayInTashkent(), -daysAgo) === date

/** A capsule that lies across a light ground. */
function drawMedicine([red, green, blue]: Colour) {
  const [size, length, radius] = [160, 35, 25]
  const paper = (value: number) => Math.round(235 + value / 16)
  return drawPicture(size, size, (x, y) => {
    const [along, across] = [(x + y - size) / Math.SQRT2, (x - y) / Math.SQRT2]
    const distance = Math.hypot(Math.max(0, Math.abs(along) - length), across)
    if (distance > radius) return [paper(red), paper(green), paper(blue)]
    const shade = (value: number) => Math.round(value * (1 - 0.25 * (distance / radius) ** 3) + (across > 8 && across < 13 ? 30 : 0))
    const lit = (value: number) => Math.min(255, shade(value))
    return along < 0 ? [lit(red), lit(green), lit(blue)] : [lit(250), lit(250), lit(248)]
  })
}

const find = '(select id from motivation_campaigns where branch_id = $1 and medicine_name = $2 order by created_at limit 1)'

async function beginCampaigns(day: BranchDay): Promise<void> {
  const { date, branch, insert, upload, ask } = day
  for (const { medicine, colour, units, bonus, from, to, change } of campaigns.filter((one) => one.branch === branch.name)) {
    // One for the days to come is prepared early.
    if (isDay(date, Math.max(from, 1))) {
      const [bucket, path] = ['motivation-medicines', `${branch.id}/${Date.parse(date)}_${medicine.replace(/[^\w.-]/g, '_')}.png`]
      await upload(branch.manager, '09:30', { bucket, path, contentType: 'image/png', content: drawMedicine(colour) })
      const today = todayInTashkent()
      const days = { start_date: dateAfter(today, -from), end_date: dateAfter(today, -to) }
      const amounts = { total_quantity: units, remaining_quantity: units, bonus_per_unit: bonus }
      const image_url = `/storage/v1/object/public/${bucket}/${path}`
      const campaign = { branch_id: branch.id, medicine_name: medicine, image_url, ...amounts, ...days, created_by: branch.manager.id }
      await insert(branch.manager, '09:30', 'motivation_campaigns', [{ id: day.randomFor(medicine).uuid(), ...campaign }])
    }
    if (change && isDay(date, change.daysAgo)) {
      await ask(branch.manager, '09:40', `select set_motivation_status(${find}, $3)`, [branch.id, medicine, change.action])
    }
  }
}

/** The free numbers are sold in their order, by one colleague after another. Some come back, and now and then somebody is refused. */
async function sellUnits(day: BranchDay): Promise<void> {
  const { date, branch, ask } = day
  const random = day.randomFor('motiv')
  const number = Math.round(Date.parse(date) / 86_400_000)
  for (const [position, { medicine, pace, from, to }] of campaigns.entries()) {
    const isOnSale = date >= dateAfter(todayInTashkent(), -from) && date <= dateAfter(todayInTashkent(), -to)
    if (campaigns[position]?.branch !== branch.name || !isOnSale || (pace < 5 && (number + position) % 2 === 0)) continue
    for (let unit = 0; unit < pace; unit++) {
      const seller = branch.staff[(number + unit) % branch.staff.length] ?? branch.manager
      const free = await ask<{ campaign: string; serial: number }>(
        seller,
        '16:30',
        `select campaign_id as campaign, min(serial_no) as serial from motivation_serials join motivation_campaigns c on c.id = campaign_id
         where campaign_id = ${find} and motivation_serials.status = 'available' and c.status = 'active' and paused_at is null group by 1`,
        [branch.id, medicine],
      )
      for (const { campaign, serial } of free) {
        await ask(seller, '16:30', 'select record_motivation_sale_by_serial($1, $2)', [campaign, serial])
        if (random.chance(5))
          await ask(seller, '18:10', `select record_motivation_return_by_serial($1, $2, 'Qadoq ochilmagan')`, [campaign, serial])
        else if (random.chance(8)) await ask(seller, '18:20', 'select record_motivation_sale_by_serial($1, $2)', [campaign, serial])
      }
    }
  }
}

/** What each seller of a campaign still gets. */
const unpaid = `
  select employee_id, campaign_id, sum(amount) as rest from (
    select employee_id, campaign_id, bonus_amount as amount from motivation_sales
    union all select employee_id, campaign_id, -returned_bonus from motivation_returns
    union all select employee_id, campaign_id, -amount from motivation_payouts where not is_deleted
  ) entries where campaign_id = ${find} group by 1, 2 having sum(amount) > 0`

async function payBonuses({ date, branch, ask }: BranchDay): Promise<void> {
  if (weekdayOf(date) !== 6) return
  const [borrower] = branch.staff
  for (const { medicine } of campaigns.filter((one) => one.branch === branch.name && one.isPaid)) {
    // Who has borrowed money pays it back with the bonus of one campaign.
    const settles = medicine === 'Magniy B6'
    await ask(
      branch.manager,
      '18:40',
      `select case when $4 and employee_id = $3 and rest <= (select sum(qoldiq) from employee_loans where user_id = $3 and not is_deleted)
         then pay_motivation_bonus_to_debt(employee_id, $1, rest, campaign_id, 'Qarz hisobiga')
         else pay_motivation_bonus(employee_id, $1, rest, campaign_id, 'Haftalik bonus') end
       from (${unpaid}) due`,
      [branch.id, medicine, borrower?.id, settles],
    )
  }
}

type QuickSale = { branch: string; title: string; millions: number; percent: number; from: number; days: number; share: number }

/** `share` of the goods is sold on each day. */
const quickSales: QuickSale[] = [
  { branch: 'Chilonzor', title: 'Bolalar siroplari', millions: 6, percent: 10, from: 6, days: 15, share: 0.09 },
  { branch: 'Chilonzor', title: 'Qishki vitaminlar', millions: 3, percent: 7, from: 30, days: 14, share: 0.1 },
  { branch: 'Chilonzor', title: 'Ko‘z tomchilari', millions: 1.5, percent: 12, from: 22, days: 10, share: 0.05 },
  { branch: 'Yunusobod', title: 'Dermatologik kremlar', millions: 4, percent: 8, from: 9, days: 20, share: 0.06 },
  { branch: 'Sergeli', title: 'Qishki vitaminlar', millions: 2, percent: 10, from: 4, days: 10, share: 0.12 },
]

async function sellQuickly(day: BranchDay): Promise<void> {
  const { date, branch, insert, ask } = day
  const random = day.randomFor('muddat')
  for (const { title, millions, percent, from, days, share } of quickSales.filter((one) => one.branch === branch.name)) {
    const begins = dateAfter(todayInTashkent(), -from)
    const end_date = dateAfter(begins, days)
    const total_amount = millions * 1_000_000
    if (date === begins) {
      const campaign = { title, branch_id: branch.id, total_amount, bonus_pct: percent, start_date: begins, end_date }
      await insert(branch.manager, '10:10', 'srog_campaigns', [{ ...campaign, created_by: branch.manager.id }])
    }
    if (date < begins || date > end_date) continue
    const seller = random.pick([...branch.staff, branch.manager])
    const amount = Math.round((total_amount * share) / 1000) * 1000
    const note = random.chance(20) ? 'Doimiy mijozga' : null
    await ask(
      seller,
      '17:10',
      `select record_srog_sale(id, least(remaining_amount, $3), $4) from srog_campaigns
       where branch_id = $1 and title = $2 and status = 'active' and remaining_amount > 0`,
      [branch.id, title, amount, note],
    )
  }
}

/** What lies too long in one branch goes to another. */
async function moveSurplus({ date, branches, ask }: Day): Promise<void> {
  const [from, to] = branches
  if (!from || !to || !isDay(date, 3)) return
  const asManager = (person: Person, sql: string, title: string) => ask(person, '11:50', sql, [from.id, title, to.id])
  await asManager(
    from.manager,
    `select transfer_motivation_serials(${find}, $3, array[51, 52, 53, 54, 55, 56, 57, 58, 59, 60], 'Yunusobodda talab katta')`,
    'Paracetamol 500mg',
  )
  await asManager(
    from.manager,
    `select transfer_srog_campaign(id, $3, 1000000, 'Chilonzorda zaxira ko‘p') from srog_campaigns where branch_id = $1 and title = $2`,
    'Bolalar siroplari',
  )
}

export const demo: AreaDemo = {
  day: [
    { time: '09:30', inBranch: beginCampaigns },
    { time: '11:50', inPharmacy: moveSurplus },
    { time: '16:30', inBranch: sellUnits },
    { time: '17:10', inBranch: sellQuickly },
    { time: '18:40', inBranch: payBonuses },
  ],
}
