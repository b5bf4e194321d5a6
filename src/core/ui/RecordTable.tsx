import { classes } from './classes'
import { RowName } from './RecordCard'
import { RowActions } from './RowActions'
import { type RecordView, showTotal, showValue } from './recordColumns'

type RecordTableProps<Row> = {
  /** Those drawn so far. */
  rows: readonly Row[]
  /** Those that the total counts. */
  all: readonly Row[]
  view: RecordView<Row>
}

/** Head, first column and total stay in sight. */
export function RecordTable<Row extends { id: string | number }>({ rows, all, view }: RecordTableProps<Row>) {
  const { start, actions, onOpen } = view
  const columns = view.columns?.filter((column) => column.only !== 'cards') ?? []
  const hasTotal = columns.some((column) => column.total)
  return (
    <div className="record-table">
      <table className="data-table">
        <thead>
          <tr>
            {columns.map(({ label, amount }) => (
              <th key={label} className={amount ? 'amount' : undefined}>
                {label}
              </th>
            ))}
            {actions && <th className="amount">Amallar</th>}
          </tr>
        </thead>
        <tbody>
          {rows.map((row) => (
            <tr
              key={row.id}
              data-highlight-id={row.id}
              className={onOpen && 'cursor-pointer'}
              // For the pointer alone: the name in the first cell is the button for everybody else.
              onClick={onOpen && (({ target }) => !(target as Element).closest('button, a') && onOpen(row))}
            >
              {columns.map((column, position) => (
                <td key={column.label} className={classes(column.amount && 'amount', column.strong && 'font-semibold')}>
                  {position === 0 ? (
                    <div className="flex items-center gap-3">
                      {start?.(row)}
                      <RowName onOpen={onOpen && (() => onOpen(row))}>{showValue(column, row)}</RowName>
                    </div>
                  ) : column.amount ? (
                    showValue(column, row)
                  ) : (
                    <div>{showValue(column, row)}</div>
                  )}
                </td>
              ))}
              {actions && (
                <td>
                  <RowActions actions={actions(row)} className="-my-2 flex-nowrap" />
                </td>
              )}
            </tr>
          ))}
        </tbody>
        {hasTotal && (
          <tfoot>
            <tr>
              {columns.map((column, position) => (
                <td key={column.label} className={column.amount ? 'amount' : undefined}>
                  {position === 0 && !column.total ? 'Jami' : showTotal(column, all)}
                </td>
              ))}
              {actions && <td />}
            </tr>
          </tfoot>
        )}
      </table>
    </div>
  )
}
