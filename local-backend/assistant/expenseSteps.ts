import { randomUUID } from 'node:crypto'
import type { AssistantAnswer, AssistantRequest } from '#/assistant/assistantAnswer'
import { type DayKey, formatDateDmy } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import { offer } from './askBack.ts'
import { isCalled, takeName } from './names.ts'
import { findPage } from './pages.ts'
import { isTime, isToday, takePeriod } from './periods.ts'
import { type Branch, type Pharmacy, WAGES } from './pharmacy.ts'
import { asksWhether, takeBranch } from './question.ts'
import { meaningOf, takeAll, takeAmount, without, withoutFillers, wordsOf } from './words.ts'

/*
 * "50 ming xarajat yoz": which branch, then a confirmation, then the record. What is known so far travels as `state` to the device and back,
 * with the id under which the expense will be stored: the same confirmation sent twice writes it once.
 */

/** `reason`: what it was for, in the director's words. */
type Draft = { id: string; amount: number; branch?: string; type?: string; reason?: string }

const UUID = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/

/** What comes back from a device may be anything. */
function readDraft(state: unknown): Draft | undefined {
  const { id, amount, branch, type, reason } = (state as { expense?: Partial<Record<keyof Draft, unknown>> } | null)?.expense ?? {}
  const isSound =
    typeof id === 'string' && UUID.test(id) && typeof amount === 'number' && Number.isInteger(amount) && amount > 0 && amount < 1e15
  const textOf = (sent: unknown) => (typeof sent === 'string' ? sent.slice(0, 100) : undefined)
  return isSound ? { id, amount, branch: textOf(branch), type: textOf(type), reason: textOf(reason) } : undefined
}

const openBranches = ({ branches }: Pharmacy) => branches.filter(({ isOpen }) => isOpen)
const lineOf = (label: string, value: string) => ({ label, value })

/** "100 dollar" and "50 k" are no amounts in so'm: a small one with an unknown word is not clear. */
const LEAST_WITH_PURPOSE = 1000
/** "taksi", "suvga": a word with no other meaning here. Wages and hand-overs are entered on their own pages. */
const isPurpose = (word: string) => word.length > 2 && !meaningOf(word) && !isTime(word) && !NO_PURPOSE.test(word)
const NO_PURPOSE = /^(?:dollar|doll|evro|euro|rubl|usd|ming|mln|minus|yozma|emas)/
const OWN_PAGES = ['/salary', '/my-salary', '/motivation', '/doctors', '/cash-collections', '/muammolar']

export async function beginExpense(pharmacy: Pharmacy, words: readonly string[]): Promise<AssistantAnswer | undefined> {
  const command = takeAll(words, "xarajat yoz|yozing|yozib|kirit|kiriting|qo'sh|qo'shing")
  if (!command || words.some(asksWhether)) return undefined // "yozib qo'ydingmi"
  const { branch, rest } = takeBranch(command, pharmacy)
  const { period, rest: left } = takePeriod(rest, pharmacy.today)
  const found = takeAmount(left)
  const purpose = found && without(withoutFillers(found.rest), "pul qo'y")
  const isClear =
    purpose &&
    (purpose.length === 0 || (found.amount >= LEAST_WITH_PURPOSE && purpose.every(isPurpose) && !takeBranch(purpose, pharmacy).branch))
  // A day of the past is chosen on the page.
  if (!isClear || (period && !isToday(period, pharmacy.today))) return undefined
  if (OWN_PAGES.includes(findPage(purpose)?.path ?? '') || (await isPaidTo(pharmacy, purpose))) return undefined
  const type = pharmacy.expenseTypes.find((one) => one !== WAGES && takeName(purpose, wordsOf(one))?.length === 0)
  const draft = { id: randomUUID(), amount: found.amount, type, reason: type ? undefined : purpose.join(' ') || undefined }
  return branch?.isOpen ? confirm(pharmacy, draft, branch) : askBranch(pharmacy, draft)
}

/** What somebody gets for his work or his goods is entered with his wages or debts. */
async function isPaidTo({ rows }: Pharmacy, purpose: readonly string[]): Promise<boolean> {
  const names = await rows<{ nom: string }>(
    'select ism as nom from profiles union select nom from suppliers union select client_name from client_debts',
  )
  return names.some(({ nom }) => isCalled(purpose, wordsOf(nom), { isStaff: true }))
}

function askBranch(pharmacy: Pharmacy, draft: Draft): AssistantAnswer {
  const options = openBranches(pharmacy).map(({ id, nom }) => ({ value: id, label: nom }))
  if (options.length === 0) return { status: 'error', message: "Xarajat filialga yoziladi, ochiq filial esa yo'q. Avval filial qo'shing." }
  return { ...offer(`${fmtSom(draft.amount)} xarajat qaysi filialdan?`, options), state: { expense: draft, offered: options } }
}

async function confirm({ rows, today }: Pharmacy, draft: Draft, branch: Branch): Promise<AssistantAnswer> {
  const [found] = await rows<{ day: DayKey }>('select smena_sana_preview($1, $2)::text as day', [branch.id, today])
  const day = found?.day ?? today
  return {
    status: 'confirm',
    confirm: {
      title: 'Xarajat yozilsinmi?',
      lines: [
        lineOf('Filial', branch.nom),
        lineOf('Summa', fmtSom(draft.amount)),
        lineOf('Turi', draft.type ?? 'Boshqa'),
        ...(draft.reason ? [lineOf('Izoh', draft.reason)] : []),
        lineOf('Sana', formatDateDmy(day)),
      ],
      warnings: day === today ? [] : [`Bugungi smena yopilgan: xarajat ${formatDateDmy(day)} kuniga yoziladi`],
    },
    state: { expense: { ...draft, branch: branch.id } },
  }
}

const [YES, NO] = [/^[hx]a$/, /^yo[qk]$/]

/** The button that was pressed. While an expense waits, its answer may be typed, too. */
export function readReply({ reply = '', text = '', state }: AssistantRequest): string {
  const [draft, typed] = [readDraft(state), wordsOf(text).join(' ')]
  if (reply || !draft) return reply
  return draft.branch && YES.test(typed) ? '__confirm' : NO.test(typed) ? '__cancel' : ''
}

/** Nothing when the turn is none of the expense's: then it is a question like any other, and no expense waits any more. */
export async function continueExpense(
  pharmacy: Pharmacy,
  { reply, text = '', state }: AssistantRequest,
): Promise<AssistantAnswer | undefined> {
  const draft = readDraft(state)
  if (reply === '__confirm') {
    const branch = pharmacy.branches.find(({ id }) => id === draft?.branch)
    return draft && branch ? write(pharmacy, draft, branch) : { status: 'error', message: 'Xarajatni qaytadan yozing' }
  }
  if (!draft || draft.branch) return undefined
  const { branch, rest } = takeBranch(wordsOf(text), pharmacy)
  const chosen = reply
    ? openBranches(pharmacy).find(({ id }) => id === reply)
    : withoutFillers(rest).length === 0 && branch?.isOpen
      ? branch
      : undefined
  return chosen && confirm(pharmacy, draft, chosen)
}

type Stored = { branch_id: string; miqdor: number; sana: DayKey; is_deleted: boolean }

async function write(
  { rows, today, expenseTypes }: Pharmacy,
  { id, amount, type, reason }: Draft,
  branch: Branch,
): Promise<AssistantAnswer> {
  const read = async () =>
    (await rows<Stored>('select branch_id, miqdor::float8, sana::text, is_deleted from expenses where id = $1', [id]))[0]
  const isNew = !(await read())
  if (isNew && !branch.isOpen)
    return { status: 'error', message: `${branch.nom} filiali yopilgan, xarajat yozilmadi. Uni boshqa filialga yozing.` }
  if (isNew)
    await rows(
      `insert into expenses (id, client_event_id, branch_id, miqdor, turi, sabab, sana, source, created_by)
       values ($1, $1, $2, $3, $5, $6, $4, 'branch', auth.uid())`,
      [id, branch.id, amount, today, type && expenseTypes.includes(type) ? type : 'Boshqa', reason ?? 'AI yordamchi orqali'],
    )
  const stored = await read()
  if (stored?.branch_id !== branch.id || stored.miqdor !== amount) return { status: 'error', message: 'Xarajatni qaytadan yozing' }
  if (stored.is_deleted) return { status: 'info', message: 'Bu xarajat bekor qilingan' }
  return {
    status: 'done',
    done: {
      title: 'Xarajat yozildi',
      lines: [lineOf('Filial', branch.nom), lineOf('Summa', fmtSom(amount)), lineOf('Sana', formatDateDmy(stored.sana))],
      link: { to: '/expenses', label: 'Xarajatlar' },
      undo: `undo:${id}`,
    },
  }
}

/** Takes back what the assistant has written for this director, and nothing else. */
export async function undoExpense({ rows }: Pharmacy, id: string): Promise<AssistantAnswer> {
  const [stored] = UUID.test(id)
    ? await rows<Stored>(
        `select miqdor::float8, is_deleted from expenses
         where id = $1 and client_event_id = id and created_by = auth.uid() and source = 'branch'`,
        [id],
      )
    : []
  if (!stored) return { status: 'error', message: 'Xarajat topilmadi' }
  if (!stored.is_deleted) await rows(`select audit_soft_delete('expenses', $1, 'AI yordamchida bekor qilindi')`, [id])
  return { status: 'done', done: { title: 'Xarajat bekor qilindi', lines: [lineOf('Summa', fmtSom(stored.miqdor))] } }
}
