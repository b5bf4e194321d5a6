import type { DayKey } from '#/core/days'
import { type DebtPeriod, isInDebtPeriod } from '../loans/debtHistory'

const GROUPS = [
  { period: 'day', title: 'Bugun', isOpen: true },
  { period: 'week', title: 'Shu hafta', isOpen: true },
  { period: 'month', title: 'Shu oy', isOpen: false },
  { period: 'year', title: 'Shu yil', isOpen: false },
  { period: 'all', title: 'Eskirgan', isOpen: false },
] as const satisfies { period: DebtPeriod; title: string; isOpen: boolean }[]

/** Each line falls into the first group that fits. */
export function dealIntoGroups<Line extends { day: string }>(lines: readonly Line[], today: DayKey) {
  let rest = lines
  return GROUPS.map((group) => {
    const isInPeriod = isInDebtPeriod(group.period, today)
    const fits = ({ day }: Line) => isInPeriod(day)
    const own = rest.filter(fits)
    rest = rest.filter((line) => !fits(line))
    return { ...group, lines: own }
  })
}
