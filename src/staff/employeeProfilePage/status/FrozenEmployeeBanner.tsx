import { Snowflake } from 'lucide-react'
import { classes } from '#/core/ui/classes'
import './FrozenEmployeeBanner.css'

const TEXTS = {
  frozen: { title: 'MUZLATILGAN XODIM', text: 'Direktor ruxsat bermaguncha ushbu profil faol emas.' },
  archived: { title: 'ARXIVLANGAN XODIM', text: "Xodim arxivda saqlanmoqda. Barcha tarix ko'rish uchun mavjud." },
}

const FLAKES = Array.from({ length: 8 }, (_, i) => ({
  left: `${(i * 13 + 5) % 95}%`,
  fontSize: 8 + (i % 4) * 4,
  animationDelay: `${i * 0.4}s`,
  animationDuration: `${5 + (i % 3)}s`,
}))

/** Tells everybody who opens the profile that nobody works under it. */
export function FrozenEmployeeBanner({ variant, reason }: { variant: keyof typeof TEXTS; reason: string | null }) {
  const isFrozen = variant === 'frozen'
  return (
    <div
      role="note"
      className={classes(
        'relative overflow-hidden rounded-card p-4 text-white',
        isFrozen ? 'bg-linear-to-br from-primary-strong to-teal' : 'bg-ink-2',
      )}
    >
      {isFrozen &&
        FLAKES.map((style) => (
          <span key={style.left} aria-hidden className="frozen-flake" style={style}>
            ❄
          </span>
        ))}
      <div className="relative flex items-start gap-3">
        <span aria-hidden className="grid size-11 shrink-0 place-items-center rounded-xl bg-white/20 text-xl">
          {isFrozen ? <Snowflake className="size-6 animate-[spin_12s_linear_infinite]" /> : '📦'}
        </span>
        <div className="min-w-0 wrap-anywhere">
          <p className="font-bold">{TEXTS[variant].title}</p>
          <p className="text-sm">{TEXTS[variant].text}</p>
          {reason && <p className="mt-1 text-sm">Sabab: {reason}</p>}
        </div>
      </div>
    </div>
  )
}
