import { Undo2 } from 'lucide-react'
import { Records } from '#/core/ui/Records'
import { formatBonus } from '../bonusFigures'
import type { MotivationReturn } from '../campaign'
import { useSellers } from '../campaigns/useSellers'

export function ReturnHistory({ returns }: { returns: readonly MotivationReturn[] }) {
  const sellerOf = useSellers()
  if (returns.length === 0) return null
  return (
    <Records
      title={
        <>
          <Undo2 aria-hidden className="mr-1.5 inline size-5 -translate-y-0.5 text-warning" />
          Qaytarishlar tarixi
        </>
      }
      rows={returns}
      card={(entry) => (
        <div className="flex flex-wrap items-center gap-x-3">
          <div className="min-w-0 flex-1 basis-40">
            <p className="font-semibold wrap-anywhere">{sellerOf(entry.employee_id).name}</p>
            <p className="text-ink-3 text-sm wrap-anywhere">
              {entry.sana}
              {entry.reason && ` · ${entry.reason}`}
            </p>
          </div>
          <p className="ml-auto text-right font-semibold">
            <span className="amount block">{formatBonus(entry.returned_quantity)} dona</span>
            <span className="amount block text-sm text-warning">-{formatBonus(entry.returned_bonus)} so'm</span>
          </p>
        </div>
      )}
    />
  )
}
