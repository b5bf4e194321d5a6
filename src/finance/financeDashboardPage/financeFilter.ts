import { addDays, type DateRange, type DayKey, daysBetween, parseYmd } from '#/core/days'
import { MONTH_NAMES_WITH_Y } from '#/core/ui/calendarNames'
import { ANALYSED_FIELDS } from '#/sales/saleFields'
import { FINANCE_PRESETS, type FinancePreset, financePresetRange } from '../financePresets'

/** The channels of the payment mix. */
export const FINANCE_PAYMENT_TYPES = ANALYSED_FIELDS.map(({ column, chartLabel }) => ({ value: column, label: chartLabel }))

export type FinancePaymentType = (typeof FINANCE_PAYMENT_TYPES)[number]['value']
export const ALL_PAYMENT_TYPES: readonly FinancePaymentType[] = FINANCE_PAYMENT_TYPES.map(({ value }) => value)

/** Both days count; without branches it is all of them. */
export type FinanceFilter = {
  startDate: DayKey
  endDate: DayKey
  branchIds: readonly string[]
  paymentTypes: readonly FinancePaymentType[]
}

/** A named period, or days that the director has picked. */
export type FinancePeriod = { preset: FinancePreset } | ({ preset: 'pick-month' | 'pick-range' } & DateRange)

export const financePeriodDays = (period: FinancePeriod, today: DayKey): DateRange =>
  'from' in period ? period : financePresetRange(period.preset, today)

export function financePeriodLabel({ preset }: FinancePeriod): string {
  if (preset === 'pick-month') return 'Tanlangan oy'
  if (preset === 'pick-range') return 'Tanlangan davr'
  return FINANCE_PRESETS.find(({ value }) => value === preset)?.label ?? ''
}

/** "Sentyabr 2026" */
export function monthOfDay(day: DayKey): string {
  return `${MONTH_NAMES_WITH_Y[parseYmd(day).getMonth()]} ${day.slice(0, 4)}`
}

/** As many days, directly before. */
export function previousEqualPeriod({ from, to }: DateRange): DateRange {
  return { from: addDays(from, -1 - daysBetween(from, to)), to: addDays(from, -1) }
}

export function branchLabel(branchIds: readonly string[], branches: readonly { id: string; nom: string }[]): string {
  if (branchIds.length === 0) return 'Barcha filiallar'
  if (branchIds.length > 1) return `${branchIds.length} ta filial`
  return branches.find(({ id }) => id === branchIds[0])?.nom ?? '1 filial'
}

export function paymentTypesLabel(types: readonly FinancePaymentType[]): string {
  if (types.length === FINANCE_PAYMENT_TYPES.length) return "Barcha to'lovlar"
  if (types.length > 1) return `${types.length} tur`
  return FINANCE_PAYMENT_TYPES.find(({ value }) => value === types[0])?.label ?? "To'lov turi tanlanmagan"
}
