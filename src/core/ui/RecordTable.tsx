import type { ReactNode } from 'react'
import { classes } from './classes'
import { followCutColumns } from './cutColumns'
import { RowActions } from './RowActions'
import { RowName } from './RowName'
import { type Column, nameOf, type RecordPart, type RecordView, showTotal, showValue } from './recordColumns'
import { useRoom } from './useRoom'

type RecordTableProps<Row> = {
  /** Those that the total counts. */
  rows: readonly Row[]
  view: RecordView<Row>
  /** `RecordTableRows`. */
  children: ReactNode
}

const USUAL_HEIGHT = 53

const columnsOf = <Row,>({ columns = [] }: RecordView<Row>) => columns.filter((column) => column.only !== 'cards')

const placeOf = <Row,>({ amount, stays }: Column<Row>) => classes(amount && 'amount', stays && 'stays')

/** Head, first column and total stay in sight, and at the right edge the actions and a column that is marked so. */
export function RecordTable<Row>({ rows, view, children }: RecordTableProps<Row>) {
  const columns = columnsOf(view)
  const hasTotal = columns.some((column) => column.total)
  return (
    <div ref={followCutColumns} tabIndex={view.onOpen || view.actions ? undefined : 0} className="record-table">
      <table className="data-table">
        <thead>
          <tr>
            {columns.map((column) => (
              <th key={column.label} className={placeOf(column)}>
                {column.label}
              </th>
            ))}
            {view.actions && <th className="amount stays">Amallar</th>}
          </tr>
        </thead>
        {children}
        {hasTotal && (
          <tfoot>
            <tr>
              {columns.map((column, position) => (
                <td key={column.label} className={placeOf(column)}>
                  {position === 0 && !column.total ? 'Jami' : showTotal(column, rows)}
                </td>
              ))}
              {view.actions && <td className="stays" />}
            </tr>
          </tfoot>
        )}
      </table>
    </div>
  )
}

/** Some of the rows. */
export function RecordTableRows<Row extends { id: string | number }>({ rows, view, isKept }: RecordPart<Row>) {
  const { part, room } = useRoom<HTMLTableSectionElement>(rows.length, USUAL_HEIGHT, isKept)
  const { start, actions, onOpen } = view
  const columns = columnsOf(view)
  return (
    <tbody ref={part}>
      {room === undefined &&
        rows.map((row) => (
          <tr
            key={row.id}
            data-highlight-id={row.id}
            className={onOpen && 'cursor-pointer'}
            // For the pointer alone: the name in the first cell is the button for everybody else.
            onClick={onOpen && (({ target }) => !(target as Element).closest('button, a') && onOpen(row))}
          >
            {columns.map((column, position) => (
              <td key={column.label} className={classes(placeOf(column), column.strong && 'font-semibold')}>
                {position === 0 ? (
                  // Beside a picture the name keeps its room.
                  <div className={classes('flex items-center gap-3', start && 'max-w-44')}>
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
              <td className="stays">
                <RowActions of={nameOf(view, row)} actions={actions(row)} className="-my-2 -mr-2 ml-auto w-max" />
              </td>
            )}
          </tr>
        ))}
      {room !== undefined && (
        <tr style={{ height: room }}>
          <td />
        </tr>
      )}
    </tbody>
  )
}
