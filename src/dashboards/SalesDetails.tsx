import { type DayKey, formatDateDmy } from '#/core/days'
import { sumMoney } from '#/core/money'
import { AmountRow } from '#/core/ui/Amount'
import { ANALYSED_FIELDS, registerTotal, type SaleValues } from '#/sales/saleFields'
import { DetailSection, DetailTiles } from './details/DetailTiles'
import { latestRows } from './details/detailRules'

type Sale = SaleValues & { sana: DayKey }

export function SalesDetails({ sales }: { sales: readonly Sale[] }) {
  const tiles = ANALYSED_FIELDS.map(({ column, chartLabel }) => ({ label: chartLabel, value: sumMoney(sales.map((sale) => sale[column])) }))
  return (
    <div className="grid gap-4">
      <DetailSection title="Tafsilot">
        <DetailTiles tiles={tiles} />
      </DetailSection>
      {sales.length > 0 && (
        <DetailSection title="So'nggi yozuvlar">
          <dl>
            {latestRows(sales).map((sale, index) => (
              <AmountRow
                // biome-ignore lint/suspicious/noArrayIndexKey: one day may have several rows, and none keeps a state
                key={index}
                label={formatDateDmy(sale.sana)}
                value={registerTotal(sale)}
                unit="so'm"
              />
            ))}
          </dl>
        </DetailSection>
      )}
    </div>
  )
}
