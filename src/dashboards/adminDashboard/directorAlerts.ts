import { LocateOff, MapPinOff, TrendingDown } from 'lucide-react'
import type { DateRange, DayKey } from '#/core/days'
import { formatUz } from '#/core/numberFormat'
import type { DirectorPeriod, DirectorTotals } from '../directorAnalysis'
import type { DashboardAlert } from './DashboardAlerts'

/** What the director should look at, of the period that the analysis shows. */
export function directorAlerts(
  totals: Pick<DirectorTotals, 'outsideArea' | 'gpsFailed' | 'sofFoyda'>,
  sales: DirectorPeriod['sales'],
  { from, to }: DateRange,
  today: DayKey,
): DashboardAlert[] {
  const { outsideArea, gpsFailed, sofFoyda } = totals
  // Expenses come before the day's sale: until that is in, every day would look like a loss.
  const isCounted = from !== today || to !== today || sales.length > 0
  const alerts: (DashboardAlert | false)[] = [
    outsideArea > 0 && {
      id: 'outside',
      level: 'critical',
      icon: MapPinOff,
      title: `${outsideArea} xodim hudud tashqarisida`,
      detail: "Xaritada joylashuvini ko'rish",
      to: '/employee-map',
    },
    gpsFailed > 0 && {
      id: 'gps',
      level: 'warning',
      icon: LocateOff,
      title: `${gpsFailed} GPS xatolik`,
      detail: 'Joylashuv aniqlanmagan kirishlar',
      to: '/attendance',
    },
    sofFoyda < 0 &&
      isCounted && {
        id: 'loss',
        level: 'critical',
        icon: TrendingDown,
        title: 'Sof foyda manfiy',
        detail: `${formatUz(sofFoyda)} so'm`,
        to: '/finance-dashboard',
      },
  ]
  return alerts.filter((alert) => alert !== false)
}
