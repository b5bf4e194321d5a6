import { Card } from '#/core/ui/Card'
import { Records } from '#/core/ui/Records'
import { type Column, showValue } from '#/core/ui/recordColumns'
import { useIsOnPaper } from './useIsOnPaper'

type ReportListProps<Row> = { title: string; rows: readonly Row[]; columns: Column<Row>[]; empty: string }

/** A list that can be printed: the screen draws the rows that are in sight, but paper does not scroll. */
export function ReportList<Row extends { id: string }>({ title, rows, columns, empty }: ReportListProps<Row>) {
  if (!useIsOnPaper() || rows.length === 0) return <Records title={title} rows={rows} columns={columns} empty={empty} />
  const shown = columns.filter(({ only }) => only !== 'cards')
  return (
    <Card className="p-0">
      <h2 className="px-4 py-2.5">{title}</h2>
      <table className="data-table">
        <thead>
          <tr>
            {shown.map(({ label, amount }) => (
              <th key={label} className={amount ? 'amount' : undefined}>
                {label}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {rows.map((row) => (
            <tr key={row.id}>
              {shown.map((column) => (
                <td key={column.label} className={column.amount ? 'amount' : undefined}>
                  {showValue(column, row)}
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </Card>
  )
}
