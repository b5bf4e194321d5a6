import { type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import { formatUz } from '#/core/numberFormat'
import { classes } from './classes'
import { type FigureParts, figureParts } from './figureParts'
import { Popover, PopoverContent, PopoverTrigger } from './Popover'

const SIZES = { hero: 32, main: 24, card: 20, row: 15, ring: 13 }
/** A figure that would have to be smaller takes its short form. */
const SMALLEST = 15

type FigureProps = {
  /** Money or a count. A text ("12.6%") stands as it is, and what is not there yet reads "...". */
  value: number | string | undefined
  unit?: string
  /** The one that a home is about, the one that leads a page's figures, the one of a card, one among others in a row, or the one inside a `DonutChart`. */
  size?: keyof typeof SIZES
  /** What it shows while it counts up to its value, which decides its size from the start. */
  counted?: number
  /** Shows "••• •••": somebody may be looking over the shoulder. */
  isHidden?: boolean
  className?: string
}

/** Never cut off: it shrinks with its room, then reads "128 mlrd", and a tap shows all digits. */
export function Figure({ value, unit = "so'm", size = 'card', counted, isHidden, className }: FigureProps) {
  const parts = figureParts(value, unit, isHidden)
  const { box, fontSize, isShort, isInButton } = useFit(SIZES[size], parts)
  return (
    <span
      ref={box}
      className={classes(
        parts.digits === '0' && 'quiet-zero',
        'relative block min-w-0 whitespace-nowrap font-bold leading-[1.3] tracking-tight',
        className,
      )}
    >
      <span aria-hidden className="invisible absolute inset-0 overflow-hidden" style={{ fontSize: SIZES[size] }}>
        <Ruler text={parts.digits} />
        {parts.short && <Ruler text={parts.short} />}
      </span>
      <AllDigits parts={parts} isOffered={isShort && !isInButton}>
        {/* The digits stay in the page for screen readers. */}
        <span className={isShort ? 'sr-only' : undefined} style={{ fontSize }}>
          {counted === undefined || isHidden ? parts.digits : formatUz(counted)}
        </span>
        {isShort && <span aria-hidden data-short={parts.short} className="before:content-[attr(data-short)]" style={{ fontSize }} />}
        {parts.unit && (
          <span data-unit className={classes('pl-0.5 font-medium tracking-normal', size === 'hero' ? 'text-[15px]' : 'text-[11px]')}>
            {` ${parts.unit}`}
          </span>
        )}
      </AllDigits>
    </span>
  )
}

const Ruler = ({ text }: { text: string }) => <span data-ruler={text} className="absolute before:content-[attr(data-ruler)]" />

/** Makes a shortened figure a button that shows it in full. */
function AllDigits({ parts, isOffered, children }: { parts: FigureParts; isOffered: boolean; children: ReactNode }) {
  if (!isOffered) return children
  return (
    <Popover>
      <PopoverTrigger className="relative after:absolute after:-inset-x-1 after:-inset-y-3">{children}</PopoverTrigger>
      <PopoverContent aria-label="To'liq summa" className="amount px-4 py-3 font-bold text-lg">
        {parts.digits} {parts.unit}
      </PopoverContent>
    </Popover>
  )
}

/**
 * Measured rather than calculated: phones let their owners choose a wide or a large font. The effect only reads, or the browser would lay
 * out the page once for each of its figures.
 */
function useFit(size: number, { digits, short, unit }: FigureParts) {
  const box = useRef<HTMLSpanElement>(null)
  const [fontSize, setFontSize] = useState(size)
  const [isShort, setIsShort] = useState(false)
  const [isInButton, setIsInButton] = useState(false)

  useLayoutEffect(() => {
    const figure = box.current
    if (!figure) return
    const adapt = () => {
      if (figure.clientWidth === 0) return // not shown on a screen of this width
      const room = figure.clientWidth - 1 - (figure.querySelector<HTMLElement>('[data-unit]')?.offsetWidth ?? 0)
      const [fullSize = size, shortSize] = Array.from(figure.querySelectorAll<HTMLElement>('[data-ruler]'), (ruler) =>
        Math.min(size, (size * room) / ruler.offsetWidth),
      )
      const needsShort = shortSize !== undefined && fullSize < Math.min(size, SMALLEST)
      setIsShort(needsShort)
      setFontSize(needsShort ? shortSize : fullSize)
    }
    adapt()
    setIsInButton(Boolean(figure.closest('button, a')))
    const observer = new ResizeObserver(adapt)
    observer.observe(figure)
    return () => observer.disconnect()
  }, [size, digits, short, unit])

  return { box, fontSize, isShort, isInButton }
}
