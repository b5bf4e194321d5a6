import { fmtSom, formatUz } from '#/core/numberFormat'
import { BarChart } from '#/core/ui/BarChart'
import { Card } from '#/core/ui/Card'
import { EmployeeAvatar } from '#/core/ui/EmployeeAvatar'
import { ListRow } from '#/core/ui/ListRow'
import type { ManagerOverview } from './managersOverview'

const PLACES = 5

type Ranking = { title: string; by: (manager: ManagerOverview) => number; show: (value: number) => string }

const RANKINGS: Ranking[] = [
  { title: "🏆 Eng yuqori savdo (o'zi kiritgan)", by: ({ sales_total }) => sales_total, show: fmtSom },
  { title: '⭐ Eng yuqori reyting', by: ({ rating }) => rating.score, show: String },
  { title: '💰 Eng yuqori foyda (filial)', by: ({ profit }) => profit, show: fmtSom },
  { title: '✅ Eng yaxshi davomat', by: ({ attendance_pct }) => attendance_pct, show: (percent) => `${percent}%` },
]

export function ManagersAnalytics({ managers }: { managers: readonly ManagerOverview[] }) {
  return (
    <div className="grid grid-cols-1 gap-3 md:grid-cols-2">
      <Card className="grid grid-cols-1 gap-3 md:col-span-full">
        <h2>Menejerlar taqqoslamasi (joriy oy)</h2>
        {managers.length === 0 ? (
          <p className="py-8 text-center text-ink-3">Ma'lumot yo'q</p>
        ) : (
          <BarChart
            labels={managers.map(({ ism }) => ism.trim().split(/\s+/)[0] ?? '')}
            series={[
              { name: "O'z savdosi", values: managers.map(({ sales_total }) => sales_total) },
              { name: "O'z xarajati", values: managers.map(({ expenses_total }) => expenses_total) },
              { name: 'Filial foydasi', values: managers.map(({ profit }) => profit) },
            ]}
            formatAxis={(value) => `${formatUz(Math.round(value / 1000))}k`}
            height={200}
          />
        )}
      </Card>
      {RANKINGS.map((ranking) => (
        <ManagersTopList key={ranking.title} managers={managers} {...ranking} />
      ))}
    </div>
  )
}

function ManagersTopList({ managers, title, by, show }: Ranking & { managers: readonly ManagerOverview[] }) {
  const best = managers.toSorted((a, b) => by(b) - by(a)).slice(0, PLACES)
  return (
    <Card className="p-0">
      <h2 className="border-b px-4 py-2.5">{title}</h2>
      {best.length === 0 && <p className="py-6 text-center text-ink-3">Bo'sh</p>}
      {best.map((manager, place) => (
        <ListRow
          key={manager.id}
          title={manager.ism}
          detail={manager.branch_name}
          start={
            <>
              <span className="w-4 text-center font-bold text-ink-3">{place + 1}</span>
              <EmployeeAvatar name={manager.ism} avatarUrl={manager.avatar_url} />
            </>
          }
          end={<span className="amount">{show(by(manager))}</span>}
        />
      ))}
    </Card>
  )
}
