import { Award } from 'lucide-react'
import { useMinuteClock } from '#/attendance/useMinuteClock'
import { fmtSom } from '#/core/numberFormat'
import { timeAgo } from '#/core/timeAgo'
import { Badge } from '#/core/ui/Badge'
import { classes } from '#/core/ui/classes'
import { EmployeeAvatar } from '#/core/ui/EmployeeAvatar'
import { Figure } from '#/core/ui/Figure'
import { RowName } from '#/core/ui/RowName'
import { isOnline, type ManagerOverview } from './managersOverview'

/** A branch name stays in one piece. */
const unbroken = (name: string) => name.replaceAll('-', '\u2011')

export function ManagerCard({ manager, onOpen }: { manager: ManagerOverview; onOpen: () => void }) {
  const { ism, last_active, rating, attendance_pct, late_count, profit } = manager
  const now = useMinuteClock()
  const online = isOnline(manager, now)
  return (
    <div className="grid grid-cols-1 gap-3">
      <div className="flex items-start gap-3">
        <span className="relative shrink-0">
          <EmployeeAvatar name={ism} avatarUrl={manager.avatar_url} size="md" />
          <span
            aria-hidden
            className={classes(
              'absolute right-0.5 bottom-0.5 size-3.5 rounded-full border-2 border-surface',
              online ? 'animate-pulse bg-success' : 'bg-ink-3',
            )}
          />
        </span>
        <div className="min-w-0 flex-1">
          <RowName onOpen={onOpen}>{ism}</RowName>
          <p className="text-ink-2 text-sm wrap-anywhere">{unbroken(manager.branch_name)}</p>
          <p className="text-ink-3 text-sm">{last_active ? timeAgo(last_active, now) : "Hech qachon faol bo'lmagan"}</p>
          <p className="text-ink-3 text-sm">
            Xodim reytingi:{' '}
            <span className={classes('whitespace-nowrap font-bold', rating.color)}>
              <Award aria-hidden className="inline size-4 -translate-y-px" /> {rating.score}
            </span>
          </p>
        </div>
        <Badge tone={online ? 'success' : 'neutral'}>{online ? 'Online' : 'Offline'}</Badge>
      </div>
      <dl className="grid grid-cols-2 items-end gap-x-4 gap-y-2 md:grid-cols-3 lg:grid-cols-6">
        <ManagerStat
          label="Davomat"
          value={`${attendance_pct}%`}
          detail={`${manager.attendance_days}/${manager.work_days} kun`}
          ink={attendance_pct >= 90 ? 'text-success' : attendance_pct >= 70 ? 'text-warning' : 'text-destructive'}
        />
        <ManagerStat label="Kechikishlar" value={String(late_count)} ink={late_count === 0 ? 'text-success' : 'text-warning'} />
        <ManagerStat label="O'z savdosi" value={fmtSom(manager.sales_total)} detail={`${manager.sales_count} ta`} ink="text-success" />
        <ManagerStat
          label="O'z xarajati"
          value={fmtSom(manager.expenses_total)}
          detail={`${manager.expenses_count} ta`}
          ink="text-warning"
        />
        <ManagerStat label="Filial sof foydasi" value={fmtSom(profit)} ink={profit >= 0 ? 'text-success' : 'text-destructive'} />
        <ManagerStat label="Joriy oylik" value={fmtSom(manager.current_salary)} />
      </dl>
    </div>
  )
}

function ManagerStat({ label, value, detail, ink }: { label: string; value: string; detail?: string; ink?: string }) {
  return (
    <div className="min-w-0">
      <dt className="text-ink-3 text-xs">
        {label}
        {detail && ` · ${detail}`}
      </dt>
      <dd>
        <Figure value={value} size="row" className={ink} />
      </dd>
    </div>
  )
}
