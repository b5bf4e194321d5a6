import { formatUz } from '#/core/numberFormat'
import { Card } from '#/core/ui/Card'
import { type EmployeeDebtGroup, rankDebtors } from './employeeDebts'

type DebtAnalysisProps = { groups: readonly EmployeeDebtGroup[]; nameOf: (userId: string) => string }

/** For the director: who stands out among the employees shown. */
export function DebtAnalysis({ groups, nameOf }: DebtAnalysisProps) {
  const { owing, borrowing, quickest, closedCount } = rankDebtors(groups)
  const lineOf = (userId: string, figure: string): TopLine => ({ userId, name: nameOf(userId), figure })
  return (
    <section className="grid gap-2">
      <h2>Direktor analitikasi</h2>
      <Card className="grid gap-x-6 gap-y-2 py-2.5 text-xs sm:grid-cols-2 lg:grid-cols-4">
        <DebtTopList title="Eng ko'p qarzdorlar" lines={owing.map((group) => lineOf(group.userId, formatUz(group.remaining)))} />
        <DebtTopList title="Eng ko'p qarz olganlar" lines={borrowing.map((group) => lineOf(group.userId, formatUz(group.total)))} />
        <DebtTopList title="Eng tez qaytarganlar" lines={quickest.map(({ userId, days }) => lineOf(userId, `${days} kun`))} />
        <DebtTopList title="Qarzini yopganlar" lines={[{ figure: `${closedCount} nafar xodim` }]} />
      </Card>
    </section>
  )
}

type TopLine = { userId?: string; name?: string; figure: string }

function DebtTopList({ title, lines }: { title: string; lines: readonly TopLine[] }) {
  return (
    <div className="min-w-0">
      <h3 className="font-medium text-ink-3 text-xs">{title}</h3>
      {lines.length === 0 && <p className="text-ink-3">Ma'lumot yo'q</p>}
      <ol>
        {lines.map(({ userId = '', name, figure }, position) => (
          <li key={userId} className="wrap-anywhere">
            {name && `${position + 1}. ${name}: `}
            <span className="amount font-semibold">{figure}</span>
          </li>
        ))}
      </ol>
    </div>
  )
}
