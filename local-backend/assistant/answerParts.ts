import type { AnswerData, AnswerItem, AssistantAnswer } from '#/assistant/assistantAnswer'
import { type DayKey, formatDateDmy } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { sumMoney } from '#/core/money'
import type { Pharmacy } from './pharmacy.ts'
import { branchName, SOM } from './texts.ts'

export const NO_RECORDS = "Hali yozuv yo'q"

/** What was found, or that there is nothing yet. */
export const answerWith = (understood: string, data: AnswerData | undefined): AssistantAnswer =>
  data ? { status: 'ok', understood, data } : { status: 'empty', understood, message: NO_RECORDS }

/** The sum of the items that stand below it. */
export const totalOf = (label: string, items: readonly { value: number }[]) => ({
  label,
  value: sumMoney(items.map(({ value }) => value)),
  currency: SOM,
})

/** What the amounts of each branch come to, the largest sum first. */
export const sumByBranch = (pharmacy: Pharmacy, amounts: readonly { branchId?: string | null; value: number }[]): AnswerItem[] =>
  [...groupBy(amounts, ({ branchId }) => branchId ?? null)]
    .map(([id, own]) => ({ label: branchName(pharmacy, id), value: sumMoney(own.map(({ value }) => value)) }))
    .sort((a, b) => b.value - a.value)

/** The same by day. Today is not over yet. */
export const sumByDay = ({ today }: Pharmacy, amounts: readonly { sana: DayKey; value: number }[]): AnswerItem[] =>
  [
    ...groupBy(
      amounts.filter(({ sana }) => sana < today),
      ({ sana }) => sana,
    ),
  ]
    .map(([sana, own]) => ({ label: formatDateDmy(sana), value: sumMoney(own.map(({ value }) => value)) }))
    .sort((a, b) => b.value - a.value)
