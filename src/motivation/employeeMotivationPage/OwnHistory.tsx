import { Undo2 } from 'lucide-react'
import type { ReactNode } from 'react'
import { formatDateDmy } from '#/core/days'
import { Button } from '#/core/ui/Button'
import { Records } from '#/core/ui/Records'
import { formatBonus } from '../bonusFigures'
import type { MotivationPayout, MotivationReturn } from '../campaign'
import type { ReturnedSale } from '../returns/ReturnBySaleDialog'
import type { ReturnableSale } from './ownFigures'

const SALES_SHOWN = 8
const ENTRIES_SHOWN = 10

type Names = ReadonlyMap<string, string>

type ReturnableSalesProps = { sales: readonly ReturnableSale[]; medicines: Names; onReturn: (sale: ReturnedSale) => void }

export function ReturnableSales({ sales, medicines, onReturn }: ReturnableSalesProps) {
  return (
    <Records
      title="Mening sotuvlarim"
      empty="Qaytarish mumkin bo'lgan sotuvlar yo'q"
      rows={sales.slice(0, SALES_SHOWN)}
      card={(sale) => (
        <Entry
          title={medicines.get(sale.campaign_id) ?? 'Motiv'}
          detail={`${formatDateDmy(sale.sana)} · ${formatBonus(sale.returnable)} dona qaytarish mumkin`}
          end={
            <>
              <span className="amount text-gold-ink">+{formatBonus(sale.net_bonus)}</span>
              <Button
                variant="outline"
                size="small"
                aria-label={`Qaytarib keldi: ${medicines.get(sale.campaign_id)}, ${formatDateDmy(sale.sana)}`}
                onClick={() => onReturn({ ...sale, medicine_name: medicines.get(sale.campaign_id) })}
              >
                <Undo2 aria-hidden /> Qaytarib keldi
              </Button>
            </>
          }
        />
      )}
    />
  )
}

export function OwnReturns({ returns, medicines }: { returns: readonly MotivationReturn[]; medicines: Names }) {
  if (returns.length === 0) return null
  return (
    <Records
      title="Qaytarishlar tarixi"
      rows={returns.slice(0, ENTRIES_SHOWN)}
      card={(entry) => (
        <Entry
          title={medicines.get(entry.campaign_id) ?? '—'}
          detail={[formatDateDmy(entry.sana), entry.reason].filter(Boolean).join(' · ')}
          end={
            <>
              <span className="amount">{formatBonus(entry.returned_quantity)} dona</span>
              <span className="amount text-warning">-{formatBonus(entry.returned_bonus)}</span>
            </>
          }
        />
      )}
    />
  )
}

export function OwnPayouts({ payouts }: { payouts: readonly MotivationPayout[] }) {
  if (payouts.length === 0) return null
  return (
    <Records
      title="To'lovlar tarixi"
      rows={payouts.slice(0, ENTRIES_SHOWN)}
      card={(payout) => (
        <Entry
          title={formatDateDmy(payout.sana)}
          detail={payout.note}
          end={<span className="amount text-success">+{formatBonus(payout.amount)}</span>}
        />
      )}
    />
  )
}

function Entry({ title, detail, end }: { title: string; detail: string | null; end: ReactNode }) {
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-2">
      <div className="min-w-0 flex-1 basis-40">
        <p className="font-semibold wrap-anywhere">{title}</p>
        {detail && <p className="text-ink-3 text-sm wrap-anywhere">{detail}</p>}
      </div>
      <div className="ml-auto flex flex-wrap items-center justify-end gap-x-3 gap-y-1 font-semibold">{end}</div>
    </div>
  )
}
