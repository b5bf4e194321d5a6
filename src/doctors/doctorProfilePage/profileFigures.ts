import type { DateRange, DayKey } from '#/core/days'
import { sumMoney } from '#/core/money'
import { commitmentStatus } from './doctorBonus'
import { readPaymentNote } from './paymentNote'
import { nameKey } from './products/doctorProducts'
import type { DoctorBonusCommitment, DoctorBonusPayment, DoctorProduct, DoctorProfile } from './profileQuery'

type Payment = Pick<DoctorBonusPayment, 'amount' | 'sana' | 'transaction_date' | 'type' | 'izoh' | 'commitment_id'>
type Commitment = Pick<DoctorBonusCommitment, 'id' | 'amount' | 'transaction_date'>

export const paymentDay = ({ transaction_date, sana }: Pick<Payment, 'transaction_date' | 'sana'>): DayKey => transaction_date || sana

const sumOf = (payments: readonly { amount: number }[]) => sumMoney(payments.map(({ amount }) => amount))
const percentOf = (part: number, whole: number) => (whole > 0 ? Math.min(100, (part / whole) * 100) : 0)

/** A commitment with what has been paid of it, on whatever day. */
export function commitmentView<Promised extends Commitment, Paid extends Payment>(commitment: Promised, payments: readonly Paid[]) {
  const own = payments.filter(({ commitment_id }) => commitment_id === commitment.id)
  const paid = sumOf(own)
  return {
    ...commitment,
    payments: own.toSorted((a, b) => paymentDay(b).localeCompare(paymentDay(a))),
    paid,
    remaining: Math.max(0, sumMoney([commitment.amount, -paid])),
    pct: percentOf(paid, commitment.amount),
    status: commitmentStatus(commitment.amount, paid),
  }
}

export type CommitmentView = ReturnType<typeof commitmentView<DoctorBonusCommitment, DoctorBonusPayment>>

/**
 * The units are those that were paid: each may earn more today. An extra bonus counts too when its note begins with the product's name. It
 * names no units, so they are its money divided by today's bonus.
 */
export function productProgress(
  product: Pick<DoctorProduct, 'product_name' | 'bonus_per_unit' | 'target_quantity'>,
  payments: readonly Payment[],
  /** All that the doctor has: a bonus for Linex Forte is none for Linex. */
  products: readonly Pick<DoctorProduct, 'product_name'>[],
) {
  const name = nameKey(product.product_name)
  const longerNames = products.map(({ product_name }) => nameKey(product_name)).filter((other) => other !== name && other.startsWith(name))
  const own = payments.flatMap(({ izoh, amount }) => {
    const [paid, note] = [readPaymentNote(izoh), nameKey(izoh ?? '')]
    const isOwn = paid ? nameKey(paid.product) === name : note.startsWith(name) && !longerNames.some((other) => note.startsWith(other))
    return isOwn ? { amount, quantity: paid?.quantity ?? amount / product.bonus_per_unit } : []
  })
  const earned = sumOf(own)
  const sold = Math.round(sumMoney(own.map(({ quantity }) => quantity)))
  const target = product.target_quantity || 0
  return { earned, sold, target, remaining: Math.max(0, target - sold), pct: percentOf(sold, target) }
}

/**
 * What the page shows of a period. Products are not bound to it, nor is a commitment as long as something of it is owed: nobody could
 * pay it after New Year. What is paid of a commitment counts on any day.
 */
export function periodFigures({ payments, commitments }: Pick<DoctorProfile, 'payments' | 'commitments'>, { from, to }: DateRange) {
  const isInPeriod = (day: DayKey) => from <= day && day <= to
  const periodPayments = payments.filter((payment) => isInPeriod(paymentDay(payment)))
  const views = commitments.map((commitment) => commitmentView(commitment, payments))
  const periodCommitments = views.filter(({ transaction_date, status }) => isInPeriod(transaction_date) || status !== 'paid')
  return {
    payments: periodPayments,
    /** All of them: a dialog goes on when its commitment leaves the period. */
    allCommitments: views,
    commitments: periodCommitments,
    total: sumOf(periodPayments),
    prescription: sumOf(periodPayments.filter(({ type }) => type !== 'manual_bonus' && type !== 'commitment_payment')),
    manual: sumOf(periodPayments.filter(({ type }) => type === 'manual_bonus')),
    promised: sumOf(periodCommitments),
    paid: sumMoney(periodCommitments.map(({ paid }) => paid)),
    remaining: sumMoney(periodCommitments.map(({ remaining }) => remaining)),
  }
}
