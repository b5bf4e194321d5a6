import type { AssistantAnswer } from '#/assistant/assistantAnswer'
import { isCalled } from './names.ts'
import { findPage, type Page } from './pages.ts'
import type { Pharmacy } from './pharmacy.ts'
import { soundOf } from './spelling.ts'
import { meaningOf, wordsOf } from './words.ts'

/* What has no answer here leads to a page, and what was understood of it can be asked. */

const NOT_UNDERSTOOD: AssistantAnswer = {
  status: 'error',
  message:
    "Bu savolni tushunmadim. Masalan, shunday so'rang: «Kecha savdo», «Madina keldimi». Yoki uni bo'limga biriktiring: Sozlamalar → AI",
}

/** "qanday", "qo'shish", "ochmoqchiman" */
const ASKS_HOW = /^(?:kanday|kanaka|kayer|kayok|katdan|katga)|^(?!ish).{3,}(?:[ia]sh(?:ni)?|mokchi\p{L}*)$/u
/** How the words for entering something begin. */
const ENTERS = /^(?:kosh|yoz|kirit|tola|och(?!ir)|yarat|yubor)/

const asksHow = (words: readonly string[]) => words.some((word) => ASKS_HOW.test(soundOf(word)))

/** "Xodimni qayerdan qo'shaman?": the steps of the page's own guide. */
export async function explain(pharmacy: Pharmacy, words: readonly string[]): Promise<AssistantAnswer | undefined> {
  if (!asksHow(words)) return undefined
  const page = findPage([...words, ...(await readNamed(pharmacy, words)).map(({ kind }) => kind)])
  if (!page?.guide) return undefined
  const { module, title, example } = page.guide
  // The first guide of a module decides alone, also when it is switched off.
  const [guide] = await pharmacy.rows<{ subtitle: string | null; steps: string[]; is_enabled: boolean }>(
    `select subtitle, is_enabled, array(
       select btrim(coalesce(step ->> 'text', step #>> '{}')) from jsonb_array_elements(steps) step
     ) as steps
     from module_guides where module_key = $1 order by sort_order, id limit 1`,
    [module],
  )
  if (!guide?.is_enabled) return undefined
  const help = { text: guide.subtitle ?? undefined, steps: guide.steps.filter(Boolean), link: linkTo(page), example }
  const isEntry = words.some((word) => ENTERS.test(soundOf(word)))
  return { status: 'help', help: { title: (isEntry && title) || page.label, ...help } }
}

const linkTo = ({ path, label }: Page) => ({ to: path, label })

/** Says why not, where to look, and what can be asked instead. */
export function refuseWith(title: string, words: readonly string[], example?: string, page = findPage(words)): AssistantAnswer {
  const text = page && `«${page.label}» sahifasidan qarab ko'ring.`
  return { status: 'help', help: { title, text, link: page && linkTo(page), example } }
}

/** Of one person or firm their own page tells more than these. */
const OF_ALL = ['/staff-monitor', '/attendance', '/managers', '/reports', '/suppliers', '/branch-assets', '/motivation', '/doctors']

/** The page of a question without an answer. `example` asks for what was understood of it. */
export async function refuse(pharmacy: Pharmacy, words: readonly string[], example?: string): Promise<AssistantAnswer> {
  const named = await readNamed(pharmacy, words)
  const found = findPage([...words, ...named.map(({ kind }) => kind)])
  const isGeneral = [findPage(words), found].some((one) => !one || OF_ALL.includes(one.path))
  const page = (isGeneral && named[0]) || found
  if (!page && !example) return NOT_UNDERSTOOD
  return refuseWith(page && asksHow(words) ? page.label : 'Bu savolga javob bera olmayman', words, example, page)
}

type NamedPage = Page & { kind: string }

/** Where the one person or firm stands whom the words name, and what they are to the pharmacy. */
async function readNamed({ rows }: Pharmacy, words: readonly string[]): Promise<NamedPage[]> {
  const everybody = await rows<NamedPage>(
    `select '/employee/' || id as path, ism as label, 'xodim' as kind from profiles
       where role <> 'direktor' and archived_at is null and status = 'approved'
     union all select '/suppliers?supplier=' || id, nom, 'distribyutor' from suppliers where not is_deleted and archived_at is null
     union all select '/client-debts?highlight=' || (array_agg(id order by remaining_amount desc))[1], client_name, 'mijoz'
       from client_debts group by client_name
     union all select '/doctors/' || id, ism, 'shifokor' from doctors where not is_deleted and archived_at is null`,
  )
  const unknown = words.filter((word) => !meaningOf(word))
  const named = everybody.map((one) => {
    const name = wordsOf(one.label)
    return { one, words: unknown.filter((word) => isCalled([word], name, { isStaff: one.kind === 'xodim' })).length }
  })
  const most = Math.max(...named.map((one) => one.words))
  const best = named.filter((one) => one.words === most).map(({ one }) => one)
  // Of doctors people say the whole name.
  const near = best.filter(({ kind }) => kind !== 'shifokor')
  const called = near.length > 0 ? near : best
  return most > 0 && called.length === 1 ? called : []
}
