import { useQuery } from '@tanstack/react-query'
import { formatDateDmy } from '#/core/days'
import { OldFigures } from '#/core/ui/OldFigures'
import { Records } from '#/core/ui/Records'
import type { Column } from '#/core/ui/recordColumns'
import { historyIncome, historyTurnover, SALE_FIELDS, type SaleColumn } from '../saleFields'
import { type SaleWithAuthor, salesHistoryQuery } from './saleQueries'

/** Channels that most days do not have: a card shows them last, and only when they hold something. */
const RARE_COLUMNS: readonly SaleColumn[] = ['qora_kassa', 'ortiqcha_summa']
const isRare = ({ column }: { column: SaleColumn }) => RARE_COLUMNS.includes(column)

const COLUMNS: Column<SaleWithAuthor>[] = [
  { label: 'Xodim', value: (sale) => sale.ism },
  { label: 'Sana', value: (sale) => formatDateDmy(sale.sana), only: 'table' },
  { label: 'Sana', value: (sale) => `📅 ${formatDateDmy(sale.sana)}`, only: 'cards' },
  ...SALE_FIELDS.map(({ column, heading }) => amountColumn({ label: heading, value: (sale) => sale[column], only: 'table' })),
  ...[...SALE_FIELDS.filter((field) => !isRare(field)), ...SALE_FIELDS.filter(isRare)].map((field) =>
    amountColumn({
      label: field.historyLabel,
      value: (sale) => (isRare(field) && sale[field.column] <= 0 ? null : sale[field.column]),
      only: 'cards',
    }),
  ),
  amountColumn({ label: 'Daromad', value: historyIncome, strong: true }),
  amountColumn({ label: 'Jami aylanma', value: historyTurnover, strong: true, stays: true }),
]

function amountColumn(column: Column<SaleWithAuthor>): Column<SaleWithAuthor> {
  return { ...column, amount: true }
}

export function SalesHistory() {
  const query = useQuery(salesHistoryQuery)
  return (
    <>
      {query.data && <OldFigures heads={['sales']} />}
      <Records
        title="Savdo tarixi"
        end={<span className="text-ink-3 text-sm">Jami aylanma qora kassa bilan</span>}
        query={query}
        columns={COLUMNS}
        first={10}
      />
    </>
  )
}
