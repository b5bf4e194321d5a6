/*
 * Draws the round microphone button with its three rings and shows which state the microphone is
 * in. The state is owned by the caller: a click only calls `onClick`, and the look follows from
 * the `mic` that comes back. While speech is processed, the rings disappear, a spinner replaces
 * the icon and the button takes no clicks. While listening, the inner disc follows the loudness.
 */
import { LoaderCircle, Mic } from 'lucide-react'
import type { CSSProperties, ReactNode } from 'react'
import { classes } from '#/core/ui/classes'
import type { MicState } from '../panel/conversation'
import { useMicLevel } from './micLevel'
import './mic.css'

/** In pixels: where the text is larger, the words need the room. On a short phone the answer needs it. */
const SIZES = {
  lg: { area: 'size-[170px] md:size-[200px]', button: 'size-[104px] md:size-[120px]', icon: 'size-[44px]' },
  md: {
    area: 'size-[96px] [@media(max-height:700px)]:size-[72px]',
    button: 'size-[68px] [@media(max-height:700px)]:size-[56px]',
    icon: 'size-[28px]',
  },
}

type AiMicButtonProps = { mic: MicState; onClick: () => void; size: keyof typeof SIZES }

export function AiMicButton({ mic, onClick, size }: AiMicButtonProps) {
  // On the rings, false is turned into undefined: React would otherwise write the data attribute
  // as "false", and a selector for its mere presence would still match.
  const isListening = mic === 'listening'
  const isBusy = mic === 'processing'
  // The rings take the same `button` classes as the button itself, so both start from one size and
  // must change together.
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
      <button
        type="button"
        aria-label={isListening ? "To'xtatish" : 'Gapirish'}
        disabled={isBusy}
        onClick={onClick}
        className={classes('relative rounded-full disabled:opacity-70', button)}
      >
        <LoudDisc mic={mic}>
          {isBusy ? <LoaderCircle aria-hidden className={classes('animate-spin', icon)} /> : <Mic aria-hidden className={icon} />}
        </LoudDisc>
      </button>
    </div>
  )
}

/** Grows and glows with the voice. The button around it keeps its size, so that nobody misses it. */
function LoudDisc({ mic, children }: { mic: MicState; children: ReactNode }) {
  const isListening = mic === 'listening'
  // Read here and not in the parent, so that a changing level re-renders this disc without the
  // rings and the button.
  const level = useMicLevel(isListening)
  // A level of 0 gives scale 1 and a glow of 0.45; 0.5 gives 1.08 and 0.65. Applied only while
  // listening, so in other states the stylesheet alone decides.
  const loud = { scale: 1 + level * 0.16, boxShadow: `0 0 28px rgb(200 162 74 / ${0.45 + level * 0.4})` }
  return (
    <span
      className={classes(
        'grid size-full place-items-center rounded-full text-white transition-[scale] duration-75',
        isListening ? 'bg-destructive' : 'bg-primary',
        mic === 'idle' && 'mic-breath',
      )}
      style={isListening ? loud : undefined}
    >
      {children}
    </span>
  )
}
