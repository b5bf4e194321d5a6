/*
 * Plays the trade with distributors: goods arrive on credit, branches and the director pay, some
 * goods go back, and one payment is withdrawn. Nothing stores the debt here; the owed query adds
 * it up again from the entries whenever a part needs it, so each part sees what the earlier ones
 * of that day wrote. Entries go through addEntry, and pay adds a receipt to them. The suppliers
 * must be there before anything else, which is why signContracts opens the first day.
 */
import { randomUUID } from 'node:crypto'
import { saveObject } from '../gateway/storage.ts'
import { drawPicture, drawSignature } from './picture.ts'
import { type AreaDemo, type BranchDay, type Day, dayOfMonth, type Person, type Stage, weekdayOf } from './stage.ts'

type Supplier = { nom: string; telefon: string | null; izoh: string | null; type: string; initial_debt: number; only?: string }

/** Those of `only` serve one branch, the others all. */
const suppliers: Supplier[] = [
  { nom: 'Asklepiy Distribution', telefon: '+998 71 202 14 14', izoh: 'Retsept dorilar', type: 'expense_based', initial_debt: 38_500_000 },
  { nom: 'Buloq Farm', telefon: '+998 91 512 09 34', izoh: null, type: 'expense_based', initial_debt: 0, only: 'Sergeli' },
  {
    nom: 'Grand Pharm Trade',
    telefon: '+998 90 317 45 60',
    izoh: 'Seshanba va juma yetkazadi',
    type: 'expense_based',
    initial_debt: 21_300_000,
  },
  { nom: 'Oqtosh Farm', telefon: '+998 97 730 66 01', izoh: null, type: 'expense_based', initial_debt: 4_200_000, only: 'Chilonzor' },
  {
    nom: 'Toshkent Farm',
    telefon: '+998 90 123 45 67',
    izoh: 'Vitaminlar, bolalar ovqati',
    type: 'expense_based',
    initial_debt: 12_750_000,
  },
  { nom: 'Zarafshon Farm', telefon: '+998 93 405 18 22', izoh: null, type: 'expense_based', initial_debt: 0, only: 'Yunusobod' },
  { nom: 'Dori-Darmon Savdo', telefon: '+998 71 244 70 08', izoh: 'Bank orqali, 30 kun', type: 'debt_only', initial_debt: 0 },
  { nom: 'Hamkor Med Servis', telefon: '+998 95 144 27 90', izoh: 'Tibbiy buyumlar', type: 'debt_only', initial_debt: 0 },
  { nom: 'O‘zbek Med Import', telefon: '+998 78 150 33 11', izoh: null, type: 'debt_only', initial_debt: 0 },
  { nom: 'Shifo Optom', telefon: null, izoh: 'Faoliyatini to‘xtatgan', type: 'expense_based', initial_debt: 0 },
]
const closedDown = 'Shifo Optom'
const prepaid = 'Zarafshon Farm'

async function signContracts({ isFirst, director, branches, insert, ask }: Day): Promise<void> {
  if (!isFirst) return
  // insert takes its columns from the first row, so every supplier must carry the same keys, with
  // null for what is unknown.
  const rows = suppliers.map(({ type, only, ...supplier }) => ({
    ...supplier,
    supplier_type: type,
    branch_id: branches.find(({ name }) => name === only)?.id ?? null,
  }))
  await insert(director, '09:15', 'suppliers', rows)
  // Added and then archived, so it exists as a former supplier. receiveGoods leaves it out by the
  // same name.
  await ask(director, '09:15', `select archive_entity('supplier', id, null) from suppliers where nom = $1`, [closedDown])

  // Dilshod pays for his branch; another manager had the right once.
  const rights = branches.slice(0, 2).map(({ manager }, position) => ({
    user_id: manager.id,
    permission_key: 'supplier_payment',
    enabled: position === 0,
    config: { sources: { branch: true, click: true, uyga: false, director: false }, branch_scope: 'own', branch_ids: [] },
  }))
  // The right goes by position, while payFromBranch picks its paying manager by the name
  // Chilonzor. The two agree only while that branch comes first.
  await insert(director, '09:15', 'user_permissions', rights)
}

/**
 * Rounds down, for negative amounts too: 12 345 678 becomes 12 345 000, and -1 499 600 becomes -1
 * 500 000.
 */
const thousands = (amount: number) => Math.floor(amount / 1000) * 1000

/** Twice a week about as much comes as was sold since, so that the reserve stays. */
async function receiveGoods(day: BranchDay): Promise<void> {
  const { date, branch, branches } = day
  // Tuesday and Friday.
  if (![2, 5].includes(weekdayOf(date))) return
  // The draws below come from one sequence, so adding or moving one changes those after it.
  const random = day.randomFor('tovar')
  const offered = suppliers.filter(({ nom, only }) => nom !== closedDown && (!only || only === branch.name))
  const { nom, type } = random.pick(offered)
  const ustama_foiz = random.pick([15, 20, 20, 25])
  // Half a week's takings, give or take a tenth.
  const sold = branch.takings * 3.5 * (0.9 + random.whole(0, 200) / 1000)
  // miqdor is the cost without the markup: 42 000 000 sold at 20 percent gives 35 000 000. Only
  // debt_only suppliers get an invoice number, made of the date without its century and the
  // branch's place counted from 1.
  const arrival = {
    branch_id: branch.id,
    sana: date,
    tur: 'qarz',
    miqdor: thousands(sold / (1 + ustama_foiz / 100)),
    ustama_foiz,
    invoice_number: type === 'debt_only' ? `INV-${date.slice(2).replaceAll('-', '')}-${branches.indexOf(branch) + 1}` : null,
    sabab: random.chance(30) ? random.pick(['Oylik buyurtma', 'Muddati tekshirildi', 'Ikki quti sinib keldi']) : null,
  }
  await addEntry(day, branch.manager, '11:20', nom, arrival)
}

type Entry = { branch_id: string | null; miqdor: number; tur: string } & Record<string, unknown>
type Payment = { branch_id: string | null; sana: string; miqdor: number; payment_source: string }

/**
 * Looks the supplier up by name, so names must stay unique. The id is made here and the row
 * returned, which lets pay tie its receipt to the entry without reading it back.
 */
async function addEntry({ ask, insert }: Day, person: Person, time: string, nom: string, entry: Entry) {
  const [supplier] = await ask<{ id: string }>(person, time, 'select id from suppliers where nom = $1', [nom])
  const row = { id: randomUUID(), supplier_id: supplier?.id, created_by: person.id, ...entry }
  await insert(person, time, 'supplier_transactions', [row])
  return row
}

/** A payment with its receipt, whose code the distributor can scan. */
async function pay(day: Day, person: Person, time: string, { nom, debt }: { nom: string; debt: number }, payment: Payment) {
  const { id, supplier_id, branch_id, miqdor } = await addEntry(day, person, time, nom, {
    ...payment,
    tur: 'tolov',
    tasdiqlash_imzo: signature,
  })
  // debt was read before this payment, so subtracting miqdor gives what remains; it is negative
  // when paid ahead. For debt_only suppliers the receipt shows 0.
  const receipt = {
    supplier_id,
    transaction_id: id,
    branch_id,
    receipt_html: `<!doctype html><title>To'lov kvitansiyasi</title><p>${nom}: ${miqdor} so'm</p>`,
    receipt_type: 'tolov',
    amount: miqdor,
    remaining_balance: suppliers.some((supplier) => supplier.nom === nom && supplier.type === 'debt_only') ? 0 : debt - miqdor,
    created_by: person.id,
    signature_data: signature,
  }
  await day.insert(person, time, 'receipts', [receipt])
}

const signature = drawSignature(13)

/**
 * Only 'qarz' adds to the debt, every other kind lowers it: 4 200 000 at the start, 10 000 000
 * received and 3 000 000 paid leave 11 200 000. The inner join drops suppliers without a standing
 * entry, even if they have an initial debt.
 */
const owed = `select s.nom, s.initial_debt::float8 + sum(case t.tur when 'qarz' then t.miqdor else -t.miqdor end)::float8 as debt
  from suppliers s join supplier_transactions t on t.supplier_id = s.id and not t.is_deleted group by s.id order by s.nom`

/** What the branch can spare of its till and of its Click money. */
async function payFromBranch(day: BranchDay): Promise<void> {
  const { date, branch, director, ask } = day
  const weekday = weekdayOf(date)
  // Mondays are paid from the till, Thursdays from Click.
  if (weekday !== 1 && weekday !== 4) return
  const payment_source = weekday === 1 ? 'branch' : 'click'
  const payer = branch.name === 'Chilonzor' ? branch.manager : director
  const [money] = await ask<{ click: number; till: number }>(
    director,
    '12:40',
    `select (b ->> 'click')::float8 as click, (b ->> 'branch')::float8 as till from get_supplier_payment_balances($1) b`,
    [branch.id],
  )
  // Click gives up to 80 percent. The till gives at most a quarter of a day's takings: with
  // takings of 12 000 000 and 5 000 000 in it, 3 000 000. No balance counts as 0.
  const available = payment_source === 'click' ? (money?.click ?? 0) * 0.8 : Math.min(money?.till ?? 0, branch.takings * 0.25)
  // The largest debt comes first. Branches play one after another in one transaction, so the next
  // one already sees this payment.
  const [creditor] = (await ask<{ nom: string; debt: number }>(payer, '12:40', owed)).sort((a, b) => b.debt - a.debt)
  const miqdor = thousands(Math.min(available, creditor?.debt ?? 0))
  if (!creditor || miqdor <= 0) return
  await pay(day, payer, '12:40', creditor, { branch_id: branch.id, sana: date, miqdor, payment_source })
}

/** The director settles most of what is owed, and has paid one distributor ahead. */
async function payFromDirector(day: Day): Promise<void> {
  const { date, director, ask } = day
  if (weekdayOf(date) !== 3) return
  const random = day.randomFor('direktor')
  // The order by name in owed decides which supplier gets which draw.
  for (const { nom, debt } of await ask<{ nom: string; debt: number }>(director, '15:10', owed)) {
    // A prepaid debt of 8 250 400 is paid with 9 750 000, which leaves -1 499 600. If nothing new
    // arrives, the next sum is 0 and the line below skips it, so the advance does not grow each
    // week.
    const miqdor = nom === prepaid ? thousands(debt) + 1_500_000 : thousands(debt * random.pick([0.4, 0.55, 0.7]))
    if (miqdor < 1_000_000) continue
    await pay(day, director, '15:10', { nom, debt }, { branch_id: null, sana: date, miqdor, payment_source: 'director' })
  }
}

async function sendBack(day: BranchDay): Promise<void> {
  const { date, branch } = day
  const random = day.randomFor('qaytarilgan tovar')
  if (weekdayOf(date) !== 6 || !random.chance(20)) return
  // A return is 1 800 000 at most, so with this limit it cannot push a debt below zero.
  const creditors = (await day.ask<{ nom: string; debt: number }>(branch.manager, '16:05', owed)).filter(({ debt }) => debt > 5_000_000)
  // pick needs something to choose from.
  if (creditors.length === 0) return
  const { nom } = random.pick(creditors)
  await addEntry(day, branch.manager, '16:05', nom, {
    branch_id: branch.id,
    sana: date,
    tur: 'qaytarish',
    miqdor: random.whole(150, 1800) * 1000,
    sabab: random.pick(['Muddati yaqin', 'Qadog‘i shikastlangan', 'Noto‘g‘ri seriya keldi']),
  })
}

/** Entered twice by mistake, and taken back the same day. */
async function takeBackPayment({ date, director, ask }: Day): Promise<void> {
  if (dayOfMonth(date) !== 16) return
  // Takes the newest payment not yet deleted; if there is none, the select gives no row to call
  // the function on. owed skips entries marked is_deleted.
  await ask(
    director,
    '17:45',
    `select audit_soft_delete('supplier_transactions', id::text, 'Ikki marta kiritilgan')
     from (select id from supplier_transactions where tur = 'tolov' and not is_deleted order by created_at desc limit 1) last`,
  )
}

const products = [
  'Paratsetamol 500 mg',
  'Aspirin Kardio 100 mg',
  'Ibuprofen 400 mg',
  'Amoksitsillin 500 mg',
  'Sitramon P',
  'Nimesil paket',
  'Vitamin C 1000 mg',
  'Vitamin D3 tomchi',
  'Omeprazol 20 mg',
  'Loratadin 10 mg',
  'Insulin glargin 100 TB/ml',
  'Shprits 5 ml',
  'Bint steril 5×10',
  'Tonometr avtomat',
  'Bolalar aralashmasi 400 g',
]

async function listProducts(day: BranchDay): Promise<void> {
  if (dayOfMonth(day.date) !== 20) return
  const random = day.randomFor('mahsulot')
  const { id: branch_id, manager } = day.branch
  // Sergeli gets no rows, and insert returns at once for an empty list.
  const rows = products.slice(0, day.branch.name === 'Sergeli' ? 0 : 5).map((_, position) => {
    const [quantity, price] = [random.whole(5, 240), random.whole(4, 190) * 1000]
    // Each position draws from its own three names, 0 to 2, 3 to 5 and so on up to 14, so no
    // product comes twice in a branch.
    const product_name = products[(position * 3 + random.whole(0, 2)) % products.length]
    return { product_name, quantity, price, total: quantity * price, branch_id, created_by: manager.id }
  })
  await day.insert(manager, '17:20', 'inventory', rows)
}

/** A ring with a cross. */
const stamp = () =>
  drawPicture(200, 200, (x, y) => {
    const radius = Math.hypot(x - 100, y - 100)
    // Two rings, and inside radius 46 the points closer than 12 to either axis. (100, 130) is
    // inked; (125, 125) is 25 away from both axes and stays white.
    const isInked =
      (radius > 86 && radius < 94) || (radius > 74 && radius < 77) || (radius < 46 && Math.min(Math.abs(x - 100), Math.abs(y - 100)) < 12)
    return isInked ? [27, 79, 156] : [255, 255, 255]
  })

async function makeStamp({ database, files, pharmacy }: Stage): Promise<void> {
  const name = randomUUID()
  const path = `${pharmacy.id}/company_stamp.png`
  // The bytes are stored under a random name first; saveObject then ties that name to the readable
  // path, and the setting records the path.
  await files.write(name, stamp())
  // As the director: a file belongs to the pharmacy of who stores it.
  await database.as({ role: 'authenticated', sub: pharmacy.director.id }, async (tx) => {
    const file = { contentType: 'image/png', content: stamp(), cacheControl: 'max-age=3600' }
    await saveObject(tx, { bucket: 'contracts', path }, name, file, false)
    await tx.query(`insert into app_settings (key, value) values ('company_stamp', $1)`, [{ path }])
  })
}

/**
 * The order by the clock carries meaning: goods received at 11:20 already count in the debts that
 * are paid from 12:40 on.
 */
export const demo: AreaDemo = {
  prepare: makeStamp,
  day: [
    { time: '09:15', inPharmacy: signContracts },
    { time: '11:20', inBranch: receiveGoods },
    { time: '12:40', inBranch: payFromBranch },
    { time: '15:10', inPharmacy: payFromDirector },
    { time: '16:05', inBranch: sendBack },
    { time: '17:20', inBranch: listProducts },
    { time: '17:45', inPharmacy: takeBackPayment },
  ],
}
