import { ArrowDownLeft, ArrowUpRight } from 'lucide-react'
import { sumMoney } from '#/core/money'
import { fmtSom, formatUz } from '#/core/numberFormat'
import { Badge } from '#/core/ui/Badge'
import { classes } from '#/core/ui/classes'
import { Disclosure } from '#/core/ui/Disclosure'
import { Tile } from '#/core/ui/ListRow'
import { ShowMoreButton } from '#/core/ui/ShowMoreButton'
import { useRenderLimit } from '#/core/ui/useRenderLimit'
import { DEBT_EVENT_NAMES, type DebtEvent, formatDebtDate } from '../loans/debtHistory'
import { LoanSourceBadge } from '../loans/LoanSourceBadge'
import type { MyLoan, MyRepayment } from './myDebtQueries'

type MyDebtEvent = DebtEvent<MyLoan, MyRepayment>

const LINES_AT_FIRST = 40

type DebtPeriodGroupProps = { title: string; lines: readonly MyDebtEvent[]; isOpenAtFirst: boolean }

/** The lines of one period; nothing when there are none. */
export function DebtPeriodGroup({ title, lines, isOpenAtFirst }: DebtPeriodGroupProps) {
  const { visible, remaining, showMore } = useRenderLimit(lines, LINES_AT_FIRST)
  if (lines.length === 0) return null
  const sum = sumMoney(lines.map(({ type, amount }) => (type === 'payment' ? -amount : amount)))
  return (
    <Disclosure
      title={title}
      end={
        <Badge>
          {lines.length} ta · {fmtSom(sum)}
        </Badge>
      }
      isOpenAtFirst={isOpenAtFirst}
    >
      <ul className="-my-3.5">
        {visible.map((line) => (
          <HistoryLine key={line.id} line={line} />
        ))}
      </ul>
      {remaining > 0 && (
        <div className="mt-6 grid">
          <ShowMoreButton remaining={remaining} onClick={showMore} step={LINES_AT_FIRST} />
        </div>
      )}
    </Disclosure>
  )
}

function HistoryLine({ line }: { line: MyDebtEvent }) {
  const isPayment = line.type === 'payment'
  const Icon = isPayment ? ArrowUpRight : ArrowDownLeft
  return (
    <li className="flex items-start gap-3 border-t py-3 first:border-t-0">
      <Tile className={classes('rounded-full!', isPayment ? 'tone-success' : 'tone-destructive')}>
        <Icon />
      </Tile>
      <div className="min-w-0 flex-1">
        <p className={classes('amount font-semibold', isPayment ? 'text-success' : 'text-destructive')}>
          {isPayment ? '−' : '+'}
          {fmtSom(line.amount)}
        </p>
        <p className="text-ink-3 text-sm wrap-anywhere">
          {formatDebtDate(line.date, { withSeconds: true })} · {describe(line)}
        </p>
        {!isPayment && (
          <p className="mt-1 flex flex-wrap items-center justify-between gap-2">
            <LoanSourceBadge loan={line.loan} />
            <LoanState loan={line.loan} />
          </p>
        )}
      </div>
    </li>
  )
}

function describe(line: MyDebtEvent): string {
  if (line.type === 'initial') return DEBT_EVENT_NAMES.initial
  if (line.type === 'payment' && line.payment.source === 'bonus') return ['🧾 Bonus hisobidan', line.note].filter(Boolean).join(' · ')
  return line.note || DEBT_EVENT_NAMES[line.type]
}

function LoanState({ loan }: { loan: MyLoan }) {
  if (loan.status === 'paid') return <Badge tone="success">🟢 Yopilgan</Badge>
  return loan.qoldiq < loan.miqdor ? <Badge tone="warning">Qoldi: {formatUz(loan.qoldiq)}</Badge> : <Badge tone="destructive">Faol</Badge>
}
