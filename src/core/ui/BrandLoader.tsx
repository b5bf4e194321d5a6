/*
 * Shows that something is loading: a ring of dots turns around the logo, which stands still, and
 * the whole is a polite status for screen readers.
 */
import { classes } from './classes'
import { Logo } from './Logo'

/**
 * Dots stand 30° apart, and their opacity climbs from 0.15 to 0.15 + 11 × 0.07 = 0.92, so the
 * densest leads the turn and the others fade behind it.
 */
const DOTS = Array.from({ length: 12 }, (_, index) => index)

export function BrandLoader({ size = 72, label, className }: { size?: number; label?: string; className?: string }) {
  return (
    <div
      role="status"
      aria-live="polite"
      aria-label={label ?? 'Yuklanmoqda'}
      className={classes('grid justify-items-center gap-3', className)}
    >
      <div className="relative grid place-items-center" style={{ width: size, height: size }}>
        <div aria-hidden className="absolute inset-0 animate-[spin_2.4s_linear_infinite]">
          {DOTS.map((dot) => (
            <span key={dot} className="absolute inset-0" style={{ rotate: `${dot * 30}deg`, opacity: 0.15 + dot * 0.07 }}>
              <span className="mx-auto block size-[6%] rounded-full bg-primary" />
            </span>
          ))}
        </div>
        <Logo size={size * 0.6} />
      </div>
      {label && <span className="text-sm text-ink-3">{label}</span>}
    </div>
  )
}
