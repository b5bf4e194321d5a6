import type { Transaction } from '../database.ts'
import { seededRandom } from './random.ts'
import { type AreaDemo, dateAfter, type Person, type Stage, todayInTashkent } from './stage.ts'

const phones = ['Xiaomi M2004J19C', 'samsung SM-A127F', 'Xiaomi 2201117TG', 'vivo V2111', 'samsung SM-A546E']

type Broadcast = {
  daysAgo: number
  time: string
  title: string
  message: string
  importance: 'normal' | 'high'
  link?: string
  /** Names of branches; everybody without them. */
  branches?: string[]
  /** How many of a hundred have read it. */
  readers: number
}

const broadcasts: Broadcast[] = [
  {
    daysAgo: 9,
    time: '10:05',
    title: 'Yangi ish jadvali',
    message: 'Dushanbadan boshlab barcha filiallar 08:00 da ochiladi.\nIltimos, 10 daqiqa oldin keling.',
    importance: 'normal',
    readers: 100,
  },
  {
    daysAgo: 2,
    time: '16:40',
    title: 'Muddati yaqin dorilar',
    message: 'Javonlarni tekshiring: muddatiga 3 oy qolgan dorilarni alohida qo‘ying va ro‘yxatini yuboring.',
    importance: 'high',
    branches: ['Chilonzor', 'Yunusobod'],
    readers: 60,
  },
  {
    daysAgo: 1,
    time: '18:15',
    title: "Ertangi yig'ilish",
    message: "Soat 19:00 da Chilonzor filialida yig'ilamiz. Oy yakunini ko‘rib chiqamiz.",
    importance: 'normal',
    link: '/attendance',
    readers: 45,
  },
]

const yesterdayAt = (time: string, daysAgo = 1) => `${dateAfter(todayInTashkent(), -daysAgo)}T${time}:00+05:00`
const setClock = (tx: Transaction, moment: string) => tx.query(`select set_config('app.now', $1, true)`, [moment])

/** Most people have the application on their phone; the others read their messages in a browser. */
async function registerPhone({ database }: Stage, { id, name }: Person): Promise<void> {
  const random = seededRandom(`phone ${name}`)
  if (random.chance(30)) return
  await database.as({ role: 'authenticated', sub: id }, async (tx) => {
    await setClock(tx, yesterdayAt('20:10'))
    await tx.query('select register_device_token($1, $2, $3)', [`demo-${random.uuid()}`, random.pick(phones), '1.1.0'])
  })
}

async function send({ database, pharmacy }: Stage, broadcast: Broadcast): Promise<void> {
  const { title, message, importance, link = null, branches, readers, daysAgo, time } = broadcast
  const ids = pharmacy.branches.filter(({ name }) => branches?.includes(name)).map(({ id }) => id)
  await database.as({ role: 'service_role', sub: pharmacy.director.id }, async (tx) => {
    await setClock(tx, yesterdayAt(time, daysAgo))
    await tx.query('select send_broadcast($1, $2, $3, $4, $5, $6)', [title, message, importance, link, branches ? 'branches' : 'all', ids])
    const { rows } = await tx.query<{ id: string }>(
      `select n.id from notifications n join profiles using (user_id) join notification_broadcasts b on b.id = broadcast_id
       where b.title = $1 order by username`,
      [title],
    )
    const random = seededRandom(title)
    const read = rows.filter(() => random.chance(readers)).map(({ id }) => id)
    await tx.query('update notifications set is_read = true where id = any ($1)', [read])
  })
}

async function tellEverybody(stage: Stage): Promise<void> {
  const { director, branches } = stage.pharmacy
  for (const person of [director, ...branches.flatMap(({ manager, staff }) => [manager, ...staff])]) await registerPhone(stage, person)
  for (const broadcast of broadcasts) await send(stage, broadcast)
}

export const demo: AreaDemo = { finish: tellEverybody }
