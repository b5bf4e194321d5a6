import { formatUz } from '#/core/numberFormat'
import { Card } from '#/core/ui/Card'
import { type EmployeeDebtGroup, rankDebtors } from './employeeDebts'

type DebtAnalysisProps = { groups: readonly EmployeeDebtGroup[]; nameOf: (userId: string) => string }

/** For the director: who stands out among the employees shown. */
export function DebtAnalysis({ groups, nameOf }: DebtAnalysisProps) {
  const { owing, borrowing, quickest, closedCount } = rankDebtors(groups)
  return (
    <section className="grid gap-2">
      <h2>Direktor analitikasi</h2>
      <div className="grid grid-cols-2 gap-2 lg:grid-cols-4">
        <DebtTopList
          title="Eng ko'p qarzdorlar"
          lines={owing.map(({ userId, remaining }) => `${nameOf(userId)}: ${formatUz(remaining)}`)}
        />
        <DebtTopList title="Eng ko'p qarz olganlar" lines={borrowing.map(({ userId, total }) => `${nameOf(userId)}: ${formatUz(total)}`)} />
        <DebtTopList title="Eng tez qaytarganlar" lines={quickest.map(({ userId, days }) => `${nameOf(userId)}: ${days} kun`)} />
        <DebtTopList title="Qarzini yopganlar" lines={[`${closedCount} nafar xodim`]} />
      </div>
    </section>
  )
}

function DebtTopList({ title, lines }: { title: string; lines: readonly string[] }) {
  return (
    <Card className="p-3">
      <h3 className="text-sm">{title}</h3>
      {lines.length === 0 && <p className="mt-1 text-ink-3 text-sm">Ma'lumot yo'q</p>}
      <ol className="mt-1 grid gap-1 text-sm">
        {lines.map((line, position) => (
          <li key={line} className="wrap-anywhere">
            {position + 1}. {line}
          </li>
        ))}
      </ol>
    </Card>
  )
}
