import { Award, TrendingDown } from 'lucide-react'
import { Amount } from '#/core/ui/Amount'
import { Badge } from '#/core/ui/Badge'
import { Card } from '#/core/ui/Card'
import { ProgressBar } from '#/core/ui/ProgressBar'
import { Table } from '#/core/ui/Table'
import type { BranchComparisonRow } from '../directorAnalysis'
import { compactSigned } from './amounts'

const AMOUNT_COLUMNS = ['Daromad', 'Xarajat', 'Foyda', 'Xodimlar', 'Savdo/xodim', 'Davomat']

/** The branches side by side, the highest income first. Needs two of them at least. */
export function BranchComparison({ rows }: { rows: readonly BranchComparisonRow[] }) {
  const [best, worst] = [rows[0], rows.at(-1)]
  const highest = Math.max(1, ...rows.map(({ income }) => income))
  return (
    <Card className="overflow-hidden p-0">
      <h2 className="px-4 pt-3.5 pb-1">Filiallar taqqoslash</h2>
      <Table>
        <thead>
          <tr>
            <th>#</th>
            <th>Filial</th>
            {AMOUNT_COLUMNS.map((label) => (
              <th key={label} className="amount">
                {label}
              </th>
            ))}
            <th>Ulush</th>
          </tr>
        </thead>
        <tbody>
          {rows.map((row, index) => (
            <tr key={row.branchId}>
              <td>
                {row === best ? (
                  <Award aria-label="1" className="size-5 text-gold-ink" />
                ) : row === worst ? (
                  <TrendingDown aria-label={String(index + 1)} className="size-5 text-destructive" />
                ) : (
                  index + 1
                )}
              </td>
              <td className="min-w-28 font-semibold">
                <span className="wrap-break-word block max-w-44">{row.branchName}</span>
              </td>
              <td className="amount">{compactSigned(row.income)}</td>
              <td className="amount">{compactSigned(row.expense)}</td>
              <td className={`amount font-semibold ${row.profit >= 0 ? 'text-success' : 'text-destructive'}`}>
                {compactSigned(row.profit)}
              </td>
              <td className="amount">{row.employeeCount}</td>
              <td className="amount">{compactSigned(row.salesPerEmployee)}</td>
              <td className="amount">
                {row.attendanceCount}/{row.employeeCount}
                {row.lateCount > 0 && (
                  <Badge tone="warning" className="ml-2">
                    {row.lateCount} kech
                  </Badge>
                )}
              </td>
              <td className="min-w-24">
                <ProgressBar percent={(row.income / highest) * 100} className="mt-2" />
              </td>
            </tr>
          ))}
        </tbody>
      </Table>
      <dl className="grid gap-1 border-t px-4 py-3 text-sm">
        <Extreme label="🏆 Eng yaxshi filial" row={best} />
        <Extreme label="⚠️ Eng past filial" row={worst} />
      </dl>
    </Card>
  )
}

function Extreme({ label, row }: { label: string; row?: BranchComparisonRow }) {
  if (!row) return null
  return (
    <div className="flex flex-wrap justify-between gap-x-3">
      <dt className="text-ink-2">{label}</dt>
      <dd className="wrap-anywhere font-semibold">
        {row.branchName} — <Amount value={row.income} unit="so'm" />
      </dd>
    </div>
  )
}
