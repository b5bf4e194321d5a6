import { ChevronRight, type LucideIcon } from 'lucide-react'
import { Link } from 'react-router'

export type DashboardAlert = { id: string; level: 'critical' | 'warning'; icon: LucideIcon; title: string; detail: string; to: string }

export function DashboardAlerts({ alerts }: { alerts: readonly DashboardAlert[] }) {
  return (
    <section aria-label="Muhim ogohlantirishlar" className="grid gap-2">
      <h2>Diqqat talab qiladi</h2>
      {alerts.map(({ id, level, icon: Icon, title, detail, to }) => (
        <Link
          key={id}
          to={to}
          className={`card flex items-center gap-3 border-current/20 py-2.5 ${level === 'critical' ? 'tone-destructive' : 'tone-warning'}`}
        >
          <Icon aria-hidden className="size-5 shrink-0" />
          <span className="wrap-anywhere min-w-0 flex-1">
            <span className="block font-semibold">{title}</span>
            <span className="block text-sm">{detail}</span>
          </span>
          <ChevronRight aria-hidden className="size-5 shrink-0" />
        </Link>
      ))}
    </section>
  )
}
