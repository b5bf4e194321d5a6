import { fmtSom } from '#/core/numberFormat'
import { classes } from '#/core/ui/classes'
import type { PaymentSource } from '#/sales/paymentPermissions'
import type { PaymentBalances } from './paymentBalances'

/** The second cash is the branch's till, so it has no card of its own. */
export const SUPPLIER_PAYMENT_SOURCE_CARDS = [
  {
    source: 'branch',
    emoji: '🏦',
    label: 'Filial kassasi',
    hint: 'Filial kassasidan ayriladi',
    help: "To'lov tanlangan filial kassasidan (filialning ikkinchi kassasidan) ayriladi.",
  },
  {
    source: 'click',
    emoji: '💳',
    label: 'Click',
    hint: 'Filial Click pulidan ayriladi',
    help: "To'lov tanlangan filialning Click yig'indisidan ayriladi.",
  },
  {
    source: 'director',
    emoji: '💰',
    label: 'Direktor',
    hint: "Filial puliga ta'sir qilmaydi",
    help: "Direktor mablag'idan to'lov — filial kassasi va Clickka ta'sir qilmaydi.",
  },
] as const

type PaymentSourcePickerProps = {
  value: PaymentSource
  onChange: (source: PaymentSource) => void
  allowed: readonly PaymentSource[]
  balances?: PaymentBalances
}

export function PaymentSourcePicker({ value, onChange, allowed, balances }: PaymentSourcePickerProps) {
  return (
    <fieldset className="min-w-0">
      <legend className="label mb-2">
        To'lov manbai <span className="text-destructive">*</span>
      </legend>
      <div className="grid grid-cols-2 gap-2">
        {SUPPLIER_PAYMENT_SOURCE_CARDS.filter(({ source }) => allowed.includes(source)).map(({ source, emoji, label, hint }) => {
          const balance = source === 'director' ? null : balances?.[source]
          return (
            <button
              key={source}
              type="button"
              aria-pressed={source === value}
              onClick={() => onChange(source)}
              className={classes(
                'grid content-start gap-0.5 rounded-field border p-3 text-left',
                source === value && 'border-primary bg-primary-soft outline-1 outline-primary',
              )}
            >
              <span className="font-semibold">
                {emoji} {label}
              </span>
              <span className="text-ink-2 text-sm">{hint}</span>
              {balance != null && (
                <span className={classes('font-semibold text-sm', balance > 0 ? 'text-success' : 'text-destructive')}>
                  Qoldiq: <span className="amount">{fmtSom(balance)}</span>
                </span>
              )}
            </button>
          )
        })}
      </div>
    </fieldset>
  )
}
