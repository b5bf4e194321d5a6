import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import { seededRandom } from '../../demo/random.ts'
import { openPharmacy } from '../../testPharmacy.ts'
import { directions, type Kind, openBooks, type Typed } from '../../testStories.ts'

const { SEED, STORIES = 3, FROM = 0, ONLY } = process.env
const seeds = SEED ? [SEED] : Array.from({ length: Number(STORIES) }, (_, i) => String(Number(FROM) + i))

let test: Awaited<ReturnType<typeof openPharmacy>>
beforeAll(async () => {
  test = await openPharmacy()
})
// The embedded database keeps no statistics by itself: without them each story would be slower than the one before.
let lived = 0
beforeEach(async () => {
  if (lived++ % 5 === 0) await test.stored('vacuum analyze')
})
afterAll(() => test.close())

type Entry = { kind: Kind; day: string; amount: number; name: string }
type Step = { day: string } & (
  | { enter: Entry; typed: Typed }
  | { correct: Entry; through: Typed[] }
  | { handOver: ('uyga_pul' | 'naxt')[] }
  | { decide: string; share: number }
  | { repayShortage: number }
)
/** `isCareful`: nobody signs for too little, and no shortage is hidden when the director decides. */
type Story = { isCareful: boolean; isRich: boolean; steps: Step[] }
type Way = 'right at once' | 'straight' | 'with detours'

const dayOf = (evening: number) => `2026-03-${String(5 + evening).padStart(2, '0')}`

function tell(seed: string, isCareful: boolean): Story {
  const { chance, pick, whole } = seededRandom(`story ${seed}`)
  const isRich = chance(40)
  const steps: Step[] = []
  const entries: Entry[] = []
  const wrong = new Set<Entry>()
  const owed = { loan: 0, credit: 0 }
  let drawer = 0
  let number = 0
  let evening = 0
  const inPlace = ['sale', 'wages', 'distributor']
  const slip = (kind: Kind, amount: number): Typed => {
    const smaller = kind === 'loan' || kind === 'credit' ? amount + 20 : Math.round(amount / 10) // what is repaid must have been lent
    const hasOtherPlace = ['sale', 'repayment', ...(isCareful ? [] : ['expense', 'loan', 'clientPayment'])].includes(kind)
    return pick<Typed>([amount * 10, amount + 10, smaller, hasOtherPlace ? 'elsewhere' : amount + 30])
  }
  const enter = (day: string, kind: Kind, amount: number) => {
    const entry = { kind, day, amount, name: `${kind} ${++number}` }
    // Entered anew after the sale, a payment belongs to the next day: that one may be short instead.
    const mayBeWrong = !isCareful || isRich || inPlace.includes(kind)
    const typed = mayBeWrong && chance(45) ? slip(kind, amount) : amount
    entries.push(entry)
    steps.push({ day, enter: entry, typed })
    if (typed !== amount) wrong.add(entry)
  }
  const correct = (day: string) => {
    const recent = entries.filter((entry) => wrong.has(entry) || (inPlace.includes(entry.kind) && entry.day >= dayOf(evening - 1)))
    if (recent.length === 0) return
    const entry = pick(recent)
    const last = chance(isCareful && !isRich ? 100 : 70) ? entry.amount : entry.amount + 10 * ++number
    // Wages and payments to distributors are corrected in their place: entered anew, they would belong to another day.
    const mayBeAnew = entry.kind === 'sale' ? isCareful : ![...inPlace, 'credit'].includes(entry.kind)
    const detour = () => (mayBeAnew && chance(30) ? 0 : slip(entry.kind, entry.amount))
    const through = [...Array.from({ length: whole(0, 2) }, detour), last]
    steps.push({ day, correct: entry, through })
    if (last === entry.amount) wrong.delete(entry)
    else wrong.add(entry)
  }
  for (; evening < Number(process.env.EVENINGS ?? 3); evening++) {
    const day = dayOf(evening)
    const takings = 10 * whole(1, 40)
    drawer += takings
    for (let count = whole(1, 3); count > 0; count--) {
      if (chance(30)) correct(day)
      const kind = pick((Object.keys(directions) as Kind[]).filter((kind) => kind !== 'sale'))
      let amount = 10 * whole(1, 30)
      if (kind === 'repayment') amount = Math.min(amount, owed.loan)
      if (kind === 'clientPayment') amount = Math.min(amount, owed.credit)
      if (isRich && directions[kind] < 0) amount = Math.min(amount, drawer)
      if (amount === 0) continue
      if (kind === 'loan' || kind === 'credit') owed[kind] += amount
      if (kind === 'repayment') owed.loan -= amount
      if (kind === 'clientPayment') owed.credit -= amount
      drawer += directions[kind] * amount
      enter(day, kind, amount)
    }
    if (chance(30)) correct(day)
    enter(day, 'sale', takings)
    const decide = () =>
      steps.push({
        day,
        decide: pick(['xodim_qarzi', 'xodim_qarzi', 'direktor', 'filial', 'note']),
        share: isCareful ? 1 : pick([1, 0.5, 0.3]),
      })
    if (!isRich) decide()
    for (let count = whole(2, 6); count > 0; count--) {
      const act = pick(['correct', 'correct', 'correct', 'decide', 'decide', 'repay', 'hand over'])
      if (act === 'correct') correct(day)
      else if (act === 'decide') decide()
      else if (act === 'repay') steps.push({ day, repayShortage: 10 * whole(1, 20) })
      else {
        const both: ('uyga_pul' | 'naxt')[] = chance(50) ? ['uyga_pul', 'naxt'] : ['naxt', 'uyga_pul']
        steps.push({ day, handOver: isCareful ? both : both.slice(whole(0, 1)) })
        drawer = 0
      }
    }
  }
  return { isCareful, isRich, steps }
}

/** What the steps of the right way have shown: what lay there, what was short, what was repaid. */
type Shown = Map<Step, { lies?: number[]; short?: Record<string, number>; repaid?: number }>

async function live({ steps }: Story, way: Way, rightly?: Shown) {
  const shown: Shown = new Map()
  const books = await openBooks(test)
  const told: string[] = [way]
  const stands = new Map<Entry, { id: string; typed: Typed }>()
  async function correct(entry: Entry, typed: Typed) {
    const now = stands.get(entry)
    if (!now || now.typed === typed) return
    told.push(`  ${entry.name}: ${now.typed} → ${typed}`)
    const { kind, day, amount } = entry
    const id = await books.correct(kind, day, now.id, amount, typed)
    stands.set(entry, id === null ? { id: await books.enter(kind, amount, amount, day), typed: amount } : { id, typed })
  }
  async function correctAll() {
    for (const entry of stands.keys()) await correct(entry, entry.amount)
  }
  try {
    for (const step of steps) {
      books.goTo(step.day)
      if ('enter' in step) {
        const { kind, amount, name } = step.enter
        let typed = way === 'right at once' ? amount : step.typed
        told.push(`${step.day} ${name}: ${typed}${typed === amount ? '' : ` instead of ${amount}`}`)
        const id = await books.enter(kind, amount, typed).catch(() => {
          typed = amount // a slip that is refused is typed right
          return books.enter(kind, amount, amount)
        })
        stands.set(step.enter, { id, typed })
      } else if ('correct' in step) {
        if (way === 'right at once') continue
        for (const typed of way === 'straight' ? step.through.slice(-1) : step.through) await correct(step.correct, typed)
      } else if ('handOver' in step) {
        const lies: number[] = []
        for (const [i, type] of step.handOver.entries()) {
          // Nobody signs for less than he counts.
          if ((rightly?.get(step)?.lies?.[i] ?? 0) > (await books.lies(type))) await correctAll()
          lies.push(await books.lies(type))
          told.push(`${step.day} handed over ${type}: ${await books.handOver(type)}`)
        }
        shown.set(step, { lies })
      } else if ('decide' in step) {
        // A shortage that a mistake hides is decided about only later.
        const hidden = await books.shortages()
        if (Object.entries(rightly?.get(step)?.short ?? {}).some(([day, open]) => open > (hidden[day] ?? 0))) await correctAll()
        shown.set(step, { short: await books.shortages() })
        told.push(`${step.day} ${step.decide} for ${await books.decide(step.decide, step.share)}`)
      } else {
        const repaid = await books.repayShortage(rightly?.get(step)?.repaid ?? step.repayShortage)
        shown.set(step, { repaid })
        told.push(`${step.day} repaid for shortages: ${repaid}`)
      }
    }
    books.goTo('2026-03-20')
    await correctAll()
    const figures = await books.figures()
    await books.countAnew()
    expect(await books.figures(), 'counted anew').toEqual(figures)
    return { told, figures, shown }
  } catch (error) {
    throw new Error(`${told.join('\n')}\n${(error as Error).message}`)
  }
}

async function differs(story: Story): Promise<string> {
  try {
    const first = await live(story, story.isCareful ? 'right at once' : 'straight')
    const second = await live(story, 'with detours', story.isCareful ? first.shown : undefined)
    const [a, b] = [first, second].map(({ figures }) => JSON.stringify(figures))
    return a === b ? '' : `${first.told.join('\n')}\n${a}\n${second.told.join('\n')}\n${b}`
  } catch (error) {
    return `ERROR ${(error as Error).message}`
  }
}

async function smallest(story: Story, failure: string): Promise<string> {
  for (let size = 8, removed = true; removed || size > 1; size = Math.max(1, size / 2)) {
    removed = false
    for (let i = story.steps.length - size; i > -size; i -= size) {
      const smaller = { ...story, steps: story.steps.toSpliced(Math.max(i, 0), size) }
      const result = await differs(smaller)
      if (result && result.startsWith('ERROR') === failure.startsWith('ERROR')) [story, failure, removed] = [smaller, result, true]
    }
  }
  return failure
}

const modes = [true, false].filter((isCareful) => !ONLY || (ONLY === 'careful') === isCareful)
it.each(modes.flatMap((isCareful) => seeds.map((seed) => ({ seed, isCareful }))))(
  'story $seed, careful $isCareful',
  async ({ seed, isCareful }) => {
    const story = tell(seed, isCareful)
    const failure = await differs(story)
    if (failure)
      throw new Error(`FOUND seed ${seed} rich ${story.isRich}\n${process.env.SHRINK === '0' ? failure : await smallest(story, failure)}`)
  },
  600_000,
)
