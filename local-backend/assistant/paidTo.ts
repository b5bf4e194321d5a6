import type { AnswerData, AnswerEntity, AssistantAnswer } from '#/assistant/assistantAnswer'
import { type DayKey, formatDateDmy } from '#/core/days'
import { sumMoney, toAmount } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import { buildSalaryBoard, cycleLabel, SALARY_STATUS_LABELS, type SalaryBoardAnswer, type SalaryBoardRow } from '#/payroll/salaryBoard'
import { answerWith, totalOf } from './answerParts.ts'
import { expenses, isSpentOn } from './areas/expenses.ts'
import { isCalled, type Named } from './names.ts'
import { findNamed, offerNamed } from './namesakes.ts'
import { findPage } from './pages.ts'
import { isTime, isToday, monthBefore, monthOfToday, type Period, takePeriod } from './periods.ts'
import { type Branch, type Pharmacy, WAGES } from './pharmacy.ts'
import { answerReading, takeBranch } from './question.ts'
import { capitalized, SOM, timeText } from './texts.ts'
import { meaningOf, without, withoutFillers, wordsOf } from './words.ts'

/* What the business pays to somebody: "Madinaning oyligi", "Toshkent Farmga qancha to'ladik". */

type Payment = { sana: DayKey; miqdor: number; note: string | null }

const SPENT = 'pul toladi ketdi oldi qoldi'

function showPayments(title: string, payments: readonly Payment[]): AnswerData | undefined {
  if (payments.length === 0) return undefined
  const items = payments.map(({ sana, miqdor, note }) => ({ label: formatDateDmy(sana), value: miqdor, note: note ?? undefined }))
  return { type: 'list', title, total: totalOf("To'landi", items), items }
}

/** "Toshkent Farm qancha berdi" asks for what came from him. */
export const GIVES = /^(?:ber|tola|otkaz|qaytar)(?:di|gan)(?:lar|mi)*$/

/** "Toshkent Farmga qancha to'ladik": without a time in this month. */
export async function answerPaidToSupplier(pharmacy: Pharmacy, words: readonly string[]): Promise<AssistantAnswer | undefined> {
  if (!words.some((word) => ['toladi', 'ketdi'].includes(meaningOf(word) ?? ''))) return undefined
  const { period: named, rest } = takePeriod(words, pharmacy.today)
  const name = without(withoutFillers(rest), `distribyutor qachon ${SPENT}`)
  const isGiver = words.some((word) => GIVES.test(word)) && !name.some((word) => /[gkq]a$/.test(word))
  const isOwed = words.some((word) => meaningOf(word) === 'qoldi') // "qancha to'lov qoldi"
  // "savdo qanday ketyapti" does not ask for Dori-Darmon Savdo
  if (name.every((word) => meaningOf(word)) || isGiver || isOwed) return undefined
  const suppliers = await pharmacy.rows<Named>(
    `select json_build_object('type', 'supplier', 'id', id, 'name', nom) as entity, branch_id as "branchId", telefon as phone
     from suppliers where not is_deleted order by nom, created_at`,
  )
  const found = findNamed(pharmacy, suppliers, name)
  const [supplier] = found
  const isPaid = words.some((word) => meaningOf(word) === 'toladi') // "Madinaga qancha berdik", but not "Madina ketdimi"
  if (!supplier) return isPaid ? answerWagesOf(pharmacy, name, named) : undefined
  if (found.length > 1) return offerNamed(pharmacy, found, (firm) => `${named?.name ?? ''} ${firm}ga to'lov`)
  const { entity } = supplier
  const read = ({ days }: Period) =>
    pharmacy.rows<Payment>(
      `select sana::text, miqdor::float8, sabab as note from supplier_transactions
       where supplier_id = $1 and tur = 'tolov' and not is_deleted and sana between $2 and $3 order by sana desc, created_at desc`,
      [entity.id, days.from, days.to],
    )
  // A month that has just begun may have none yet.
  const usual = monthOfToday(pharmacy.today)
  const period = named ?? ((await read(usual)).length > 0 ? usual : monthBefore(pharmacy.today))
  const payments = await read(period)
  const subject = `${entity.name}ga to'lov`
  return { entity, ...answerWith(`${subject}, ${timeText(period)}`, showPayments(`${capitalized(period.name)}: ${subject}`, payments)) }
}

/** "Internetga qancha to'ladik": the expenses whose notes say so. */
export async function answerSpentOn(pharmacy: Pharmacy, words: readonly string[]): Promise<AssistantAnswer | undefined> {
  if (!words.some((word) => ['xarajat', 'ketdi', 'toladi', 'pul'].includes(meaningOf(word) ?? ''))) return undefined
  const { period, rest } = takePeriod(words, pharmacy.today)
  const { branch, rest: withoutScope } = takeBranch(rest, pharmacy)
  const purpose = without(withoutFillers(withoutScope), `${SPENT} xarajat`).map((word) => word.replace(/(?:ning|[gkq]a)$/, ''))
  if (purpose.length === 0 || purpose.some((word) => meaningOf(word) || isTime(word) || /\d/.test(word))) return undefined
  // "Madina qancha xarajat qildi": the notes tell what was paid to her.
  const staff = rest.some((word) => /[gkq]a$/.test(word)) ? [] : await pharmacy.rows<{ ism: string }>('select ism from profiles')
  if (staff.some(({ ism }) => isCalled(purpose, wordsOf(ism), { isStaff: true }))) return undefined
  // Doctors, campaigns and others have pages of their own, which know more than the notes.
  if (!['/expenses', undefined].includes(findPage(purpose)?.path)) return undefined
  const notes = await pharmacy.rows<{ sabab: string }>(
    'select sabab from expenses where not is_deleted and sabab is not null group by sabab',
  )
  const isKnown = notes.some(({ sabab }) => isSpentOn(sabab, purpose))
  return isKnown ? answerReading(pharmacy, { rule: expenses[0], period, branch, purpose }) : undefined
}

export const WAGE = /^(?:oyli[kg]|maosh|moyana|zarplat|avans)/
/** "oladi", "berilmagan": the answer tells how it is. */
const GETS = /^(?:ol(?:a|ma)|ber(?:il)?(?:a|ma)|tolan?(?:a|y|ma))(?!k$)/
const UNPAID = /^(?:ol|beril|ber|tolan|tola)ma/
const BESIDE_WAGES = `${SPENT} xodim nechta qarzimiz`

/** "Madinaning oyligi", "Kimga oylik berilmagan", "bu oy oylik qancha" */
export async function answerWages(pharmacy: Pharmacy, words: readonly string[]): Promise<AssistantAnswer | undefined> {
  const meanings = words.map(meaningOf)
  const [isOwed, saysWages] = [meanings.includes('qarzimiz'), words.some((word) => WAGE.test(word))]
  if (!isOwed && !saysWages) return undefined
  const others = words.filter((word) => !WAGE.test(word) && !GETS.test(word))
  const { period, rest } = takePeriod(others, pharmacy.today)
  const { branch, rest: withoutScope } = takeBranch(rest, pharmacy)
  const namesNobody = without(withoutFillers(withoutScope), `${BESIDE_WAGES} barcha kim`).length === 0
  if (!namesNobody) return answerWagesOf(pharmacy, without(withoutFillers(rest), BESIDE_WAGES), period)
  if (!saysWages || words.some((word) => /^avans/.test(word))) return undefined // a part of the wages, of which nobody keeps a sum
  // "Hamma oyligini oldimi" asks who did not.
  const asksForAll = meanings.includes('barcha') && words.some((word) => word.endsWith('mi'))
  const areOwed = asksForAll || words.some((word) => UNPAID.test(word)) || isOwed || meanings.includes('qoldi')
  if (!areOwed) return answerReading(pharmacy, { rule: expenses[0], period, branch, expenseType: WAGES })
  return period && !isToday(period, pharmacy.today) ? ONLY_NOW : answerOwedWages(pharmacy, branch)
}

/** How somebody's wages stand, or what he was paid in a time. */
async function answerWagesOf(pharmacy: Pharmacy, name: readonly string[], period?: Period): Promise<AssistantAnswer | undefined> {
  const people = await pharmacy.rows<Named>(
    `select json_build_object('type', 'employee', 'id', user_id, 'name', ism) as entity, branch_id as "branchId", telefon as phone
     from profiles where user_id is not null and role <> 'direktor' order by ism, created_at`,
  )
  const found = findNamed(pharmacy, people, name)
  const [person] = found
  if (!person) return undefined
  if (found.length > 1) return offerNamed(pharmacy, found, (ism) => `${period?.name ?? ''} ${ism} oyligi`)
  const { entity } = person
  const subject = `${entity.name}: oylik`
  if (!period) return { entity, ...answerWith(subject, await showWages(pharmacy, entity)) }
  const payments = await pharmacy.rows<Payment & { withheld: number }>(
    `select payment_date::text as sana, paid_amount::float8 as miqdor, loan_deduction::float8 as withheld from salary_payments
     where user_id = $1 and not is_deleted and payment_date between $2 and $3 order by payment_date desc, created_at desc`,
    [entity.id, period.days.from, period.days.to],
  )
  const withNotes = payments.map((one) => ({ ...one, note: one.withheld > 0 ? `Qarzdan ushlandi: ${fmtSom(one.withheld)}` : null }))
  return { entity, ...answerWith(`${subject}, ${timeText(period)}`, showPayments(`${subject}, ${period.name}`, withNotes)) }
}

const readBoard = async ({ rows }: Pharmacy) => {
  const [found] = await rows<{ board: SalaryBoardAnswer }>('select salary_board(null, true) as board')
  return found ? buildSalaryBoard(found.board) : []
}
const owedTo = ({ owed }: SalaryBoardRow) => sumMoney(owed.map(({ st }) => st.remaining))

const ONLY_NOW: AssistantAnswer = {
  status: 'error',
  message: "To'lanmagan oyliklar: faqat hozirgi holatni bilaman. Savolni vaqtsiz yozing.",
}

/** "Kimga oylik berilmagan" */
async function answerOwedWages(pharmacy: Pharmacy, branch?: Branch): Promise<AssistantAnswer> {
  const understood = `To'lanmagan oyliklar, ${branch?.nom ?? 'barcha filiallar'}`
  const rows = (await readBoard(pharmacy)).filter((row) => owedTo(row) > 0 && (!branch || row.emp.branch_id === branch.id))
  if (rows.length === 0) return { status: 'empty', understood, message: "To'lanmagan oylik yo'q" }
  const items = rows.map((row) => ({ label: row.emp.ism, value: owedTo(row), note: row.emp.branch_nom ?? undefined }))
  const total = totalOf("To'lanmagan", items)
  return {
    status: 'ok',
    understood,
    data: { type: 'list', title: "To'lanmagan oyliklar", total, items: items.sort((a, b) => b.value - a.value) },
  }
}

const MOST_CYCLES = 6

/** The wage, and how the last pay periods stand, as on the page of wages. */
async function showWages(pharmacy: Pharmacy, { id, name }: AnswerEntity): Promise<AnswerData | undefined> {
  const row = (await readBoard(pharmacy)).find(({ emp }) => emp.user_id === id)
  if (!row) return undefined
  return {
    type: 'debt_detail', // in the order of the periods
    title: `${name}: oylik`,
    total: { label: 'Oylik maoshi', value: toAmount(row.emp.baza), currency: SOM },
    stats: [{ label: "To'lanmagan", value: owedTo(row), tone: owedTo(row) > 0 ? 'danger' : 'success' }],
    items: row.cycles.slice(0, MOST_CYCLES).map((cycle) => {
      const { paid, remaining, status, ended } = cycle.st
      const state = ended || paid > 0 ? SALARY_STATUS_LABELS[status] : 'Davom etmoqda'
      const isOwed = remaining > 0 && ended
      return {
        label: cycleLabel(cycle),
        value: paid,
        note: isOwed ? `${state}, qoldi: ${fmtSom(remaining)}` : state,
        status: isOwed ? 'late' : undefined,
      }
    }),
  }
}
