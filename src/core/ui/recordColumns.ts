import type { LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { sumMoney } from '#/core/money'
import { formatUz } from '#/core/numberFormat'
import type { Tone } from './Badge'

export type Column<Row> = {
  label: string
  /** What the row shows here; a number is grouped. Cards leave out what is null. */
  value: (row: Row) => ReactNode
  /** A sum: at the right in tables; on cards a figure with its label, while all others make up the second line. */
  amount?: boolean
  /** What the others lead to. */
  strong?: boolean
  /** For one column of a wide table: it stays in sight at the right edge, as the actions do. With actions it is the last one. */
  stays?: boolean
  /** Below the table: the sum of all rows, or what else is made of them. */
  total?: true | ((rows: readonly Row[]) => ReactNode)
  /** Shown in one of the two forms alone. */
  only?: 'cards' | 'table'
}

export type RowAction = {
  label: string
  /** Without a sign the label stands on the button. */
  icon?: LucideIcon
  onClick: () => void
  destructive?: boolean
  /** Grants what somebody has asked for. */
  agreeing?: boolean
  busy?: boolean
  disabled?: boolean
}

/** What a list shows of each row. */
export type RecordView<Row> = {
  /** The first one names the row. Without columns `card` serves all widths. */
  columns?: readonly Column<Row>[]
  /** Another content of the cards, where columns do not do. */
  card?: (row: Row) => ReactNode
  /** What screen readers call the row on its buttons, where its first column does not tell. */
  name?: (row: Row) => string
  /** Before the name: an avatar or a tile. */
  start?: (row: Row) => ReactNode
  /** The colour of a bar at the left edge, for a state. */
  edge?: (row: Row) => Tone | undefined
  /** Up to two signs stand beside the name, more in a line of their own. */
  actions?: (row: Row) => readonly RowAction[]
  /** Makes the whole row a button. */
  onOpen?: (row: Row) => void
}

/** Some rows that stand below each other; the others come and go on their own. */
export type RecordPart<Row> = { rows: readonly Row[]; view: RecordView<Row>; isKept: boolean }

export function showValue<Row>(column: Column<Row>, row: Row): ReactNode {
  const value = column.value(row)
  return typeof value === 'number' ? formatUz(value) : value
}

export function nameOf<Row>({ name, columns }: RecordView<Row>, row: Row): ReactNode {
  return name ? name(row) : columns?.[0] && showValue(columns[0], row)
}

export function showTotal<Row>({ total, value }: Column<Row>, rows: readonly Row[]): ReactNode {
  if (!total) return null
  const result = total === true ? sumMoney(rows.map(value)) : total(rows)
  return typeof result === 'number' ? formatUz(result) : result
}
