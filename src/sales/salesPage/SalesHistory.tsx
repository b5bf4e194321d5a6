import { useQuery } from '@tanstack/react-query'
import { formatDateDmy } from '#/core/days'
import { formatUz } from '#/core/numberFormat'
import { OldFigures } from '#/core/ui/OldFigures'
import { Records } from '#/core/ui/Records'
import type { Column } from '#/core/ui/recordColumns'
import { historyIncome, historyTurnover, SALE_FIELDS, type SaleColumn } from '../saleFields'
import { type SaleWithAuthor, salesHistoryQuery } from './saleQueries'

const COLUMNS: Column<SaleWithAuthor>[] = [
  { label: 'Xodim', value: (sale) => sale.ism },
  { label: 'Sana', value: (sale) => formatDateDmy(sale.sana) },
  ...SALE_FIELDS.map(({ column, heading }) => amountColumn(heading, (sale) => sale[column])),
  { ...amountColumn('Daromad', historyIncome), strong: true },
  { ...amountColumn('Jami aylanma', historyTurnover), strong: true, stays: true },
]

function amountColumn(label: string, value: (sale: SaleWithAuthor) => number): Column<SaleWithAuthor> {
  return { label, value, amount: true }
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
        card={(sale) => <SaleCard sale={sale} />}
        first={10}
      />
    </>
  )
}

/** Channels that most days do not have: a card shows them last, and only when they hold something. */
const RARE_COLUMNS: readonly SaleColumn[] = ['qora_kassa', 'ortiqcha_summa']
const isRare = ({ column }: { column: SaleColumn }) => RARE_COLUMNS.includes(column)
const CARD_FIELDS = [...SALE_FIELDS.filter((field) => !isRare(field)), ...SALE_FIELDS.filter(isRare)]

function SaleCard({ sale }: { sale: SaleWithAuthor }) {
  return (
    <>
      <p className="flex flex-wrap items-baseline justify-between gap-x-3">
        <span className="font-semibold wrap-anywhere">{sale.ism}</span>
        <span className="text-ink-3 text-sm">📅 {formatDateDmy(sale.sana)}</span>
      </p>
      <dl className="mt-2 flex max-w-xl flex-wrap gap-x-4 gap-y-1 whitespace-nowrap text-ink-2 text-sm">
        {CARD_FIELDS.filter((field) => !isRare(field) || sale[field.column] > 0).map(({ column, historyLabel }) => (
          <div key={column} className="flex grow basis-[calc(50%-0.5rem)] justify-between gap-x-2">
            <dt className="text-ink-3">{historyLabel}</dt>
            <dd className="amount">{formatUz(sale[column])}</dd>
          </div>
        ))}
      </dl>
      <dl className="record-amounts font-bold">
        <div>
          <dt>Daromad</dt>
          <dd>{formatUz(historyIncome(sale))}</dd>
        </div>
        <div>
          <dt>Jami aylanma</dt>
          <dd className="text-lg">{formatUz(historyTurnover(sale))}</dd>
        </div>
      </dl>
    </>
  )
}
