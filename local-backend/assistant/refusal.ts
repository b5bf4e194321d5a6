import type { AssistantAnswer } from '#/assistant/assistantAnswer'
import { isCalled } from './names.ts'
import { findPage, type Page } from './pages.ts'
import type { Pharmacy } from './pharmacy.ts'
import { meaningOf, wordsOf } from './words.ts'

/* What has no answer here leads to a page, and says what else can be asked. */

const NOT_UNDERSTOOD: AssistantAnswer = {
  status: 'error',
  message:
    "Bu savolni tushunmadim. Masalan, shunday so'rang: «Kecha savdo», «Madina keldimi». Yoki uni bo'limga biriktiring: Sozlamalar → AI",
}

/** "qanday", "qo'shish", "ochmoqchiman" */
const ASKS_HOW = /^(?:[qk]anday|[qk]anaqa|qayer|qayoq|qatdan|qatga)|^(?!ish).{3,}(?:ish|ishni|moqchi\p{L}*)$/u
/** How the words for entering something begin. */
const ENTERS = /^(?:qosh|yoz|kirit|tola|qil|och(?!ir)|yarat|yubor|ber)/

/** "Xodimni qayerdan qo'shaman?": the steps of the page's own guide. */
export async function explain({ rows }: Pharmacy, words: readonly string[]): Promise<AssistantAnswer | undefined> {
  const page = words.some((word) => ASKS_HOW.test(word)) ? findPage(words) : undefined
  if (!page?.guide) return undefined
  const { module, title, example } = page.guide
  // The first guide of a module decides alone, also when it is switched off.
  const [guide] = await rows<{ subtitle: string | null; steps: string[]; is_enabled: boolean }>(
    `select subtitle, is_enabled, array(
       select btrim(coalesce(step ->> 'text', step #>> '{}')) from jsonb_array_elements(steps) step
     ) as steps
     from module_guides where module_key = $1 order by sort_order, id limit 1`,
    [module],
  )
  if (!guide?.is_enabled) return undefined
  const help = { text: guide.subtitle ?? undefined, steps: guide.steps.filter(Boolean), link: linkTo(page), example }
  return { status: 'help', help: { title: words.some((word) => ENTERS.test(word)) ? title : page.label, ...help } }
}

const linkTo = ({ path, label }: Page) => ({ to: path, label })

/** Says why not, where to look, and what can be asked instead. */
export function refuseWith(title: string, words: readonly string[], example?: string, page = findPage(words)): AssistantAnswer {
  const text = page && `«${page.label}» sahifasidan qarab ko'ring.`
  return { status: 'help', help: { title, text, link: page && linkTo(page), example } }
}

/** There a single person's days are not the first thing that one sees. */
const OF_ALL_STAFF = ['/staff-monitor', '/attendance', '/managers', '/reports']

/** The page of a question without an answer. `example` asks for what was understood of it. */
export async function refuse(pharmacy: Pharmacy, words: readonly string[], example?: string): Promise<AssistantAnswer> {
  const found = findPage(words)
  const person = !found || OF_ALL_STAFF.includes(found.path) ? await pageOfPerson(pharmacy, words) : undefined
  const page = person ?? found
  if (!page) return NOT_UNDERSTOOD
  return refuseWith('Bu savolga javob bera olmayman', words, example, page)
}

/** How somebody works, earns and owes stands on a page of his own. */
async function pageOfPerson({ rows }: Pharmacy, words: readonly string[]): Promise<Page | undefined> {
  const people = await rows<{ id: string; ism: string }>(
    `select id, ism from profiles where role <> 'direktor' and archived_at is null and status = 'approved' order by ism`,
  )
  const unknown = words.filter((word) => !meaningOf(word))
  const isNamed = (ism: string) => unknown.filter((word) => isCalled([word], wordsOf(ism), { isStaff: true })).length
  const [best, next] = people.map((one) => ({ ...one, named: isNamed(one.ism) })).sort((a, b) => b.named - a.named)
  return best && best.named > (next?.named ?? 0) ? { path: `/employee/${best.id}`, label: best.ism } : undefined
}
