import { Check } from 'lucide-react'
import { type CSSProperties, useEffect, useEffectEvent } from 'react'
import { createPortal } from 'react-dom'
import './SuccessOverlay.css'

const COLOURS = ['primary', 'gold', 'success', 'destructive', 'teal', 'violet']
const PIECES = Array.from({ length: 14 }, (_, index) => ({
  '--angle': `${(index / 14) * 360}deg`,
  '--distance': `${[120, 150, 180][index % 3]}px`,
  backgroundColor: `var(--color-${COLOURS[index % COLOURS.length]})`,
  animationDelay: `${index * 18}ms`,
}))

type SuccessOverlayProps = { open: boolean; message?: string; onClose: () => void; durationMs?: number }

/** Says over the whole screen that something important is saved, and closes itself. */
export function SuccessOverlay({ open, message = "🎉 Savdo ma'lumotlari saqlandi", onClose, durationMs = 1700 }: SuccessOverlayProps) {
  const close = useEffectEvent(onClose)
  useEffect(() => {
    if (!open) return
    navigator.vibrate?.([8, 40, 12])
    const timer = setTimeout(close, durationMs)
    return () => clearTimeout(timer)
  }, [open, durationMs])

  return createPortal(
    <div role="status">
      {open && (
        <div className="fixed inset-0 z-60 grid animate-fade-in place-items-center bg-ink/45 p-6">
          <div className="relative grid max-w-sm animate-pop-in justify-items-center gap-4 rounded-sheet bg-surface px-8 py-7 text-center shadow-raised">
            {PIECES.map((piece) => (
              <span key={piece['--angle']} aria-hidden className="confetti" style={piece as CSSProperties} />
            ))}
            <span className="grid size-16 place-items-center rounded-full bg-success-soft text-success">
              <Check aria-hidden className="success-check size-9" strokeWidth={3} />
            </span>
            <p className="font-semibold text-lg">{message}</p>
          </div>
        </div>
      )}
    </div>,
    document.body,
  )
}
