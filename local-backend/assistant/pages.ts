import { MENU_ENTRIES } from '#/app/layout/menuEntries'
import type { AssistantAnswer } from '#/assistant/assistantAnswer'
import { soundOf } from './spelling.ts'
import { fits, isFormOf, meaningOf, without, withoutFillers, wordsOf } from './words.ts'

/* Where in the application something is: for who wants to open a page, asks how something is done, or asks what has no answer here. */

/** By their names in the menu; the staff stand in a tab of the settings. */
const DIRECTORS_PAGES = [
  ...MENU_ENTRIES.flatMap(({ items }) => items).filter(({ roles }) => roles.includes('direktor')),
  { label: 'Foydalanuvchilar', path: '/users' },
  { label: 'Tovar kirim', path: '/inventory' },
  { label: 'Telegram', path: '/settings?tab=telegram' },
  { label: 'Chek', path: '/settings?tab=receipt' },
  { label: 'Dorixona', path: '/settings?tab=admin' },
]

/** "hisobotlarni och": the page that the menu calls so, by its whole name. */
export function openPage(words: readonly string[]): AssistantAnswer | undefined {
  const command = words.findLastIndex((word) => !isFormOf(word, 'ber')) // "ochib ber"
  if (!/^och(ing|ib)?$/.test(words[command] ?? '')) return undefined
  const name = words.slice(0, command)
  const isCalled = (label: string, called: readonly string[]) => {
    const own = wordsOf(label)
    return own.length === called.length && own.every((word, index) => isSame(called[index] ?? '', word))
  }
  const shorter = without(withoutFillers(name), "sahifa bo'lim")
  const page = DIRECTORS_PAGES.find(({ label }) => isCalled(label, name) || isCalled(label, shorter))
  return page && { status: 'nav', nav: { to: page.path }, message: `«${page.label}» ochilmoqda…` }
}

/** In whichever form: "hisobotni" is "Hisobotlar", too. */
const isSame = (word: string, own: string) => isFormOf(word, own) || isFormOf(word, singular(own))
const singular = (word: string) => word.replace(/lari?$/, '')

/** The page's own guide, and what somebody does who enters something there. */
type Guide = { module: string; title?: string; example?: string }

/**
 * What people look for on a page, besides its name in the menu: phrases whose words stand anywhere in the question, each as the dictionary
 * has it or as it is written here. A "-" ends the beginning of a word. The phrase with the most words decides, and of single words one that
 * the dictionary does not know: "xodim" is said of many things.
 */
type Place = { to: string; things: string; guide?: Guide }

const PLACES: readonly Place[] = [
  // Money
  { to: '/deleted-transactions', things: 'ochirilgan-, ochirilgan- savdo, savdo tikla-, xarajat tikla-, ochirib yubor-, tikla-' },
  {
    to: '/sales-history',
    things: 'savdo ozgartir-, savdo tuzat-, savdo togirla-, savdo togrila-, savdo xato, savdo notogri, savdo ochir-',
  },
  {
    to: '/sales',
    things: 'savdo kirit-, savdo yoz-, savdo qosh-, savdo topshir-, kassa yop-, smena yop-, vozvrat, mijoz qaytar-, tovar qaytar-',
    guide: { module: 'sales', title: 'Savdo kiritish', example: 'Bugungi savdo' },
  },
  {
    to: '/reports',
    things:
      'savdo, foyda, hisobot, oylik hisobot, excel, eksel, marja, ustama, statistika, grafik, kunbay, rentabel-, xarid, mijoz nechta, mijoz qancha, chek ur-, chek soni',
    guide: { module: 'finance', example: "O'tgan oy sof foyda" },
  },
  {
    to: '/expenses',
    things: 'xarajat, ijara, kommunal, svet, reklama, taksi, remont, soliq',
    guide: { module: 'expenses', title: 'Xarajat yozish', example: '50 ming xarajat yoz' },
  },
  { to: '/cash-collections', things: 'inkas-, bank topshir-, pul topshir-, naqd topshir-, kassa topshir-' },
  {
    to: '/money-flow',
    things: 'qora kassa, uyga pul, ikkinchi kassa, kassa, pul qayer, direktor pul, bank pul, pul keldi',
    guide: { module: 'second_cash', example: 'Kassadagi pul' },
  },
  { to: '/muammolar', things: 'muammo, kamomad, kassa kam, kassa farq, pul yetma-, pul yoqol-' },
  {
    to: '/client-debts',
    things:
      'qarz, qarzdor, mijoz qarz, mijoz qosh-, mijoz yoz-, qarz muddat, qarzdor muddat, mijoz limit, blokla-, mijoz eslat-, mijoz sms',
    guide: { module: 'client_debts', title: 'Mijoz qarzini yozish', example: 'Mijozlar qarzi' },
  },
  // Goods
  { to: '/srog', things: 'muddat, muddat tovar, muddat aksiya, yaroqlilik, prosrochka, eski tovar' },
  {
    to: '/suppliers',
    things:
      'qarzimiz, distribyutor qarz, distribyutor toladi, distribyutor keldi, distribyutor qosh-, distribyutor qaytar- tovar, zakaz, buyurtma, faktura, nakladnoy, sverka, tovar kel-, tovar qabul',
    guide: { module: 'suppliers', title: "Distribyutor qo'shish", example: 'Distribyutorlar qarzi' },
  },
  {
    to: '/transfers',
    things: 'transfer, tovar otkaz-, tovar kochir-, tovar jonat-, tovar yubor-',
    guide: { module: 'transfers', title: 'Transfer qilish' },
  },
  {
    to: '/inventory',
    things: 'mahsulot, tovar kirim, tovar kirit-, tovar qosh-, narx',
    guide: { module: 'inventory', title: 'Tovar kirim qilish' },
  },
  { to: '/branch-assets', things: 'tovar, qoldiq, zaxira, reviziya, inventarizatsiya, spisa-, yaroqsiz' },
  // People
  { to: '/doctors', things: 'shifokor, vrach, doktor, shifokor bonus, vrach bonus, doktor bonus, retsept' },
  {
    to: '/users',
    things:
      'xodim qosh-, xodim otkaz-, xodim ochir-, xodim blokla-, ishga ol-, ishdan, ish vaqt, vaqt ozgartir-, soat ozgartir-, parol, parol tikla-, login, kira olma-, kirolma-, telefon, lavozim, huquq, ruxsat, kassir, farmatsevt, sotuvchi',
    guide: { module: 'users', title: "Xodim qo'shish", example: 'Xodimlar' },
  },
  { to: '/my-salary', things: 'oyligim-, maoshim-, avansim-, bonusim-' },
  {
    to: '/salary',
    things: 'oyli-, maosh, moyana, zarplata, avans, jarima, shtraf, mukofot, bonus ber-, bonus yoz-',
    guide: { module: 'salary', title: "Oylik to'lash", example: 'Kimga oylik berilmagan' },
  },
  { to: '/employee-debts', things: 'xodim qarz, xodim qarzdor' },
  { to: '/leave', things: 'tatil, javob ber-, javob sora-, kasal, bolnich-, dekret' },
  {
    to: '/requests',
    things: 'sorov, ariza, pul sora-, malumotnoma, spravka',
    guide: { module: 'requests', title: "So'rov yuborish" },
  },
  { to: '/contracts', things: 'shartnoma, dogovor' },
  { to: '/employee-map', things: 'xarita, karta qayer, lokatsiya, joylashuv' },
  { to: '/staff-monitor', things: 'kech, kechik-, kim ketdi, keldi, kelmadi, ishladi, ishlayapti, intizom, smena, reyting, yaxshi xodim' },
  {
    to: '/attendance',
    things: 'keldim bos-, ketdim bos-, gps, davomat',
    guide: { module: 'attendance', title: 'Kelish va ketishni belgilash' },
  },
  { to: '/managers', things: 'menejer' },
  { to: '/motivation', things: 'motiv-, bonus, aksiya, konkurs' },
  // Talk
  { to: '/customer-relations', things: 'shikoyat, taklif, fikr, qr, mijoz nima, mijoz yozgan, mijoz baho' },
  { to: '/chat', things: 'xabar, xabar yoz-, xabar yubor-, chat, guruh' },
  { to: '/bildirishnomalar', things: 'bildirishnoma, elon, barcha xabar yubor-, barcha xabar' },
  // The application
  { to: '/printer', things: 'printer, chek chiqma-, chek chiqar-' },
  { to: '/settings?tab=receipt', things: 'chek, kvitansiya' },
  { to: '/settings?tab=telegram', things: 'telegram' },
  { to: '/settings?tab=admin', things: 'logo, dorixona nom, dorixona id, dorixona kod' },
  { to: '/settings', things: 'sozla-' },
  { to: '/backup', things: 'nusxa, bekap, backup, malumot saqla-' },
  { to: '/about', things: 'yangilan-, yangilash, versiya, ilova' },
  {
    to: '/branches',
    things: 'filial qosh-, filial och-, filial manzil, filial telefon, filial lokatsiya, filial yop-, filial ish vaqt',
    guide: { module: 'branches', title: "Filial qo'shish", example: "Filiallar qoldig'i" },
  },
  // Said beside many other things
  { to: '/expenses', things: 'ketdi, toladi' },
  { to: '/suppliers', things: 'distribyutor' },
  { to: '/client-debts', things: 'mijoz, mijoz pul' },
  { to: '/users', things: 'xodim' },
  { to: '/branches', things: 'filial' },
  { to: '/inventory', things: 'qoldi, bor' },
  { to: '/money-flow', things: 'pul' },
  { to: '/staff-monitor', things: 'ish' },
]

const isKnown = ({ words }: { words: readonly string[] }) => words.length === 1 && meaningOf(words[0] ?? '') !== undefined

/** "Kunlik hisobot" for who says "kunlik hisobotni". */
const PHRASES = [
  ...PLACES.flatMap(({ to, things }) => things.split(', ').map((phrase) => ({ to, words: phrase.split(' ') }))),
  ...DIRECTORS_PAGES.map(({ path, label }) => ({ to: path, words: wordsOf(label).map(singular) })),
].sort((a, b) => b.words.length - a.words.length || Number(isKnown(a)) - Number(isKnown(b)))

const isSaid = (words: readonly string[], pattern: string) =>
  pattern.endsWith('-')
    ? words.some((word) => soundOf(word).startsWith(soundOf(pattern.slice(0, -1))))
    : words.some((word) => fits(word, pattern))

export type Page = { path: string; label: string; guide?: Guide }

/** The page to which words of the question belong. */
export function findPage(words: readonly string[]): Page | undefined {
  const to = PHRASES.find((phrase) => phrase.words.every((pattern) => isSaid(words, pattern)))?.to
  const page = DIRECTORS_PAGES.find(({ path }) => path === to)
  return page && { ...page, guide: PLACES.find((place) => place.to === to)?.guide }
}
