export type EmployeeRatingInput = {
  totalBonus: number
  totalRefund: number
  totalDebtCollected: number
  totalLateDays: number
  /** On so many days something of a loan was paid back. */
  debtPaymentDays?: number
}

export type EmployeeRating = ReturnType<typeof computeEmployeeRating>

const AMOUNT_PER_POINT = 10_000
const POINTS_PER_LATE_DAY = 5

const GRADES = {
  excellent: { status: 'excellent', label: "A'lo", emoji: '🟢', color: 'text-success' },
  average: { status: 'average', label: "O'rtacha", emoji: '🟡', color: 'text-gold-ink' },
  poor: { status: 'poor', label: 'Past', emoji: '🔴', color: 'text-destructive' },
} as const

const pointsFor = (amount: number) => Math.round(amount / AMOUNT_PER_POINT)

/** Points for the money that somebody brought in, less those for coming late. */
export function computeEmployeeRating(input: EmployeeRatingInput) {
  const bonusPoints = pointsFor(input.totalBonus)
  const refundPoints = pointsFor(input.totalRefund)
  const debtPoints = pointsFor(input.totalDebtCollected)
  const debtRepaymentPoints = Math.max(0, input.debtPaymentDays ?? 0)
  const latePoints = POINTS_PER_LATE_DAY * input.totalLateDays
  const rawScore = bonusPoints + refundPoints + debtPoints + debtRepaymentPoints - latePoints
  const score = Math.min(100, Math.max(0, rawScore))
  const grade = score >= 80 ? GRADES.excellent : score >= 50 ? GRADES.average : GRADES.poor
  return { bonusPoints, refundPoints, debtPoints, debtRepaymentPoints, latePoints, rawScore, score, ...grade }
}
