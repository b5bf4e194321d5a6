import { useQuery } from '@tanstack/react-query'
import { formatDateDmy } from '#/core/days'
import { formatUz } from '#/core/numberFormat'
import { Card } from '#/core/ui/Card'
import { EmptyState } from '#/core/ui/EmptyState'
import { Loaded } from '#/core/ui/Loaded'
import { Table } from '#/core/ui/Table'
import { useIsMobile } from '#/core/viewport'
import { historyIncome, historyTurnover, SALE_FIELDS } from '../saleFields'
import { type SaleWithAuthor, salesHistoryQuery } from './saleQueries'

export function SalesHistory() {
  const history = useQuery(salesHistoryQuery)
  const isMobile = useIsMobile()
  return (
    <Card className="overflow-hidden p-0">
      <h2 className="px-4 pt-4 pb-2">Savdo tarixi</h2>
      <Loaded query={history}>
        {(sales) => {
          if (sales.length === 0) return <EmptyState title="Ma'lumot topilmadi" />
          return isMobile ? sales.map((sale) => <SaleCard key={sale.id} sale={sale} />) : <SalesTable sales={sales} />
        }}
      </Loaded>
    </Card>
  )
}

function SalesTable({ sales }: { sales: SaleWithAuthor[] }) {
  return (
    <Table className="text-sm">
      <thead>
        <tr>
          <th>Xodim</th>
          <th>Sana</th>
          {SALE_FIELDS.map(({ column, heading }) => (
            <th key={column} className="amount">
              {heading}
            </th>
          ))}
          <th className="amount">Daromad</th>
          <th className="amount">Jami aylanma</th>
        </tr>
      </thead>
      <tbody>
        {sales.map((sale) => (
          <tr key={sale.id}>
            <td>{sale.ism}</td>
            <td className="whitespace-nowrap">{formatDateDmy(sale.sana)}</td>
            {SALE_FIELDS.map(({ column }) => (
              <td key={column} className="amount">
                {formatUz(sale[column])}
              </td>
            ))}
            <td className="amount">{formatUz(historyIncome(sale))}</td>
            <td className="amount font-semibold">{formatUz(historyTurnover(sale))}</td>
          </tr>
        ))}
      </tbody>
    </Table>
  )
}

/** Channels that most days do not have; a phone shows them only when they hold something. */
const RARE_COLUMNS: readonly string[] = ['qora_kassa', 'ortiqcha_summa']

function SaleCard({ sale }: { sale: SaleWithAuthor }) {
  const usual = SALE_FIELDS.filter(({ column }) => !RARE_COLUMNS.includes(column))
  const rare = SALE_FIELDS.filter(({ column }) => RARE_COLUMNS.includes(column) && sale[column] > 0)
  return (
    // Out of sight it costs nothing: fifty of them would hold up the typing above.
    <article className="border-t px-4 py-3.5 [contain-intrinsic-size:auto_15.5rem] [content-visibility:auto]">
      <p className="flex justify-between gap-3">
        <span className="min-w-0 font-semibold wrap-anywhere">{sale.ism}</span>
        <span className="whitespace-nowrap text-ink-3 text-sm">📅 {formatDateDmy(sale.sana)}</span>
      </p>
      <dl className="mt-2 grid gap-1.5">
        {[...usual, ...rare].map(({ column, historyLabel }) => (
          <Line key={column} label={historyLabel} amount={sale[column]} />
        ))}
        <div className="mt-1 grid gap-1.5 border-t pt-2 font-semibold">
          <Line label="Daromad" amount={historyIncome(sale)} />
          <Line label="Jami aylanma" amount={historyTurnover(sale)} />
        </div>
      </dl>
    </article>
  )
}

function Line({ label, amount }: { label: string; amount: number }) {
  return (
    <div className="flex justify-between gap-3">
      <dt className="text-ink-2">{label}</dt>
      <dd className="amount">{formatUz(amount)}</dd>
    </div>
  )
}
