import type { Transaction } from '../database.ts'
import { type AreaDemo, type Branch, type BranchDay, type Day, dateAfter, dayOfMonth, type Stage, weekdayOf } from './stage.ts'
import { drawStorefront } from './storefront.ts'

type Place = { nom: string; lat: number; lng: number; address: string; phone: string; takings: number }

export const places: Place[] = [
  {
    nom: 'Chilonzor',
    lat: 41.2757,
    lng: 69.2041,
    address: 'Chilonzor tumani, Bunyodkor shoh ko‘chasi, 12-uy',
    phone: '+998 71 276 14 05',
    takings: 14_500_000,
  },
  {
    nom: 'Yunusobod',
    lat: 41.3644,
    lng: 69.2878,
    address: 'Yunusobod tumani, Ahmad Donish ko‘chasi, 26-uy',
    phone: '+998 71 221 40 18',
    takings: 12_000_000,
  },
  {
    nom: 'Mirzo Ulug‘bek',
    lat: 41.3268,
    lng: 69.3283,
    address: 'Mirzo Ulug‘bek tumani, Buyuk Ipak Yo‘li ko‘chasi, 115-uy',
    phone: '+998 71 267 33 90',
    takings: 10_500_000,
  },
  {
    nom: 'Sergeli',
    lat: 41.2262,
    lng: 69.2195,
    address: 'Sergeli tumani, Yangi Sergeli ko‘chasi, 48-uy',
    phone: '+998 71 258 07 62',
    takings: 7_800_000,
  },
]

export async function openBranch(tx: Transaction, pharmacy: string, { takings: _, address, phone, ...place }: Place): Promise<string> {
  const { rows } = await tx.query<{ id: string }>(
    `insert into branches (pharmacy_id, nom, lat, lng, work_start, work_end, off_days) values ($1, $2, $3, $4, '08:00', '22:00', '{}') returning id`,
    [pharmacy, place.nom, place.lat, place.lng],
  )
  const id = rows[0]?.id ?? ''
  await tx.query(
    `update branch_public_info set display_name = $2, address = $3, phone = $4, lat = $5, lng = $6, work_hours_text = 'Har kuni 08:00–22:00',
       about_text = 'Dori-darmon, tibbiy buyumlar va bolalar ovqati. Retsept bo‘yicha maslahat beramiz.'
     where branch_id = $1`,
    [id, `Shifo Baraka — ${place.nom}`, address, phone, place.lat, place.lng],
  )
  return id
}

/** One branch was given up before all this. */
async function closeBranch({ isFirst, director, insert, ask }: Day): Promise<void> {
  if (!isFirst) return
  await insert(director, '09:05', 'branches', [{ nom: 'Olmazor', lat: 41.3541, lng: 69.2128 }])
  await ask(director, '09:05', `select archive_entity('branch', id, 'Ijara shartnomasi tugadi') from branches where nom = 'Olmazor'`)
}

const colours: Record<string, Parameters<typeof drawStorefront>[0]> = {
  Chilonzor: [28, 79, 156],
  Yunusobod: [16, 122, 92],
  'Mirzo Ulug‘bek': [176, 52, 60],
  Sergeli: [108, 74, 158],
}

async function hangPicture({ isFirst, branch, director, upload, ask }: BranchDay): Promise<void> {
  const colour = colours[branch.name]
  if (!isFirst || !colour) return
  const path = `${branch.id}/cover.png`
  await upload(director, '09:10', { bucket: 'branch-images', path, contentType: 'image/png', content: drawStorefront(colour) })
  await ask(director, '09:10', 'update branches set image_url = $2 where id = $1', [branch.id, path])
}

/** The reserve starts with a count of the goods. */
async function startReserve(day: BranchDay): Promise<void> {
  if (!day.isFirst) return
  await day.ask(day.director, '09:30', `select asset_action($1, 'init', $2, 'Inventarizatsiya bo‘yicha')`, [
    day.branch.id,
    day.branch.takings * 45,
  ])
}

async function writeOffExpiredGoods(day: BranchDay): Promise<void> {
  const { date, branch } = day
  if (dayOfMonth(dateAfter(date, 1)) !== 1) return
  await day.insert(branch.manager, '18:20', 'expired_products', [
    {
      branch_id: branch.id,
      year: Number(date.slice(0, 4)),
      month: Number(date.slice(5, 7)),
      amount: day.randomFor('muddat').whole(180, 1400) * 1000,
      sana: date,
      created_by: branch.manager.id,
    },
  ])
}

const transferNotes = ['Tovar ko‘chirish', 'Mavsumiy dorilar', 'Bolalar ovqati uchun', null]
const transferEnds = ['approved', 'approved', 'rejected', 'approved', 'cancelled', 'approved', 'reversed'] as const

const askForTransfer = `select transfer_branch_asset($1, $2, $3, $4, null) ->> 'group_id' as id`

/** Every branch helps out another one once a week. Most receivers agree. */
async function moveGoods(day: BranchDay): Promise<void> {
  const { date, branch, branches, director, ask } = day
  const place = branches.indexOf(branch)
  if (weekdayOf(date) !== place + 1) return
  const random = day.randomFor('transfer')
  const receiver = random.pick(branches.filter((other) => other !== branch))
  const amount = random.whole(8, 60) * 100_000
  const sent = await ask<{ id: string }>(branch.manager, '16:10', askForTransfer, [
    branch.id,
    receiver.id,
    amount,
    random.pick(transferNotes),
  ])
  const id = sent[0]?.id
  const week = Math.floor(Date.parse(date) / (7 * 24 * 60 * 60 * 1000))
  const end = transferEnds[(week + place) % transferEnds.length]
  if (end === 'rejected') {
    await ask(receiver.manager, '16:35', `select reject_branch_transfer($1, 'Bu tovar bizda yetarli', null)`, [id])
  } else if (end === 'cancelled') {
    await ask(branch.manager, '16:35', 'select cancel_branch_transfer($1, null)', [id])
  } else {
    await ask(receiver.manager, '16:35', 'select approve_branch_transfer($1, null)', [id])
    if (end === 'reversed') await ask(director, '17:20', `select reverse_branch_transfer($1, 'Xato filial tanlangan', null)`, [id])
  }
}

type Submission = { kind: string; message?: string; rating?: number; about?: boolean; name?: string; medicine?: string; quantity?: string }

const submissions: Submission[] = [
  { kind: 'feedback', message: 'Xushmuomala xodimlar, dorini tez topib berishdi. Rahmat!', rating: 5, name: 'Nodira' },
  { kind: 'complaint', message: 'Kechqurun navbat uzun bo‘ldi, bitta kassa ishladi.', rating: 2 },
  { kind: 'medicine_request', name: 'Sherzod', medicine: 'Insulin glargin 100 TB/ml', quantity: '2 quti' },
  { kind: 'feedback', message: 'Narxlar ma’qul, doimiy mijozman.', rating: 4 },
  { kind: 'complaint', message: 'Dorining qo‘llanishini shoshib tushuntirdi.', rating: 3, about: true },
  { kind: 'medicine_request', name: 'Malika', medicine: 'Levotiroksin 50 mkg', quantity: '3 quti' },
  { kind: 'feedback', message: 'Farmatsevt arzonroq o‘rnini bosuvchi dorini tavsiya qildi, yordam berdi.', rating: 5, about: true },
  { kind: 'complaint', message: 'Terminal ishlamadi, naqd pul topishga to‘g‘ri keldi.', rating: 2, name: 'Rustam' },
  { kind: 'medicine_request', name: 'Dilorom', medicine: 'Bolalar uchun ibuprofen suspenziyasi', quantity: '1 dona' },
  { kind: 'medicine_request', name: 'Akmal', medicine: 'Metformin 1000 mg', quantity: '4 quti' },
]

/** Customers write through the branch's public page, without an account. */
async function hearCustomers(day: BranchDay): Promise<void> {
  const random = day.randomFor('mijoz')
  if (!random.chance(8)) return
  const { kind, message, rating, about, name, medicine, quantity } = random.pick(submissions)
  const phone =
    kind === 'medicine_request'
      ? `+998 9${random.whole(0, 9)} ${random.whole(100, 999)} ${random.whole(10, 99)} ${random.whole(10, 99)}`
      : null
  await day.ask(
    day.director,
    '13:30',
    `select submit_customer_feedback(public_id, $2, $3, $4, $5, $6, $7, null, $8, $9) from branch_public_info where branch_id = $1`,
    [day.branch.id, kind, message, about ? day.branch.staff[0]?.id : null, rating, name, phone, medicine, quantity],
  )
}

/** The managers have dealt with all but the latest messages. */
async function answerCustomers({ database }: Stage): Promise<void> {
  await database.owner.query(
    `update customer_submissions set is_read = true, read_at = created_at + interval '3 hours',
       status = case kind when 'complaint' then 'resolved' when 'feedback' then 'seen' else 'done' end
     where created_at < now() - interval '7 days'`,
  )
}

type Newest = { kind: string; message?: string; rating?: number; about?: number; name?: string; medicine?: string }

const newestSubmissions: Newest[] = [
  { kind: 'complaint', message: 'Navbatda turganimda e’tibor berilmadi.', rating: 3, about: 1 },
  { kind: 'feedback', message: 'Dorini qanday ichishni batafsil tushuntirdi. Rahmat!', rating: 5, about: 0, name: 'Zulfiya' },
  { kind: 'feedback', message: 'Tez va xushmuomala xizmat.', rating: 4, about: 2 },
  { kind: 'medicine_request', name: 'Sanjar', medicine: 'Amlodipin 5 mg' },
]

/** What waits for the people of the first branch: transfers on both sides, and a message of each kind. */
async function leaveWork({ database, pharmacy }: Stage): Promise<void> {
  const [first, second, third] = pharmacy.branches
  if (!first || !second || !third) return
  const transfers: [Branch, Branch, number, string][] = [
    [second, first, 2_600_000, 'Shamollashga qarshi dorilar'],
    [first, third, 1_800_000, 'Tovar ko‘chirish'],
  ]
  for (const [sender, receiver, amount, note] of transfers) {
    await database.as({ role: 'authenticated', sub: sender.manager.id }, (tx) =>
      tx.query(askForTransfer, [sender.id, receiver.id, amount, note]),
    )
  }
  for (const { kind, message, rating, about, name, medicine } of newestSubmissions) {
    await database.owner.query(
      `select submit_customer_feedback(public_id, $2, $3, $4, $5, $6, $7, null, $8, $9) from branch_public_info where branch_id = $1`,
      [
        first.id,
        kind,
        message,
        about === undefined ? null : first.staff[about]?.id,
        rating,
        name,
        medicine && '+998 93 518 20 46',
        medicine,
        medicine && '1 quti',
      ],
    )
  }
}

/** Rows from the time before balances were recorded on both sides, with the words of that time. */
async function addOldReserveRows({ database, pharmacy, firstDay }: Stage): Promise<void> {
  const rows: [number, number, number, string][] = [
    [64, 180_000_000, 180_000_000, 'Qo‘lda tahrirlash: ombor sanog‘i'],
    [57, 24_500_000, 24_500_000, 'Pastavshik tovar kelishi tahrirlandi (avto)'],
    [49, 9_000_000, 0, 'Pastavshikka tolov (avto)'],
    [41, 6_200_000, 6_200_000, "Distribyutor tolovi o'chirildi — qaytarildi"],
  ]
  let balance = 0
  for (const [daysBefore, amount, change, note] of rows) {
    balance += change
    await database.owner.query(
      `insert into branch_asset_logs (pharmacy_id, branch_id, type, amount, delta, balance_after, sana, note, created_at)
       select pharmacy_id, id, 'adjust', $2, $3, $4, $5::date, $6, $5::date + time '12:00' from branches where id = $1`,
      [pharmacy.branches[0]?.id, amount, change, balance, dateAfter(firstDay, -daysBefore), note],
    )
  }
}

export const demo: AreaDemo = {
  prepare: addOldReserveRows,
  day: [
    { time: '09:05', inPharmacy: closeBranch },
    { time: '09:10', inBranch: hangPicture },
    { time: '09:30', inBranch: startReserve },
    { time: '13:30', inBranch: hearCustomers },
    { time: '16:10', inBranch: moveGoods },
    { time: '18:20', inBranch: writeOffExpiredGoods },
  ],
  async finish(stage) {
    await answerCustomers(stage)
    await leaveWork(stage)
  },
}
