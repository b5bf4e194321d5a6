import type { Database } from '#/core/backend/database'
import { formatDateDmy } from '#/core/days'
import { sumMoney } from '#/core/money'
import { AmountRow } from '#/core/ui/Amount'
import { DetailSection, DetailTiles } from './details/DetailTiles'
import { latestRows } from './details/detailRules'

const CHANNELS = [
  { field: 'naxt', label: 'Bank naqt puli' },
  { field: 'humo', label: 'Humo' },
  { field: 'uzkard', label: 'Uzcard' },
  { field: 'click', label: 'Click' },
  { field: 'qora_kassa', label: 'Qora kassa' },
  { field: 'uyga_pul', label: 'Ikkinchi kassa' },
] as const

type Sale = Pick<Database['public']['Tables']['sales']['Row'], (typeof CHANNELS)[number]['field'] | 'sana'>

export function SalesDetails({ sales }: { sales: readonly Sale[] }) {
  const tiles = CHANNELS.map(({ field, label }) => ({ label, value: sumMoney(sales.map((sale) => sale[field])) }))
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
                value={sumMoney([sale.naxt, sale.humo, sale.uzkard, sale.click])}
                unit="so'm"
              />
            ))}
          </dl>
        </DetailSection>
      )}
    </div>
  )
}
