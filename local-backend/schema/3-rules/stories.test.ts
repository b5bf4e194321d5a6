import { expect, it } from 'vitest'
import { seededRandom } from '../../demo/random.ts'
import { openPharmacy } from '../../testPharmacy.ts'
import { directions, type Kind, openBooks, type Typed } from '../../testStories.ts'

// Some evenings of a branch on which people mistype records, hand over, decide about shortages, and put the mistakes right. What follows from
// the records must not depend on the way there. STORIES=… lives new ones, SEED=… the same again. A failure tells its smallest story.

const { SEED, STORIES } = process.env
const newSeeds = () => Array.from({ length: Number(STORIES) }, () => String(Math.floor(Math.random() * 1e6)))
const seeds = SEED ? [SEED] : STORIES ? newSeeds() : ['10', '27', '41990', '325404', '500003']

type Entry = { kind: Kind; day: string; amount: number; name: string }
type Money = 'uyga_pul' | 'naxt'
type Step = { day: string } & (
  | { enter: Entry; typed: Typed }
  | { correct: Entry; through: Typed[] }
  | { handOver: Money[] }
  | { decide: string; share: number }
  | { repayShortage: number }
)
/** `detours`: mistakes are put right through other mistakes. `straight`: at once. `rightly`: nobody makes any. */
type Way = 'rightly' | 'straight' | 'detours'

/** Corrected in their place. The others are deleted and entered anew. */
const inPlace: Kind[] = ['sale', 'wages', 'distributor']
const payments = (Object.keys(directions) as Kind[]).filter((kind) => kind !== 'sale')
const dayOf = (evening: number) => `2026-03-0${5 + evening}`

/** `forRight`: a story that can end as if nobody had made a mistake. The director then decides about whole shortages, and always alike. */
function tell(seed: string, forRight: boolean): Step[] {
  const { chance, pick, whole } = seededRandom(`story ${seed}`)
  /** The till always holds what is paid from it. */
  const isRich = chance(40)
  const means = forRight ? [pick(['xodim_qarzi', 'direktor', 'filial', 'note'])] : ['xodim_qarzi', 'direktor', 'filial', 'note']
  const steps: Step[] = []
  const entries: Entry[] = []
  const wrong = new Set<Entry>()
  const owed = { loan: 0, credit: 0 }
  let till = 0

  function slip({ kind, amount }: Entry, isCorrection = false): Typed {
    const isLent = kind === 'loan' || kind === 'credit' // what is repaid must have been lent
    const isFilled = means.includes('direktor') || means.includes('filial') // what was filled by mistake may go with such a hand-over
    const mayMove = kind === 'sale' ? !isCorrection : kind !== 'credit' // a credit has no other place, and its payments would not fit
    const hasOtherPlace = mayMove && (!forRight || kind === 'repayment' || kind === 'expense' || (kind === 'sale' && !isFilled))
    return pick<Typed>([
      amount * 10,
      amount + 10,
      isLent ? amount + 20 : Math.round(amount / 10),
      hasOtherPlace ? 'elsewhere' : amount + 30,
    ])
  }
  function enter(day: string, kind: Kind, amount: number) {
    const entry = { kind, day, amount, name: `${kind} ${entries.length + 1}` }
    // Entered anew, a payment may belong to another day: where money is short, that one is short instead. A client's always does.
    const leavesNothing = inPlace.includes(kind) || (isRich && kind !== 'clientPayment')
    const isWrong = chance(45) && (leavesNothing || !forRight)
    entries.push(entry)
    steps.push({ day, enter: entry, typed: isWrong ? slip(entry) : amount })
    if (isWrong) wrong.add(entry)
  }
  function correct(day: string) {
    const yesterday = dayOf(Number(day.slice(-1)) - 6)
    const candidates = entries.filter((entry) => wrong.has(entry) || (inPlace.includes(entry.kind) && entry.day >= yesterday))
    if (candidates.length === 0) return
    const entry = pick(candidates)
    const isRight = chance(70) || (forRight && !isRich)
    const mayGo = entry.kind === 'sale' ? forRight : !inPlace.includes(entry.kind) && entry.kind !== 'credit'
    // Money that was typed under a wrong kind stays given when one correction puts it right.
    const isOfOtherKind =
      entry.kind === 'sale' && steps.some((step) => 'enter' in step && step.enter === entry && step.typed === 'elsewhere')
    const detours = Array.from({ length: isOfOtherKind ? 0 : whole(0, 2) }, () => (mayGo && chance(30) ? 0 : slip(entry, true)))
    steps.push({ day, correct: entry, through: [...detours, isRight ? entry.amount : entry.amount + 10 * steps.length] })
    wrong[isRight ? 'delete' : 'add'](entry)
  }
  const decide = (day: string) => steps.push({ day, decide: pick(means), share: forRight ? 1 : pick([1, 0.5, 0.3]) })
  const repay = (day: string) => steps.push({ day, repayShortage: 10 * whole(1, 20) })
  function handOver(day: string) {
    const both: Money[] = chance(50) ? ['uyga_pul', 'naxt'] : ['naxt', 'uyga_pul']
    steps.push({ day, handOver: forRight ? both : both.slice(whole(0, 1)) })
    till = 0
  }

  for (const day of [0, 1, 2].map(dayOf)) {
    const takings = 10 * whole(1, 40)
    till += takings
    for (let count = whole(1, 3); count > 0; count--) {
      if (chance(30)) correct(day)
      const kind = pick(payments)
      const most = { repayment: owed.loan, clientPayment: owed.credit }[kind as string] ?? (isRich ? till : 300)
      const amount = Math.min(10 * whole(1, 30), most)
      if (amount === 0) continue
      if (kind === 'loan' || kind === 'credit') owed[kind] += amount
      if (kind === 'repayment') owed.loan -= amount
      if (kind === 'clientPayment') owed.credit -= amount
      till += directions[kind] * amount
      enter(day, kind, amount)
    }
    enter(day, 'sale', takings)
    if (!isRich) decide(day)
    for (let count = whole(2, 6); count > 0; count--) pick([correct, correct, correct, decide, decide, handOver, repay])(day)
  }
  return steps
}

/** What the steps have shown to those who counted, decided and repaid. */
type Shown = Map<Step, { lies?: number[]; short?: Record<string, number>; repaid?: number }>

/**
 * `counted`: what is really there. Nobody signs for less than he counts, no shortage stays hidden when the director decides, and who owes for one
 * repays as much as he would without the mistakes.
 */
async function live(steps: Step[], way: Way, counted: Shown = new Map()) {
  const books = await openBooks(await openPharmacy()) // of its own: what was typed for another branch is recognised
  const told: string[] = [`— ${way}`]
  const shown: Shown = new Map()
  const stands = new Map<Entry, { id: string; typed: Typed }>()

  async function put(entry: Entry, typed: Typed) {
    const before = stands.get(entry)
    if (before?.typed === typed) return
    told.push(`${before ? `  ${before.typed} →` : entry.day} ${typed} (${entry.name}: ${entry.amount})`)
    const id = await books.put(entry, typed, before?.id)
    if (id !== null) stands.set(entry, { id, typed })
    else {
      // Refused: he sees that something is wrong, in this record or in another one.
      stands.delete(entry)
      const putRight = () => books.put(entry, entry.amount, before && '')
      const right = await putRight()
      if (right === null) await putAllRight()
      stands.set(entry, { id: right ?? (await putRight()) ?? '', typed: entry.amount })
    }
  }
  /** Nothing tells whether such a mistake was entered twice, or which of the two a later record replaces. */
  function isLikeAnother(entry: Entry, typed: Typed) {
    const sumOf = ({ amount }: Entry, sum: Typed) => (sum === 'elsewhere' ? amount : sum)
    return [...stands].some(
      ([other, stood]) => other !== entry && other.kind === entry.kind && sumOf(other, stood.typed) === sumOf(entry, typed),
    )
  }
  async function putAllRight() {
    for (const entry of [...stands.keys()]) await put(entry, entry.amount)
  }

  for (const step of steps) {
    books.goTo(step.day)
    const really = counted.get(step)
    if ('enter' in step) await put(step.enter, way === 'rightly' ? step.enter.amount : step.typed)
    else if ('correct' in step) {
      const through = { rightly: [], straight: step.through.slice(-1), detours: step.through }[way]
      const stood = stands.get(step.correct)
      // What was put right before its turn stays: entered anew, it may belong to another day.
      const isDone = !inPlace.includes(step.correct.kind) && stood?.typed === step.through.at(-1)
      if (stood && !isDone)
        for (const [i, typed] of through.entries())
          if (i === through.length - 1 || !isLikeAnother(step.correct, typed)) await put(step.correct, typed)
    } else if ('handOver' in step) {
      const lies: number[] = []
      for (const [i, type] of step.handOver.entries()) {
        if ((really?.lies?.[i] ?? 0) > (await books.lies(type))) await putAllRight()
        lies.push(await books.lies(type))
        told.push(`${step.day} handed over: ${type} ${await books.handOver(type)}`)
      }
      shown.set(step, { lies })
    } else if ('decide' in step) {
      const seen = await books.shortages()
      if (Object.entries(really?.short ?? {}).some(([day, short]) => short > (seen[day] ?? 0))) await putAllRight()
      shown.set(step, { short: await books.shortages() })
      told.push(`${step.day} ${step.decide} for ${(await books.decide(step.decide, step.share)) || 'nothing'}`)
    } else {
      const most = really?.repaid ?? step.repayShortage
      let repaid = await books.repayShortage(most)
      if (really && repaid < most) {
        await putAllRight()
        repaid += await books.repayShortage(most - repaid)
      }
      shown.set(step, { repaid })
      told.push(`${step.day} repaid for shortages: ${repaid}`)
    }
  }
  books.goTo('2026-03-20')
  await putAllRight()
  const figures = await books.figures()
  await books.countAnew()
  expect(await books.figures(), `${told.join('\n')}\ncounted anew`).toEqual(figures)
  return { told: [...told, JSON.stringify(figures)].join('\n'), figures, shown }
}

/** Both ways, when they end differently. */
async function difference(steps: Step[], forRight: boolean): Promise<string> {
  const first = await live(steps, forRight ? 'rightly' : 'straight')
  const second = await live(steps, 'detours', forRight ? first.shown : undefined)
  return JSON.stringify(first.figures) === JSON.stringify(second.figures) ? '' : `${first.told}\n${second.told}`
}

/** Leaves out of a story whatever it does not need to go wrong. */
async function smallest(steps: Step[], forRight: boolean, found: string): Promise<string> {
  for (const step of steps) {
    const fewer = steps.filter((other) => other !== step)
    const stillFound = await difference(fewer, forRight).catch(() => '')
    if (stillFound) return smallest(fewer, forRight, stillFound)
  }
  return found
}

async function expectSameEnd(seed: string, forRight: boolean) {
  const steps = tell(seed, forRight)
  const found = await difference(steps, forRight)
  if (found) expect.fail(await smallest(steps, forRight, found))
}

const patience = 300_000 // a failure looks for its smallest story
it.each(seeds)('SEED=%s: mistakes that were put right leave nothing behind', (seed) => expectSameEnd(seed, true), patience)
it.each(seeds)('SEED=%s: nor does the way on which they were put right', (seed) => expectSameEnd(seed, false), patience)
