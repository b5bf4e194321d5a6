import { ChevronDown } from 'lucide-react'
import { useState } from 'react'
import type { DayKey } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import { useAuth } from '#/core/session/useAuth'
import { classes } from '#/core/ui/classes'
import { Loaded } from '#/core/ui/Loaded'
import { CustomerReturnFields, type CustomerReturnValue } from '../CustomerReturnFields'
import { parseReturnAmount, sumReturns, useCustomerReturns } from '../customerReturns'
import { EarlierReturns } from './EarlierReturns'

type CustomerReturnSectionProps = {
  branchId: string
  day: DayKey
  value: CustomerReturnValue
  onChange: (value: CustomerReturnValue) => void
}

/** What customers brought back that day. Closed at first, as most days have none; what comes from elsewhere than its fields opens it. */
export function CustomerReturnSection({ branchId, day, value, onChange }: CustomerReturnSectionProps) {
  const { user } = useAuth()
  const isFilled = Object.values(value).some(Boolean)
  const [isOpen, setIsOpen] = useState(isFilled)
  const [wasFilled, setWasFilled] = useState(isFilled)
  if (isFilled !== wasFilled) {
    setWasFilled(isFilled)
    if (isFilled) setIsOpen(true)
  }
  const earlier = useCustomerReturns(branchId, day)
  const sum = sumReturns([...(earlier.data ?? []), { summa: parseReturnAmount(value.summa) }])

  return (
    <section className="rounded-field border">
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
        className="flex min-h-12 w-full items-center gap-2.5 px-3.5 text-left"
      >
        <span className="flex-1 font-medium">Qaytarib olingan tovar</span>
        {sum > 0 && <span className="amount font-semibold text-destructive">−{fmtSom(sum)}</span>}
        <ChevronDown aria-hidden className={classes('size-5 text-ink-3 transition-transform', isOpen && 'rotate-180')} />
      </button>
      {isOpen && (
        <div className="grid gap-4 border-t p-3.5">
          <Loaded query={earlier} failedTitle="Shu kun oldin kiritilganlar o‘qilmadi">
            {(returns) => returns.length > 0 && <EarlierReturns title="Shu kun oldin kiritilgan" returns={returns} />}
          </Loaded>
          <CustomerReturnFields
            value={{ ...value, employee_id: value.employee_id || (user?.id ?? '') }}
            onChange={onChange}
            branchId={branchId}
          />
          <p className="text-ink-3 text-sm">
            Summa bo‘sh bo‘lsa hech narsa yozilmaydi. Summa ikkinchi kassadan chiqim, qoldiqqa qo‘shiladi.
          </p>
        </div>
      )}
    </section>
  )
}
