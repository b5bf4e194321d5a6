import { MapPin, Satellite, Wifi } from 'lucide-react'
import { classes } from '#/core/ui/classes'
import { ProgressBar } from '#/core/ui/ProgressBar'
import { acceptedAccuracyFor, DEFAULT_BUDGET_MS, type FixProgress, GOOD_ACCURACY_M, type PositionMode } from '../capture/freshPosition'

/** What the accuracy so far means for whoever waits. */
export function accuracyHint(accuracy: number | null, mode: PositionMode = 'gps'): { text: string; tone: string } {
  if (accuracy === null) return { text: 'Sun’iy yo‘ldoshlar qidirilmoqda…', tone: 'text-ink-3' }
  if (accuracy <= GOOD_ACCURACY_M) return { text: 'Aniqlik yaxshi', tone: 'text-primary' }
  if (accuracy <= acceptedAccuracyFor({ mode })) return { text: 'Aniqlik yetarli — yaxshilanmoqda', tone: 'text-ink' }
  return { text: 'Aniqlik past — kuchaytirilmoqda', tone: 'text-destructive' }
}

type LocatingOverlayProps = { open: boolean; progress: FixProgress | null; subtitle?: string }

/** Covers the page while "Keldim" looks for the phone's position. */
export function LocatingOverlay({ open, progress, subtitle }: LocatingOverlayProps) {
  if (!open) return null
  const { accuracy = null, mode = 'gps', elapsedMs = 0, budgetMs = DEFAULT_BUDGET_MS } = progress ?? {}
  const elapsed = Math.floor(elapsedMs / 1000)
  const budget = Math.round(budgetMs / 1000)
  const hint = accuracyHint(accuracy, mode)
  const [ModeIcon, modeText] = mode === 'network' ? [Wifi, 'Wi‑Fi / mobil tarmoq orqali'] : [Satellite, 'Sun’iy yo‘ldosh (GPS) orqali']
  return (
    <div role="dialog" aria-modal aria-label="Joylashuv aniqlanmoqda" className="dialog-place grid place-items-center overflow-y-auto p-4">
      <div className="card grid w-full max-w-sm justify-items-center gap-3 p-5 text-center">
        <Radar>
          <MapPin aria-hidden className="size-6 text-primary" />
          <span className="font-bold text-xl">
            {accuracy === null ? (
              '—'
            ) : (
              <>
                ±{Math.round(accuracy)}
                <small className="font-medium text-xs"> m</small>
              </>
            )}
          </span>
        </Radar>
        <div>
          <h2 className="font-bold text-xl">Joylashuv aniqlanmoqda</h2>
          {subtitle && <p className="text-ink-3 text-sm">{subtitle}</p>}
          <p className={classes('mt-1 font-semibold', hint.tone)}>{hint.text}</p>
        </div>
        <span className="badge tone-neutral">
          <ModeIcon aria-hidden className="mr-1 inline size-4" />
          {modeText}
        </span>
        <ProgressBar
          percent={Math.min(100, Math.round((elapsed / budget) * 100))}
          label={`${elapsed} s`}
          end={`${budget} s`}
          className="w-full"
        />
        <p className="text-ink-3 text-sm">
          Bino ichida bo‘lsangiz, oynaga yaqinroq turing. Sozlamalarda «Aniq joylashuv» yoqilgan bo‘lishi kerak.
        </p>
      </div>
    </div>
  )
}

function Radar({ children }: { children: React.ReactNode }) {
  return (
    <div className="relative grid size-40 place-items-center">
      {['inset-0', 'inset-5', 'inset-10'].map((inset) => (
        <span key={inset} className={classes('absolute rounded-full border border-primary/25', inset)} />
      ))}
      <span className="absolute inset-10 animate-breathe rounded-full bg-primary-soft" />
      <span
        className="absolute inset-0 animate-spin rounded-full bg-[conic-gradient(from_0deg,transparent_75%,var(--color-primary-soft))] motion-reduce:hidden"
        style={{ animationDuration: '2.4s' }}
      />
      <span className="relative grid justify-items-center">{children}</span>
    </div>
  )
}
