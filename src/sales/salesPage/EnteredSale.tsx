import { Check, CloudOff } from 'lucide-react'
import { useEffect, useRef } from 'react'
import { Link } from 'react-router'
import type { DayKey } from '#/core/days'
import { formatUz } from '#/core/numberFormat'
import type { SalePayload, SaleReturn } from '#/core/offline/pendingSales'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { AmountRow } from '#/core/ui/Amount'
import { Button, buttonClasses } from '#/core/ui/Button'
import { Figure } from '#/core/ui/Figure'
import { Tile } from '#/core/ui/ListRow'
import { Loaded } from '#/core/ui/Loaded'
import { parseReturnAmount, useCustomerReturns } from '../customerReturns'
import { SALE_FIELDS, type SaleValues } from '../saleFields'
import { salesMoneyTotal } from '../secondCash'
import { EarlierReturns } from './EarlierReturns'
import { listUnsaved, type SaleForm } from './saleForm'

const RETURNED = 'Qaytarib olingan tovar'

type EnteredSaleProps = {
  day: DayKey
  branchId: string
  sale: SaleValues
  /** It is on this phone alone, and can still be put right there. */
  unsent?: SalePayload
  unsentReturn?: SaleReturn
  onReopen: (sale: SalePayload) => void
  /** What the user was typing while the day was closed. */
  form: SaleForm
}

/** A day takes one sale. Once it is entered there is nothing to type any more: the day shows what it has brought. */
export function EnteredSale({ day, branchId, sale, unsent, unsentReturn, onReopen, form }: EnteredSaleProps) {
  const isForDirector = isDirector(useAuth().profile?.role)
  const returns = useCustomerReturns(branchId, day)
  // The backend may have it: only its answer got lost.
  const waitingReturn = returns.data?.some(({ id }) => id === unsentReturn?.id) ? undefined : unsentReturn
  const returned = parseReturnAmount(form.customerReturn.summa)
  const isReturnUnsaved = returned > 0 && waitingReturn?.summa !== returned && returns.data?.every(({ summa }) => summa !== returned)
  const unsaved = [...listUnsaved(form, sale), ...(isReturnUnsaved ? [{ label: RETURNED, amount: returned }] : [])]
  return (
    <section className="grid gap-4 border-t pt-4">
      <div className="flex items-center gap-3">
        <Tile className={unsent ? 'tone-warning' : 'tone-success'}>{unsent ? <CloudOff /> : <Check />}</Tile>
        <div className="min-w-0">
          <h2>Bu kunning savdosi kiritilgan</h2>
          <p className="text-ink-2 text-sm">
            {unsent
              ? 'Hali yuborilmagan: internet qaytganda o‘zi ketadi. Sanasi xato bo‘lsa, keyin direktor o‘zgartiradi.'
              : 'Smena yopilgan.'}
            {!unsent && !isForDirector && " Xato yoki yana tushum bo'lsa, direktorga ayting."}
          </p>
        </div>
      </div>
      {unsaved.length > 0 && <Unsaved entries={unsaved} />}
      <div>
        <p className="text-ink-3 text-sm">Jami savdo aylanmasi</p>
        <Figure value={salesMoneyTotal([sale])} size="hero" />
      </div>
      <dl>
        {SALE_FIELDS.filter(({ column }) => Number(sale[column]) > 0).map(({ column, label }) => (
          <AmountRow
            key={column}
            label={<Label text={label} note={column === 'qora_kassa' && 'aylanmaga kirmaydi'} />}
            value={Number(sale[column])}
          />
        ))}
        {waitingReturn && <AmountRow label={<Label text={RETURNED} note="hali yuborilmagan" />} value={waitingReturn.summa} sign="−" />}
      </dl>
      <Loaded query={returns} waiting={null} failedTitle="Qaytarib olingan tovar o‘qilmadi">
        {(entries) => entries.length > 0 && <EarlierReturns title={RETURNED} returns={entries} />}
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

function Unsaved({ entries }: { entries: ReturnType<typeof listUnsaved> }) {
  const notice = useRef<HTMLParagraphElement>(null)
  // Whoever was typing in the last field would not see it.
  useEffect(() => {
    notice.current?.scrollIntoView({ block: 'center' })
  }, [])
  const amounts = entries.map(({ label, amount }) => `${label}\u00a0${formatUz(amount)}`)
  return (
    <p ref={notice} className="text-warning">
      Siz yozgan raqamlar bu savdoga kirmagan: {amounts.join(', ')}.
    </p>
  )
}

function Label({ text, note }: { text: string; note: string | false }) {
  return (
    <>
      {text}
      {note && <span className="block text-sm">{note}</span>}
    </>
  )
}
