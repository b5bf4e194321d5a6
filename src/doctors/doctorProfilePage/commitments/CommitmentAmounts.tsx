import { fmtSom } from '#/core/numberFormat'
import { classes } from '#/core/ui/classes'
import { MoneyText } from '#/core/ui/MoneyText'
import type { CommitmentView } from '../profileFigures'

type CommitmentAmountsProps = { commitment: Pick<CommitmentView, 'amount' | 'paid' | 'remaining'>; promisedLabel?: string }

/** What was promised, what is paid of it, and what is still owed. */
export function CommitmentAmounts({ commitment, promisedLabel = 'Tayinlangan' }: CommitmentAmountsProps) {
  const { amount, paid, remaining } = commitment
  const figures = [
    { label: promisedLabel, value: amount },
    { label: "To'langan", value: paid, className: 'text-success' },
    { label: 'Qoldiq', value: remaining, className: remaining > 0 ? 'text-warning' : undefined },
  ]
  return (
    <dl className="record-lines mt-0 *:flex-wrap">
      {figures.map(({ label, value, className }) => (
        <div key={label}>
          <dt>{label}</dt>
          <dd className={classes('ml-auto font-bold', className)}>
            <MoneyText text={fmtSom(value)} />
          </dd>
        </div>
      ))}
    </dl>
  )
}
