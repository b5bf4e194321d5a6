import { useQuery } from '@tanstack/react-query'
import { Check } from 'lucide-react'
import { Link } from 'react-router'
import type { DayKey } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { AmountRow } from '#/core/ui/Amount'
import { buttonClasses } from '#/core/ui/Button'
import { Figure } from '#/core/ui/Figure'
import { Tile } from '#/core/ui/ListRow'
import { Loaded } from '#/core/ui/Loaded'
import { Skeleton } from '#/core/ui/Skeleton'
import { sumReturns, useCustomerReturns } from '../customerReturns'
import { SALE_FIELDS, type SaleValues } from '../saleFields'
import { salesMoneyTotal } from '../secondCash'
import { EarlierReturns } from './EarlierReturns'
import { daySaleQuery } from './saleQueries'

type StoredSaleProps = {
  day: DayKey
  branchId: string
  /** What the user has typed while somebody else closed the day. */
  typed: number
}

/** A day takes one sale. Once it stands there is nothing to type any more: the day shows what it has brought. */
export function StoredSale({ day, branchId, typed }: StoredSaleProps) {
  const isForDirector = isDirector(useAuth().profile?.role)
  const sale = useQuery(daySaleQuery(branchId, day))
  const { data: returns = [] } = useCustomerReturns(branchId, day)
  return (
    <section className="grid gap-3 border-t pt-4">
      <div className="flex items-center gap-3">
        <Tile className="tone-success">
          <Check />
        </Tile>
        <div className="min-w-0">
          <h2>Bu kunning savdosi kiritilgan</h2>
          <p className="text-ink-2 text-sm">
            Smena yopilgan. {typed > 0 && `Siz yozgan ${fmtSom(typed)} saqlanmadi. `}
            {!isForDirector && "Xato yoki yana tushum bo'lsa, direktorga ayting."}
          </p>
        </div>
      </div>
      <Loaded query={sale} waiting={<Skeleton className="h-72" />}>
        {(stored) => stored && <Takings sale={stored} returned={sumReturns(returns)} />}
      </Loaded>
      {returns.length > 0 && <EarlierReturns returns={returns} />}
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
    </section>
  )
}

function Takings({ sale, returned }: { sale: SaleValues; returned: number }) {
  return (
    <>
      <div>
        <p className="text-ink-3 text-sm">Jami savdo aylanmasi</p>
        <Figure value={salesMoneyTotal([sale])} size="hero" />
      </div>
      <dl>
        {SALE_FIELDS.map(({ column, label }) => {
          const amount = Number(sale[column])
          const isOffBook = column === 'qora_kassa'
          return amount > 0 && <AmountRow key={column} label={isOffBook ? `${label} (aylanmaga kirmaydi)` : label} value={amount} />
        })}
        {returned > 0 && <AmountRow label="Qaytarib olingan tovar" value={returned} sign="−" />}
      </dl>
    </>
  )
}
