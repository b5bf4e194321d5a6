import { useQuery } from '@tanstack/react-query'
import { periodStart } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import { joinReads } from '#/core/query/joinReads'
import type { StaffPay } from '#/core/session/staffPay'
import { Badge } from '#/core/ui/Badge'
import { Card } from '#/core/ui/Card'
import { EmployeeAvatar } from '#/core/ui/EmployeeAvatar'
import { EmptyState } from '#/core/ui/EmptyState'
import { Figure } from '#/core/ui/Figure'
import { Loaded } from '#/core/ui/Loaded'
import { TileSkeletons } from '#/core/ui/TileSkeletons'
import { useToday } from '#/core/useToday'
import { staffKpi } from './profileFigures'
import { branchAttendanceQuery, branchEmployeesQuery, branchSalesQuery } from './profileQueries'

export function StaffTab({ branchId }: { branchId: string }) {
  const today = useToday()
  const employees = useQuery(branchEmployeesQuery(branchId))
  const attendance = useQuery(branchAttendanceQuery(branchId))
  const sales = useQuery(branchSalesQuery(branchId, { from: periodStart('month', today), to: today }))
  return (
    <Loaded query={joinReads({ employees, attendance, sales })} waiting={<TileSkeletons count={4} />}>
      {(read) => {
        const staff = staffKpi(read.employees, read.attendance, read.sales)
        const [best] = staff
        if (!best) {
          return (
            <Card>
              <EmptyState title="Xodim yo'q" />
            </Card>
          )
        }
        return (
          <>
            {best.monthSales > 0 && (
              <Card className="tone-gold flex items-center gap-3">
                <EmployeeAvatar name={best.ism} avatarUrl={best.avatar_url} />
                <div className="min-w-0">
                  <p className="text-sm">Oyning eng yaxshi xodimi</p>
                  <p className="font-semibold text-ink wrap-anywhere">{best.ism}</p>
                  <p className="amount text-ink-2 text-sm">Savdo: {fmtSom(best.monthSales)}</p>
                </div>
              </Card>
            )}
            <p className="text-ink-3 text-xs">KPI va oy savdosi savdoni kim kiritganiga qarab hisoblanadi</p>
            {staff.map((employee) => (
              <EmployeeCard key={employee.id} employee={employee} />
            ))}
          </>
        )
      }}
    </Loaded>
  )
}

type EmployeeCardProps = {
  employee: {
    ism: string
    avatar_url: string | null
    role: string
    kpi: number
    attPct: number
    monthSales: number
    pay: StaffPay | undefined
    debt: number
  }
}

function EmployeeCard({ employee }: EmployeeCardProps) {
  const { ism, avatar_url, role, kpi, attPct, monthSales, pay, debt } = employee
  const figures: [string, string][] = [
    ['Davomat', `${attPct}%`],
    ['Oy savdosi', fmtSom(monthSales)],
    ['Maosh', pay ? fmtSom(pay.baza_maosh) : '—'],
    ['Qarz', fmtSom(debt)],
  ]
  return (
    <Card className="grid gap-3">
      <div className="flex items-center gap-3">
        <EmployeeAvatar name={ism} avatarUrl={avatar_url} />
        <div className="flex min-w-0 flex-1 flex-wrap items-center gap-x-3 gap-y-1">
          <div className="min-w-0 flex-1 basis-32">
            <h2 className="text-base wrap-anywhere">{ism}</h2>
            <p className="text-ink-3 text-sm first-letter:uppercase">{role}</p>
          </div>
          <Badge tone={kpi >= 70 ? 'primary' : kpi >= 40 ? 'neutral' : 'destructive'}>KPI {kpi}</Badge>
        </div>
      </div>
      <dl className="grid grid-cols-2 gap-x-4 gap-y-2">
        {figures.map(([label, value]) => (
          <div key={label} className="min-w-0">
            <dt className="text-ink-3 text-xs">{label}</dt>
            <dd>
              <Figure size="row" value={value} />
            </dd>
          </div>
        ))}
      </dl>
    </Card>
  )
}
