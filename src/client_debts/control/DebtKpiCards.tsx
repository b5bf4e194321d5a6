import { formatUz } from '#/core/numberFormat'
import { StatCard } from '#/core/ui/StatCard'
import type { DebtControlKpis } from './control'

export function DebtKpiCards({ kpis }: { kpis: DebtControlKpis }) {
  return (
    <div className="tiles lg:tiles-4 print:tiles-2">
      <StatCard title="💰 Umumiy qoldiq qarz" value={kpis.totalOutstanding} color="destructive" />
      <StatCard title="👥 Qarzdorlar" value={kpis.totalDebtors} />
      <StatCard title="📅 Bugun muddat" value={kpis.dueToday} color="warning" />
      <StatCard title="⚠ Muddati o'tgan" value={`${kpis.overdueCount} · ${formatUz(kpis.overdue)}`} color="destructive" />
      <StatCard title="📈 Bu oy yangi qarz" value={kpis.newThisMonth} color="warning" />
      <StatCard title="💵 Bu oy yig'ildi" value={kpis.collectedThisMonth} color="success" />
      <NameCard title="🏆 Eng katta qarzdor" name={kpis.largestDebtorName} />
      <NameCard title="👤 Eng ko'p qarz bergan" name={kpis.topEmployeeName} />
    </div>
  )
}

/** A name takes several lines: in one, as figures stand, a long one would be too small to read. On phones a title may take two. */
const NameCard = ({ title, name }: { title: string; name: string }) => (
  <div className="card stat-card">
    <span className="stat-card-title max-md:min-h-8">{title}</span>
    <span className="font-bold wrap-anywhere md:mt-auto">{name}</span>
  </div>
)
