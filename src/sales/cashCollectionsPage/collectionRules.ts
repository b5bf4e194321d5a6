import type { Database } from '#/core/backend/database'
import { addDays, type DayKey } from '#/core/days'
import { sumMoney, toAmount } from '#/core/money'

type Functions = Database['public']['Functions']
export type CollectionDay = Functions['inkassatsiya_kunlar']['Returns'][number]
export type LeftBehindGroup = Functions['inkassatsiya_qolgan']['Returns'][number]

/** The kinds of money that a branch hands over, each for itself. */
export const COLLECTION_PAYMENT_TYPES = [
  { value: 'naxt', label: 'Naqd' },
  { value: 'click', label: 'Click' },
  { value: 'qora_kassa', label: 'Qora kassa' },
  { value: 'uyga_pul', label: 'Ikkinchi kassa' },
  { value: 'ortiqcha_summa', label: 'Ortiqcha summa' },
] as const

export type CollectionPaymentType = (typeof COLLECTION_PAYMENT_TYPES)[number]['value']

export const collectionTypeLabel = (key: string): string => COLLECTION_PAYMENT_TYPES.find(({ value }) => value === key)?.label ?? key

/** The surplus is only accounted for. */
export function isSelectableDay({ topshirsa_boladi, holat }: Pick<CollectionDay, 'topshirsa_boladi' | 'holat'>, type: string): boolean {
  return type !== 'ortiqcha_summa' && topshirsa_boladi && (holat === 'topshirilmagan' || holat === 'qisman')
}

/** What these days hand over together. */
export function sumToHandOver(days: readonly Pick<CollectionDay, 'qoldiq'>[]): number {
  return sumMoney(days.map(({ qoldiq }) => Math.max(0, toAmount(qoldiq))))
}

/** What of all that was `left` behind lies in the months before the one whose `open` days are shown. Today's money is not left behind yet. */
export function sumOfEarlierMonths(left: number, open: readonly Pick<CollectionDay, 'sana' | 'qoldiq'>[], today: DayKey): number {
  return toAmount(left) - sumToHandOver(open.filter(({ sana }) => sana < today))
}

/** "1,5 mln", "350 ming", "740": the size alone, without a sign. */
export function compactCollectionAmount(amount: number): string {
  const size = Math.abs(toAmount(amount))
  const inTenths = (unit: number) => String(Math.round(size / (unit / 10)) / 10).replace('.', ',')
  if (size >= 1_000_000_000) return `${inTenths(1_000_000_000)} mlrd`
  if (size >= 1_000_000) return `${inTenths(1_000_000)} mln`
  return size >= 1000 ? `${Math.round(size / 1000)} ming` : String(Math.round(size))
}

/** "03.11–25.11": from the oldest open day until yesterday; today is that of Tashkent. */
export function leftBehindRange(oldest: DayKey, today: DayKey): string {
  return [oldest, addDays(today, -1)].map((day) => `${day.slice(8)}.${day.slice(5, 7)}`).join('–')
}
