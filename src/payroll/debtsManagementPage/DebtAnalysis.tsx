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
      <div className="grid grid-cols-[repeat(auto-fit,minmax(9.5rem,1fr))] gap-2">
        <DebtTopList title="Eng ko'p qarzdorlar" lines={owing.map((group) => lineOf(group.userId, formatUz(group.remaining)))} />
        <DebtTopList title="Eng ko'p qarz olganlar" lines={borrowing.map((group) => lineOf(group.userId, formatUz(group.total)))} />
        <DebtTopList title="Eng tez qaytarganlar" lines={quickest.map(({ userId, days }) => lineOf(userId, `${days} kun`))} />
        <DebtTopList title="Qarzini yopganlar" lines={[{ figure: `${closedCount} nafar xodim` }]} />
      </div>
    </section>
  )
}

type TopLine = { userId?: string; name?: string; figure: string }

function DebtTopList({ title, lines }: { title: string; lines: readonly TopLine[] }) {
  return (
    <Card className="p-3">
      <h3 className="text-sm">{title}</h3>
      {lines.length === 0 && <p className="mt-1 text-ink-3 text-sm">Ma'lumot yo'q</p>}
      <ol className="mt-1 grid gap-1 text-sm">
        {lines.map(({ userId = '', name, figure }, position) => (
          <li key={userId} className="wrap-anywhere">
            {position + 1}. {name && `${name}: `}
            <span className="amount">{figure}</span>
          </li>
        ))}
      </ol>
    </Card>
  )
}
