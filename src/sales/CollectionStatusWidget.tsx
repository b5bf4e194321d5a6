import { ArrowRight, Banknote, CircleAlert, CircleCheck, House, type LucideIcon, PiggyBank, Plus, Smartphone } from 'lucide-react'
import { Link } from 'react-router'
import { fmtSom, formatShortAmount } from '#/core/numberFormat'
import { classes } from '#/core/ui/classes'
import { FailedState } from '#/core/ui/FailedState'
import { Figure } from '#/core/ui/Figure'
import {
  type CollectionMoneyKey,
  type CollectionStatus,
  collectionMoneyTypes,
  collectionStatusOf,
  sumStatuses,
} from './collectionStatus/collectionStatus'
import { useCollectionStatusData } from './collectionStatus/useCollectionStatusData'

const ICONS: Record<CollectionMoneyKey, LucideIcon> = {
  naqd: Banknote,
  click: Smartphone,
  qora_kassa: PiggyBank,
  uyga_pul: House,
  ortiqcha_summa: Plus,
}

type CollectionStatusWidgetProps = {
  /** Without it every branch counts. */
  branchId?: string
  /** Shows one kind of money; without it all of them. */
  paymentType?: CollectionMoneyKey
  variant?: 'card' | 'dark'
  className?: string
}

/** How much a branch was to hand over in the last year, how much it has, and what is left. */
export function CollectionStatusWidget({ branchId, paymentType, variant = 'card', className }: CollectionStatusWidgetProps) {
  const { sales, collections, balances } = useCollectionStatusData(branchId)
  const reads = [sales, collections, balances]
  const failed = reads.filter((read) => read.isError && read.data === undefined)
  const dark = variant === 'dark'
  const types = collectionMoneyTypes
    .filter(({ key }) => paymentType === undefined || key === paymentType)
    .map((type) => ({
      ...type,
      status: sales.data && collections.data && balances.data && collectionStatusOf(type, sales.data, collections.data, balances.data),
    }))
  const known = types.flatMap(({ status }) => status ?? [])
  const total = known.length > 0 ? sumStatuses(known) : undefined
  const [single] = paymentType ? types : []

  return (
    <section className={classes('card grid gap-3', dark && 'border-transparent bg-primary-strong text-white', className)}>
      <header className="flex items-center gap-3">
        {single && <TypeIcon type={single.key} color={single.color} />}
        <div className="min-w-0 flex-1">
          <h2>{single ? `Inkassatsiya — ${single.label}` : '💰 Inkassatsiya holati'}</h2>
          <p className={classes('text-sm', dark ? 'text-white/85' : 'text-ink-3')}>
            {single ? 'Topshirilgan / Qolgan' : 'Topshirilgan va qolgan mablag‘lar'}
          </p>
        </div>
        <Link to="/cash-collections" className="flex min-h-11 items-center gap-1 font-semibold text-sm">
          Treasury <ArrowRight aria-hidden className="size-4" />
        </Link>
      </header>
      {failed.length > 0 ? (
        <FailedState
          onRetry={() => {
            for (const read of failed) void read.refetch()
          }}
          busy={failed.some((read) => read.isFetching)}
        />
      ) : (
        <>
          {single && (
            <div>
              <Bar percent={total?.share} color={single.color} />
              <p className="mt-1 flex flex-wrap justify-between gap-x-3 text-xs">
                <span>{total ? `${total.share.toFixed(1)}% topshirilgan` : '…'}</span>
                <span>Jami: {total ? formatShortAmount(total.expected) : '…'}</span>
              </p>
            </div>
          )}
          <Totals total={total} dark={dark} />
          {!single && (
            <>
              <Bar percent={total?.share} />
              <div className="tiles lg:tiles-5">
                {types.map(({ key, label, color, status }) => (
                  <div key={key} className={classes('rounded-field px-3 py-2.5', dark ? 'bg-white/8' : 'bg-sunken')}>
                    <p className="flex items-center gap-2 font-semibold text-sm">
                      <TypeIcon type={key} color={color} />
                      <span className="min-w-0 flex-1 wrap-anywhere">{label}</span>
                    </p>
                    <p className="my-1.5 flex items-center gap-1 text-sm">
                      <span className="mr-auto">Qolgan</span>
                      {status?.remaining === 0 && status.expected > 0 && (
                        <CircleCheck role="img" aria-label="Topshirilgan" className={classes('size-4.5', inks(dark).success)} />
                      )}
                      <strong className={status && inks(dark)[status.remaining > 0 ? 'danger' : 'success']}>
                        {status ? formatShortAmount(status.remaining) : '…'}
                      </strong>
                    </p>
                    <Bar percent={status?.share} color={color} />
                  </div>
                ))}
              </div>
            </>
          )}
        </>
      )}
    </section>
  )
}

function Totals({ total, dark }: { total?: CollectionStatus; dark: boolean }) {
  const isLeft = total !== undefined && total.remaining > 0
  return (
    <div className="tiles sm:tiles-3">
      <CollectionStat label="Kutilgan" value={total?.expected} dark={dark} />
      <CollectionStat label="Topshirilgan" value={total?.handedOver} tone="success" icon={CircleCheck} dark={dark} />
      <CollectionStat
        label="Qolgan"
        value={total?.remaining}
        tone={total && (isLeft ? 'danger' : 'success')}
        icon={isLeft ? CircleAlert : CircleCheck}
        dark={dark}
      />
    </div>
  )
}

type CollectionStatProps = {
  label: string
  /** Absent until it is known: no sign says anything then. */
  value?: number
  tone?: 'neutral' | 'success' | 'danger'
  icon?: LucideIcon
  dark: boolean
}

export function CollectionStat({ label, value, tone = 'neutral', icon: Icon, dark }: CollectionStatProps) {
  const text = value === undefined ? undefined : fmtSom(value)
  return (
    <div title={text} className={classes('rounded-field px-3 py-2.5', dark ? 'bg-white/8' : 'bg-sunken')}>
      <p className="flex min-h-4.5 items-center justify-between gap-2 text-xs">
        {label}
        {Icon && value !== undefined && <Icon aria-hidden className={classes('size-4.5', inks(dark)[tone])} />}
      </p>
      <Figure value={text} className={inks(dark)[tone]} />
    </div>
  )
}

const inks = (dark: boolean) =>
  dark
    ? { neutral: '', success: 'text-[#9be5c8]', danger: 'text-[#f9bcc3]' }
    : { neutral: '', success: 'text-success', danger: 'text-destructive' }

function TypeIcon({ type, color }: { type: CollectionMoneyKey; color: string }) {
  const Icon = ICONS[type]
  return (
    <span aria-hidden className="grid size-8 shrink-0 place-items-center rounded-lg" style={{ color, backgroundColor: `${color}26` }}>
      <Icon className="size-4.5" />
    </span>
  )
}

function Bar({ percent = 0, color }: { percent?: number; color?: string }) {
  return (
    <div aria-hidden className="h-1.5 overflow-hidden rounded-full bg-edge/25">
      <div className="h-full rounded-full bg-success" style={{ width: `${percent}%`, backgroundColor: color }} />
    </div>
  )
}
