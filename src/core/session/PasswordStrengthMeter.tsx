import { Check, Circle } from 'lucide-react'
import { classes } from '#/core/ui/classes'
import { evaluatePassword, type PasswordCheck, type PasswordContext, type PasswordMode } from './passwords'

const BAR_CLASSES = ['bg-destructive', 'bg-destructive', 'bg-gold', 'bg-success', 'bg-[#2f9c76]']
const TEXT_CLASSES = ['text-destructive', 'text-destructive', 'text-warning', 'text-success', 'text-[#0a5a40]']

type PasswordStrengthMeterProps = { password: string; context?: PasswordContext; mode?: PasswordMode; className?: string }

export function PasswordStrengthMeter({ password, context, mode, className }: PasswordStrengthMeterProps) {
  const { score, label, checks, tips } = evaluatePassword(password, context, mode)
  const lit = password ? Math.max(1, score) : 0
  return (
    <div className={classes('grid gap-3 rounded-card bg-sunken p-4 text-sm', className)}>
      <p className="flex justify-between font-medium text-ink-2">
        Parol kuchi
        <span className={classes('font-semibold', password && TEXT_CLASSES[score])}>{password ? label : '—'}</span>
      </p>
      <div
        role="progressbar"
        aria-label="Parol kuchi"
        aria-valuemin={0}
        aria-valuemax={4}
        aria-valuenow={lit}
        className="grid grid-cols-4 gap-1.5"
      >
        {[1, 2, 3, 4].map((bar) => (
          <span key={bar} className={classes('h-1.5 rounded-full', bar <= lit ? BAR_CLASSES[score] : 'bg-line')} />
        ))}
      </div>
      <ul className="grid gap-1.5 sm:grid-cols-2">
        {checks.map((check) => (
          <CheckRow key={check.id} {...check} />
        ))}
      </ul>
      <ul className="grid list-disc gap-1 border-t pt-3 pl-4 text-ink-3">
        {tips.map((tip) => (
          <li key={tip}>{tip}</li>
        ))}
      </ul>
    </div>
  )
}

function CheckRow({ label, ok, required }: PasswordCheck) {
  const Icon = ok ? Check : Circle
  return (
    <li className={classes('flex items-center gap-2', ok ? 'text-success' : required ? 'text-ink' : 'text-ink-3')}>
      <Icon aria-hidden size={14} strokeWidth={ok ? 3 : 2} className="shrink-0" />
      <span>
        {label}
        {!required && ' · tavsiya'}
      </span>
    </li>
  )
}
