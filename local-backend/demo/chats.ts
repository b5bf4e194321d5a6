import { readFileSync } from 'node:fs'
import { type AreaDemo, type Day, type Person, todayInTashkent } from './stage.ts'

/** The pharmacy's own chat, that of a branch, a group by its name, or the partner in a private chat. */
type Place = 'all' | { branch: string } | { group: string } | { to: string }
type Line = [time: string, by: string, said: string | { sticker: string } | { photo: string }]

const chilonzor: Place = { branch: 'Chilonzor' }
const inventory: Place = { group: 'Inventarizatsiya' }
const invoice = { photo: 'invoice.jpg' }

/** What was said in the last week, by days ago. People are named by their first name. */
const talk: Record<number, { place: Place; lines: [Line, ...Line[]] }[]> = {
  7: [
    {
      place: 'all',
      lines: [
        ['09:05', 'Aziza', 'Assalomu alaykum, hammaga samarali hafta! Juma kuni soat 18:00 gacha barcha filiallar kassani topshirsin.'],
        ['09:11', 'Nilufar', 'Vaalaykum assalom, xo‘p bo‘ladi'],
        ['09:14', 'Feruza', { sticker: '👍' }],
      ],
    },
  ],
  6: [
    {
      place: chilonzor,
      lines: [
        ['10:20', 'Madina', 'Bolalar uchun isitma siropi tugayapti, 3 ta qoldi'],
        ['10:26', 'Dilshod', 'Buyurtmaga qo‘shdim, ertaga keladi'],
      ],
    },
  ],
  5: [
    {
      place: { to: 'Dilshod' },
      lines: [
        ['11:40', 'Aziza', 'Dilshod aka, yangi oy uchun ish jadvalini yuboring'],
        ['11:52', 'Dilshod', 'Bugun kechgacha tayyor bo‘ladi'],
        ['19:03', 'Dilshod', 'Jadval tayyor. Jasur va Gulnora yakshanba kunlari almashib ishlaydi.'],
        ['19:10', 'Aziza', { sticker: '👏' }],
      ],
    },
  ],
  4: [
    {
      place: inventory,
      lines: [
        ['16:00', 'Dilshod', 'Inventarizatsiyani 3 kishi qilamiz. Madina — retseptli dorilar, Jasur — qolganlari.'],
        ['16:08', 'Jasur', 'Muddati yaqin dorilarni alohida yozaymi?'],
        ['16:09', 'Dilshod', 'Ha, albatta'],
      ],
    },
  ],
  3: [
    {
      place: 'all',
      lines: [
        ['13:30', 'Nilufar', 'Insulin kimda bor? Mijoz kutyapti, 2 quti kerak'],
        ['13:32', 'Madina', 'Chilonzorda bor, 20 quti'],
        ['13:33', 'Nilufar', 'Rahmat! Hozir odam yuboraman'],
        ['13:34', 'Madina', { sticker: '🤝' }],
      ],
    },
  ],
  2: [
    {
      place: chilonzor,
      lines: [
        ['12:41', 'Dilshod', 'Toshkent Farm soat 15:00 da tovar olib keladi. Kim qabul qiladi?'],
        ['12:44', 'Madina', 'Men qabul qilaman. Bint ham bormi?'],
        ['12:45', 'Dilshod', 'Bor, 150 dona'],
        ['15:12', 'Gulnora', invoice],
        ['15:20', 'Madina', "Faktura 7 410 000 so'm. Hammasi joyida, kirim qildim"],
        ['15:21', 'Dilshod', { sticker: '👏' }],
      ],
    },
  ],
  1: [
    {
      place: { to: 'Dilshod' },
      lines: [
        ['09:20', 'Aziza', 'Ertaga ertalab filialingizga kiraman, kassa daftarini tayyorlab qo‘ying'],
        ['09:24', 'Dilshod', 'Xo‘p, kutamiz'],
      ],
    },
    {
      place: { to: 'Madina' },
      lines: [
        ['18:35', 'Dilshod', 'Madina, ertaga 30 daqiqa ertaroq kela olasizmi?'],
        ['18:36', 'Dilshod', 'Tekshiruvdan oldin vitrinani tartibga keltiramiz'],
      ],
    },
    {
      place: chilonzor,
      lines: [
        ['19:02', 'Gulnora', 'Termometrlar ham tugadi, oxirgisini hozir sotdim'],
        ['19:05', 'Jasur', 'Omborda yana 5 tasi bor, ertaga chiqaraman'],
      ],
    },
    { place: 'all', lines: [['20:15', 'Feruza', 'Sergeli filiali kassani topshirdi ✅']] },
  ],
}

/** On the last day everybody looks into his chats once, so that the evening's messages are unread. */
const lastLook = '17:00'

async function chatWith({ director, ask }: Day, place: Place, by: Person, find: (name: string) => Person): Promise<string> {
  const answer = async (person: Person, sql: string, params: unknown[] = []) =>
    (await ask<{ id: string }>(person, '08:00', sql, params))[0]?.id
  if (place === 'all') return (await answer(director, `select id from chats where type = 'global'`)) ?? ''
  if ('branch' in place) return (await answer(director, `select id from chats where type = 'branch' and name = $1`, [place.branch])) ?? ''
  if ('to' in place) return (await answer(by, 'select get_or_create_private_chat($1) as id', [find(place.to).id])) ?? ''
  const members = ['Madina', 'Jasur'].map((name) => find(name).id)
  return (await answer(by, 'select create_group_chat($1, $2::uuid[]) as id', [place.group, members])) ?? ''
}

async function chatAway(day: Day): Promise<void> {
  const { date, director, branches, ask, insert, upload } = day
  const daysAgo = (Date.parse(todayInTashkent()) - Date.parse(date)) / Date.parse('1970-01-02')
  const people = [director, ...branches.flatMap(({ manager, staff }) => [manager, ...staff])]
  function find(name: string): Person {
    const person = people.find((one) => one.name.startsWith(`${name} `))
    if (!person) throw new Error(`Nobody is called ${name}`)
    return person
  }

  async function say(chat_id: string, [time, name, said]: Line): Promise<void> {
    const by = find(name)
    const message = { chat_id, sender_id: by.id, text: null, image_url: null, sticker: null, message_type: 'text' }
    if (typeof said === 'string') Object.assign(message, { text: said })
    else if ('sticker' in said) Object.assign(message, { sticker: said.sticker, message_type: 'sticker' })
    else {
      const path = `${by.id}/${Date.parse(`${date}T${time}:00+05:00`)}-photo1.jpg`
      const content = new Uint8Array(readFileSync(new URL(said.photo, import.meta.url)))
      await upload(by, time, { bucket: 'chat-media', path, contentType: 'image/jpeg', content })
      Object.assign(message, { image_url: path, message_type: 'image' })
    }
    await insert(by, time, 'messages', [message])
    await ask(by, time, 'select mark_chat_read($1)', [chat_id])
  }

  const events: { time: string; happen: () => Promise<void> }[] = []
  for (const { place, lines } of talk[daysAgo] ?? []) {
    const chat = await chatWith(day, place, find(lines[0][1]), find)
    for (const line of lines) events.push({ time: line[0], happen: () => say(chat, line) })
  }
  async function lookIntoAll(): Promise<void> {
    for (const person of people) await ask(person, lastLook, 'select mark_chat_read(id) from chats')
  }
  if (daysAgo === 1) events.push({ time: lastLook, happen: lookIntoAll })
  for (const { happen } of events.sort((a, b) => a.time.localeCompare(b.time))) await happen()
}

export const demo: AreaDemo = { day: [{ time: '21:00', inPharmacy: chatAway }] }
