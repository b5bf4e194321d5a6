import { Check, CloudOff } from 'lucide-react'
import { useEffect } from 'react'
import { Link } from 'react-router'
import type { DayKey } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import type { SalePayload } from '#/core/offline/pendingSales'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { AmountRow } from '#/core/ui/Amount'
import { Button, buttonClasses } from '#/core/ui/Button'
import { Figure } from '#/core/ui/Figure'
import { Tile } from '#/core/ui/ListRow'
import { Loaded } from '#/core/ui/Loaded'
import { sumReturns, useCustomerReturns } from '../customerReturns'
import { SALE_FIELDS, type SaleValues, saleTotal } from '../saleFields'
import { salesMoneyTotal } from '../secondCash'
import { EarlierReturns } from './EarlierReturns'

type EnteredSaleProps = {
  day: DayKey
  branchId: string
  sale: SaleValues
  /** It is on this phone alone, and can still be put right there. */
  unsent?: SalePayload
  onReopen: (sale: SalePayload) => void
  /** What the user has typed while somebody else closed the day. */
  typed: number
}

/** A day takes one sale. Once it is entered there is nothing to type any more: the day shows what it has brought. */
export function EnteredSale({ day, branchId, sale, unsent, onReopen, typed }: EnteredSaleProps) {
  const isForDirector = isDirector(useAuth().profile?.role)
  const returns = useCustomerReturns(branchId, day)
  const unsentReturn = sumReturns(unsent?.customerReturn ? [unsent.customerReturn] : [])
  // Whoever was typing in the last field would see only its end.
  useEffect(() => void window.scrollTo(0, 0), [])
  return (
    <section className="grid gap-4 border-t pt-4">
      <div className="flex items-center gap-3">
        <Tile className={unsent ? 'tone-warning' : 'tone-success'}>{unsent ? <CloudOff /> : <Check />}</Tile>
        <div className="min-w-0">
          <h2>Bu kunning savdosi kiritilgan</h2>
          <p className="text-ink-2 text-sm">
            {unsent ? 'Hali yuborilmagan: internet qaytganda o‘zi ketadi.' : 'Smena yopilgan.'}
            {!unsent && !isForDirector && " Xato yoki yana tushum bo'lsa, direktorga ayting."}
          </p>
        </div>
      </div>
      {typed > 0 && typed !== saleTotal(sale) && <p className="text-warning">Siz yozgan {fmtSom(typed)} bu savdoga kirmagan.</p>}
      <div>
        <p className="text-ink-3 text-sm">Jami savdo aylanmasi</p>
        <Figure value={salesMoneyTotal([sale])} size="hero" />
      </div>
      <dl>
        {SALE_FIELDS.map(({ column, label }) => {
          const amount = Number(sale[column])
          return amount > 0 && <AmountRow key={column} label={column === 'qora_kassa' ? <OffBookLabel /> : label} value={amount} />
        })}
        {unsentReturn > 0 && <AmountRow label="Qaytarib olingan tovar" value={unsentReturn} sign="−" />}
      </dl>
      <Loaded query={returns} waiting={null} failedTitle="Qaytarib olingan tovar o‘qilmadi">
        {(entries) => entries.length > 0 && <EarlierReturns title="Qaytarib olingan tovar" returns={entries} />}
      </Loaded>
      {unsent ? (
        <Button variant="outline" size="small" onClick={() => onReopen(unsent)} className="justify-self-start">
          Tuzatish
        </Button>
      ) : (
        <div className="flex flex-wrap gap-2">
          {isForDirector && (
            <Link
              to={`/sales-history?${new URLSearchParams({ date: day, branch: branchId })}`}
              className={buttonClasses({ variant: 'outline', size: 'small' })}
            >
              Savdoni boshqarish
            </Link>
          )}
          <Link to="/expenses" className={buttonClasses({ variant: 'outline', size: 'small' })}>
            Qaytarish kiritish
          </Link>
        </div>
      )}
    </section>
  )
}

function OffBookLabel() {
  return (
    <>
      Qora kassa
      <span className="block text-sm">aylanmaga kirmaydi</span>
    </>
  )
}
