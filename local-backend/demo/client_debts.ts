import { drawPicture } from './picture.ts'
import { type AreaDemo, type BranchDay, type Day, dateAfter, type Stage, todayInTashkent } from './stage.ts'

type Debt = { daysAgo: number; term: number; thousands: number; notes?: string; isOld?: boolean }
type Repayment = { daysAgo: number; thousands: number; method: 'naxt' | 'karta' | 'click' | 'bank' }
type Story = { debts: Debt[]; repayments?: Repayment[]; hasNoPhone?: boolean; isBlocked?: boolean; hasProof?: boolean }

/** One for each client of a branch. Days count back from today, so that every list always has something to show. */
const stories: Story[] = [
  { debts: [{ daysAgo: 7, term: 7, thousands: 240, notes: 'Insulin, 2 quti' }], hasProof: true },
  { debts: [{ daysAgo: 15, term: 15, thousands: 96 }], hasNoPhone: true },
  { debts: [{ daysAgo: 6, term: 7, thousands: 185, notes: 'Antibiotik va vitaminlar' }] },
  { debts: [{ daysAgo: 12, term: 15, thousands: 130 }] },
  { debts: [{ daysAgo: 10, term: 15, thousands: 75 }], repayments: [{ daysAgo: 4, thousands: 25, method: 'click' }] },
  { debts: [{ daysAgo: 24, term: 30, thousands: 520, notes: 'Qon bosimi dorilari, bir oylik' }] },
  { debts: [{ daysAgo: 20, term: 7, thousands: 310 }] },
  { debts: [{ daysAgo: 45, term: 15, thousands: 450 }], repayments: [{ daysAgo: 30, thousands: 150, method: 'naxt' }] },
  { debts: [{ daysAgo: 70, term: 15, thousands: 600, notes: 'Qaytarmayapti' }], isBlocked: true },
  { debts: [{ daysAgo: 80, term: 120, thousands: 4650, notes: 'Eski daftardan', isOld: true }] },
  {
    debts: [
      { daysAgo: 50, term: 30, thousands: 210 },
      { daysAgo: 22, term: 30, thousands: 145, notes: 'Bolalar uchun sirop' },
      { daysAgo: 2, term: 15, thousands: 88 },
    ],
    repayments: [{ daysAgo: 18, thousands: 120, method: 'karta' }],
  },
  { debts: [{ daysAgo: 1, term: 30, thousands: 220 }] },
  {
    debts: [{ daysAgo: 60, term: 30, thousands: 280 }],
    repayments: [
      { daysAgo: 50, thousands: 100, method: 'karta' },
      { daysAgo: 33, thousands: 180, method: 'naxt' },
    ],
  },
  { debts: [{ daysAgo: 40, term: 15, thousands: 64 }], repayments: [{ daysAgo: 26, thousands: 64, method: 'naxt' }] },
  { debts: [{ daysAgo: 30, term: 30, thousands: 350 }], repayments: [{ daysAgo: 1, thousands: 350, method: 'bank' }] },
]

const women = ['Nodira', 'Malika', 'Dilorom', 'Zulfiya', 'Oydin', 'Shahnoza', 'Barno', 'Mohira', 'Sanobar', 'Umida']
const men = ['Olim', 'Sherzod', 'Akmal', 'Rustam', 'Botir', 'Farhod', 'Ikrom', 'Nodir', 'Ulug‘bek', 'Tohir']
const families = ['Karimov', 'Rahmonov', 'Yo‘ldoshev', 'Saidov', 'Qosimov', 'Umarov', 'Hakimov', 'Normatov', 'Turdiyev', 'Ergashev']

/** Smaller branches lend less. */
const scales = [1, 0.7, 0.85, 0.5]

/** No two of the sixty have the same name. */
function clientOf({ branches, branch }: BranchDay, story: Story) {
  const number = branches.indexOf(branch) * stories.length + stories.indexOf(story)
  const family = families[(number + Math.floor(number / 20)) % families.length]
  const place = Math.floor(number / 2) % women.length
  const phone = `+998 9${number % 5} ${210 + 11 * number} ${10 + number} ${99 - number}`
  return {
    client_name: number % 2 ? `${men[place]} ${family}` : `${women[place]} ${family}a`,
    phone: story.hasNoPhone ? null : phone,
  }
}

async function lendAndCollect(day: BranchDay): Promise<void> {
  const { date, branch, ask, insert, director } = day
  const toAmount = (thousands: number) => Math.round(thousands * (scales[day.branches.indexOf(branch)] ?? 1)) * 1000
  const isToday = ({ daysAgo }: { daysAgo: number }) => dateAfter(todayInTashkent(), -daysAgo) === date
  for (const story of stories) {
    const client = clientOf(day, story)
    const author = branch.staff[stories.indexOf(story) % branch.staff.length] ?? branch.manager
    for (const { term, thousands, notes = null, isOld } of story.debts.filter(isToday)) {
      const amount = toAmount(thousands)
      const person = { employee_id: author.id, created_by_employee_id: author.id, branch_id: branch.id }
      const proof = story.hasProof ? await keepProof(day, author) : { photo_url: null, voice_url: null }
      const debt = { amount, remaining_amount: amount, debt_date: date, due_date: dateAfter(date, term), notes }
      await insert(author, '17:20', 'client_debts', [{ ...client, ...person, ...debt, ...proof, source_type: isOld ? 'imported' : 'new' }])
    }
    for (const { thousands, method } of story.repayments?.filter(isToday) ?? []) {
      const payment = [branch.id, client.client_name, client.phone, toAmount(thousands), method]
      await ask(author, '17:40', 'select apply_client_payment($1, client_key($2, $3), $4, $5, null)', payment)
    }
    if (story.isBlocked && isToday({ daysAgo: 35 })) {
      await ask(
        director,
        '17:50',
        `insert into client_credit_limits (branch_id, client_key, client_name, limit_amount, is_blocked, blocked_at, blocked_by)
         values ($1, client_key($2, $3), $2, 5000000, true, app_now(), auth.uid())`,
        [branch.id, client.client_name, client.phone],
      )
    }
  }
}

async function keepProof(day: BranchDay, author: Day['director']) {
  const place = `${author.id}/${Date.parse(day.date)}`
  const [photo_url, voice_url] = [`${place}-rasm01.png`, `${place}-ovoz01.wav`]
  const bucket = 'debt-attachments'
  await day.upload(author, '17:20', { bucket, path: photo_url, contentType: 'image/png', content: drawReceipt() })
  await day.upload(author, '17:20', { bucket, path: voice_url, contentType: 'audio/wav', content: hum() })
  return { photo_url, voice_url }
}

/** White paper with grey lines on a blue table. */
function drawReceipt() {
  return drawPicture(240, 320, (x, y) => {
    if (x < 40 || x >= 200 || y < 30 || y >= 290) return [68, 96, 142]
    return y % 24 < 5 && x > 56 && x < 184 - ((y * 7) % 60) ? [150, 158, 172] : [252, 252, 250]
  })
}

/** Two seconds of a low tone that swells and fades. */
function hum() {
  const [rate, seconds] = [8000, 2]
  const file = Buffer.alloc(44 + rate * seconds)
  file.write('RIFF')
  file.writeUInt32LE(file.length - 8, 4)
  file.write('WAVEfmt ', 8)
  file.writeUInt32LE(16, 16)
  file.writeUInt16LE(1, 20) // plain samples
  file.writeUInt16LE(1, 22) // one channel
  file.writeUInt32LE(rate, 24)
  file.writeUInt32LE(rate, 28)
  file.writeUInt16LE(1, 32)
  file.writeUInt16LE(8, 34)
  file.write('data', 36)
  file.writeUInt32LE(rate * seconds, 40)
  for (let i = 0; i < rate * seconds; i++) {
    file[44 + i] = 128 + 50 * Math.sin((i / rate) * 2 * Math.PI * 180) * Math.sin((i / (rate * seconds)) * Math.PI)
  }
  return new Uint8Array(file)
}

async function remindClients({ director, ask }: Day): Promise<void> {
  await ask(director, '09:00', 'select remind_my_clients()')
}

/** All but the latest messages have been sent; some operators refused. */
async function sendMessages({ database }: Stage): Promise<void> {
  await database.owner.query(
    `update notification_outbox set attempts = 1, status = case when fails then 'failed' else 'delivered' end,
       last_error = case when fails then 'SMSC not found' end, sent_at = case when not fails then created_at + interval '1 minute' end
     from (select id as message, row_number() over (order by created_at, id) % 25 = 0 as fails from notification_outbox
           where related_type like 'client_debt%' and created_at < now() - interval '12 hours') old
     where id = message`,
  )
}

export const demo: AreaDemo = {
  day: [
    { time: '09:00', inPharmacy: remindClients },
    { time: '17:20', inBranch: lendAndCollect },
  ],
  finish: sendMessages,
}
