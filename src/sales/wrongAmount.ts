import { type DayKey, formatDateDmy } from '#/core/days'

/** Before a payment is deleted: what was handed over since follows only when the director himself enters the right amount, today and for its day. */
export const howToCorrect = (day: DayKey): string =>
  `Summasi xato bo'lsa, to'g'risini bugun o'zingiz ${formatDateDmy(day)} sanasi bilan kiriting: topshirilgan pul ham to'g'rilanadi.`
