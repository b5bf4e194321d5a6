import { MENU_ENTRIES } from '#/app/layout/menuEntries'
import type { AssistantAnswer } from '#/assistant/assistantAnswer'
import type { Pharmacy } from './pharmacy.ts'
import { plain, soundOf } from './spelling.ts'
import { isFormOf, takeAll, without, withoutFillers, wordsOf } from './words.ts'

/** By their names in the menu; the staff stand in a tab of the settings. */
const DIRECTORS_PAGES = [
  ...MENU_ENTRIES.flatMap(({ items }) => items).filter(({ roles }) => roles.includes('direktor')),
  { label: 'Foydalanuvchilar', path: '/users' },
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
const isSame = (word: string, own: string) => isFormOf(word, own) || isFormOf(word, own.replace(/lari?$/, ''))

type Entry = { what: string; module: string; title: string; to: string; example?: string }

/** What is entered on a page with a guide. `what` is all that the question may name. */
const ENTRIES: readonly Entry[] = [
  { what: 'xodim', module: 'users', title: "Xodim qo'shish", to: '/users', example: 'Xodimlar' },
  { what: 'xarajat', module: 'expenses', title: 'Xarajat yozish', to: '/expenses', example: '50 ming xarajat yoz' },
  { what: 'savdo', module: 'sales', title: 'Savdo kiritish', to: '/sales', example: 'Bugungi savdo' },
  { what: 'mijoz qarz', module: 'client_debts', title: 'Mijoz qarzini yozish', to: '/client-debts', example: 'Mijozlar qarzi' },
  { what: 'mijoz', module: 'client_debts', title: 'Mijoz qarzini yozish', to: '/client-debts', example: 'Mijozlar qarzi' },
  {
    what: 'distribyutor',
    module: 'suppliers',
    title: "Distribyutor qo'shish",
    to: '/suppliers',
    example: 'Distribyutorlar qarzi',
  },
  { what: 'tovar|mahsulot', module: 'inventory', title: 'Tovar kirim qilish', to: '/inventory' },
  { what: 'filial', module: 'branches', title: "Filial qo'shish", to: '/branches', example: "Filiallar qoldig'i" },
  { what: 'transfer', module: 'transfers', title: 'Transfer qilish', to: '/transfers' },
  { what: 'oylik|maosh', module: 'salary', title: "Oylik to'lash", to: '/salary' },
  { what: "so'rov", module: 'requests', title: "So'rov yuborish", to: '/requests' },
]

const ASKS_WHERE = 'qayerdan|qayerda|qayerga|qanday|qanaqa'
/** How the words for entering something begin. */
const DOES = /^(qosh|yoz|kirit|tola|qil|och(?!ir)|yarat|yubor|ber)/

/** "yangi xodim qo'shish", "filial qo'shmoqchiman" */
const WANTS_TO = /^(?:qosh|yoz|kirit|tola|och|yarat)(?:ish|moqchi)/

/** "Xodimni qayerdan qo'shaman?": the steps of the page's own guide. */
export async function explainEntry({ rows }: Pharmacy, words: readonly string[]): Promise<AssistantAnswer | undefined> {
  const asked = takeAll(words, ASKS_WHERE) ?? (words.some((word) => WANTS_TO.test(word)) ? words : undefined)
  if (!asked) return undefined
  const left = withoutFillers(asked).filter((word) => !DOES.test(word) && word !== 'yangi')
  const entry = ENTRIES.find(({ what }) => takeAll(left, what)?.length === 0)
  if (!entry) return undefined
  // The first guide of a module decides alone, also when it is switched off.
  const [guide] = await rows<{ subtitle: string | null; steps: string[]; is_enabled: boolean }>(
    `select subtitle, is_enabled, array(
       select btrim(coalesce(step ->> 'text', step #>> '{}')) from jsonb_array_elements(steps) step
     ) as steps
     from module_guides where module_key = $1 order by sort_order, id limit 1`,
    [entry.module],
  )
  if (!guide?.is_enabled) return undefined
  const label = DIRECTORS_PAGES.find(({ path }) => path === entry.to)?.label ?? entry.title
  const help = { title: entry.title, text: guide.subtitle ?? undefined, steps: guide.steps.filter(Boolean), example: entry.example }
  return { status: 'help', help: { ...help, link: { to: entry.to, label } } }
}

/** What people call the things of a page, beside the words of its name. */
const THINGS: readonly [path: string, words: string][] = [
  ['/client-debts', 'qarz nasiya'],
  ['/srog', 'srok srog muddat yaroqlilik prosrochka'],
  ['/salary', 'oylik maosh avans'],
  ['/users', 'telefon raqam nomer xodim ishchi'],
  ['/leave', 'tatil otpuska javob'],
  ['/staff-monitor', 'kechik smena'],
  ['/muammolar', 'kamomad'],
  ['/suppliers', 'distribyutor firma zakaz'],
  ['/cash-collections', 'inkassatsiya'],
  ['/transfers', 'transfer'],
  ['/doctors', 'shifokor vrach doktor'],
  ['/motivation', 'bonus motiv'],
  ['/contracts', 'shartnoma'],
  ['/settings', 'parol til'],
  ['/printer', 'printer'],
  ['/sales', 'vozvrat qaytar savdo'],
  ['/reports', 'excel hisobot marja'],
  ['/expenses', 'xarajat rasxod'],
  ['/chat', 'xabar'],
]

/** A question without an answer here, of which a word tells where to look: one of these things, or the page's own name. */
export function hintAtPage(text: string): AssistantAnswer | undefined {
  const words = wordsOf(text)
  const isNamed = (things: readonly string[], among = words) =>
    among.some((word) => things.some((one) => isFormOf(soundOf(word), soundOf(one))))
  // "qaysi filialda" is a place, and asks for something else.
  const subjects = words.filter((word) => !/(?:da|dan|ga)$/.test(word))
  const [path] = THINGS.find(([, things]) => isNamed(things.split(' '))) ?? []
  const isCalled = (label: string) => !label.includes(' ') && isNamed([plain(label).replace(/lar$/, '')], subjects)
  const page = DIRECTORS_PAGES.find((one) => (path ? one.path === path : isCalled(one.label)))
  return (
    page && {
      status: 'help',
      help: {
        title: 'Bu savolga javob bera olmayman',
        text: `«${page.label}» sahifasidan qarab ko'ring.`,
        link: { to: page.path, label: page.label },
      },
    }
  )
}
