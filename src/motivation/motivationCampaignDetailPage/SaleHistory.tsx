import { useQueryClient } from '@tanstack/react-query'
import { Undo2 } from 'lucide-react'
import { useState } from 'react'
import { refreshHeads } from '#/core/query/queryKeys'
import { Records } from '#/core/ui/Records'
import { type BonusRows, formatBonus, netBonus, netUnits, returnedBonus, returnedUnits, rowsBySale } from '../bonusFigures'
import type { MotivationReturn, MotivationSale } from '../campaign'
import { useSellers } from '../campaigns/useSellers'
import { ReturnBySaleDialog, type ReturnedSale } from '../returns/ReturnBySaleDialog'

type SaleHistoryProps = { medicineName: string; rows: BonusRows<MotivationSale, MotivationReturn> }

/** Every sale with what came back of it, the newest first. */
export function SaleHistory({ medicineName, rows }: SaleHistoryProps) {
  const sellerOf = useSellers()
  const client = useQueryClient()
  const [returned, setReturned] = useState<ReturnedSale>()
  return (
    <>
      <Records
        title="Sotuv tarixi"
        empty="Sotuvlar yo'q"
        first={10}
        rows={rowsBySale(rows).map((own) => ({ id: own.sale.id, ...own }))}
        name={({ sale }) => `${sellerOf(sale.employee_id).name} ${sale.sana}`}
        card={({ sale, ...own }) => (
          <div className="flex flex-wrap items-center gap-x-3">
            <div className="min-w-0 flex-1 basis-40">
              <p className="font-semibold wrap-anywhere">{sellerOf(sale.employee_id).name}</p>
              <p className="text-ink-3 text-sm">
                {sale.sana} · {formatBonus(sale.quantity)} dona
                {returnedUnits(own) > 0 && ` · qaytdi: ${formatBonus(returnedUnits(own))}`}
              </p>
            </div>
            <p className="ml-auto text-right font-semibold">
              <span className="amount block text-gold-ink">+{formatBonus(netBonus(own))}</span>
              {returnedBonus(own) > 0 && <span className="amount block text-sm text-warning">-{formatBonus(returnedBonus(own))}</span>}
            </p>
          </div>
        )}
        actions={({ sale, ...own }) => {
          const entry = {
            ...sale,
            already_returned: returnedUnits(own),
            medicine_name: medicineName,
            seller: sellerOf(sale.employee_id).name,
          }
          return netUnits(own) > 0 ? [{ label: 'Qaytarib keldi', icon: Undo2, onClick: () => setReturned(entry) }] : []
        }}
      />
      <ReturnBySaleDialog
        open={returned !== undefined}
        onOpenChange={() => setReturned(undefined)}
        sale={returned}
        onDone={() => void refreshHeads(client, 'motivation')}
      />
    </>
  )
}
