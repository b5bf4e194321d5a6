import { LoaderCircle, Mic } from 'lucide-react'
import type { CSSProperties, ReactNode } from 'react'
import { classes } from '#/core/ui/classes'
import type { MicState } from '../panel/conversation'
import { useMicLevel } from './micLevel'
import './mic.css'

const SIZES = {
  lg: { area: 'size-42.5 md:size-50', button: 'size-26 md:size-30', icon: 'size-11' },
  md: { area: 'size-24', button: 'size-17', icon: 'size-7' },
}

type AiMicButtonProps = { mic: MicState; onClick: () => void; size: keyof typeof SIZES }

export function AiMicButton({ mic, onClick, size }: AiMicButtonProps) {
  const isListening = mic === 'listening'
  const isBusy = mic === 'processing'
  const { area, button, icon } = SIZES[size]
  return (
    <div className={classes('relative grid shrink-0 place-items-center', area)}>
      {!isBusy &&
        [0, 1, 2].map((ring) => (
          <span
            key={ring}
            aria-hidden
            data-listening={isListening || undefined}
            className={classes('mic-ring absolute rounded-full border-2 border-gold', button)}
            style={{ '--ring': ring } as CSSProperties}
          />
        ))}
      <LoudButton isListening={isListening}>
        <button
          type="button"
          aria-label={isListening ? "To'xtatish" : 'Gapirish'}
          disabled={isBusy}
          onClick={onClick}
          className={classes(
            'grid place-items-center rounded-full text-white disabled:opacity-70',
            isListening ? 'bg-destructive' : 'bg-primary',
            mic === 'idle' && 'mic-breath',
            button,
          )}
        >
          {isBusy ? <LoaderCircle aria-hidden className={classes('animate-spin', icon)} /> : <Mic aria-hidden className={icon} />}
        </button>
      </LoudButton>
    </div>
  )
}

/** Grows and glows with the voice. */
function LoudButton({ isListening, children }: { isListening: boolean; children: ReactNode }) {
  const level = useMicLevel(isListening)
  const style = isListening ? { scale: 1 + level * 0.16, boxShadow: `0 0 28px rgb(200 162 74 / ${0.45 + level * 0.4})` } : undefined
  return (
    <div className="relative rounded-full transition-[scale] duration-75" style={style}>
      {children}
    </div>
  )
}
