import { Fragment, type ReactNode } from 'react'
import type { Tone } from './Badge'
import { classes } from './classes'
import { RowActions } from './RowActions'
import { RowName } from './RowName'
import { type Column, nameOf, type RecordPart, type RecordView, showValue } from './recordColumns'
import { useRoom } from './useRoom'

const EDGES: Record<Tone, string> = {
  neutral: 'before:bg-line',
  primary: 'before:bg-primary',
  success: 'before:bg-success',
  warning: 'before:bg-warning',
  destructive: 'before:bg-destructive',
  gold: 'before:bg-gold',
  violet: 'before:bg-violet',
}

const MOST_COLUMNS = 3
const USUAL_HEIGHT = 130

/** Some of the cards, one below the other. */
export function RecordCards<Row extends { id: string | number }>({ rows, view, isKept }: RecordPart<Row>) {
  const { part, room } = useRoom<HTMLUListElement>(rows.length, USUAL_HEIGHT, isKept)
  return (
    <ul ref={part} style={{ height: room }}>
      {room === undefined && rows.map((row) => <RecordCard key={row.id} id={row.id} row={row} view={view} />)}
    </ul>
  )
}

/** Name and second line, then its amounts side by side, or below each other when they are many. */
function RecordCard<Row>({ id, row, view }: { id: string | number; row: Row; view: RecordView<Row> }) {
  const { columns = [], card, start, edge, actions, onOpen } = view
  const tone = edge?.(row)
  const buttons = actions?.(row) ?? []
  const areBeside = buttons.length <= 2 && buttons.every((button) => button.icon)
  const [name, ...others] = columns.filter((column) => column.only !== 'table')
  const shown = others.map((column) => ({ column, value: showValue(column, row) })).filter(({ value }) => value !== null && value !== '')
  // Without its label a dash tells nothing.
  const details = shown.filter(({ column, value }) => !column.amount && value !== '—')
  const amounts = shown.filter(({ column }) => column.amount)

  return (
    <li data-highlight-id={id} className={classes('record', tone && classes('record-edge', EDGES[tone]))}>
      <div className="flex items-start gap-3">
        {start?.(row)}
        <div className="min-w-0 flex-1">
          {card ? (
            card(row)
          ) : (
            <>
              <RowName onOpen={onOpen && (() => onOpen(row))}>{name && showValue(name, row)}</RowName>
              {details.length > 0 && (
                <p className="text-ink-3 text-sm wrap-anywhere">
                  {details.map(({ column, value }, position) => (
                    <Fragment key={column.label}>
                      {position > 0 && ' · '}
                      <span className="inline-block">{value}</span>
                    </Fragment>
                  ))}
                </p>
              )}
            </>
          )}
        </div>
        {areBeside && <RowActions of={nameOf(view, row)} actions={buttons} className="-my-2 -mr-3" />}
      </div>
      {!card && amounts.length > 0 && <Amounts amounts={amounts} />}
      {!areBeside && (
        <RowActions
          of={nameOf(view, row)}
          actions={buttons}
          className={classes('mt-2 justify-between gap-x-2 md:justify-start', buttons.some(({ icon }) => icon) && 'border-t pt-1')}
        />
      )}
    </li>
  )
}

function Amounts<Row>({ amounts }: { amounts: { column: Column<Row>; value: ReactNode }[] }) {
  const areLines = amounts.length > MOST_COLUMNS
  return (
    <dl className={areLines ? 'record-lines' : 'record-amounts'}>
      {amounts.map(({ column, value }) => (
        <div key={column.label} className={column.strong ? 'record-strong' : undefined}>
          <dt>{column.label}</dt>
          <dd>{value}</dd>
        </div>
      ))}
    </dl>
  )
}
