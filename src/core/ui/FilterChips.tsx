import { type ReactNode, useEffect, useRef } from 'react'
import type { Tone } from './Badge'
import { Chip } from './Chip'
import { classes } from './classes'

export type ChipOption<Value extends string> = {
  value: Value
  label: ReactNode
  /** Stands behind the word. */
  count?: number
  /** The colour of a dot before the word, for a state. */
  tone?: Tone
}

type FilterChipsProps<Value extends string> = {
  /** What is being chosen, for screen readers. */
  label?: string
  value: Value | undefined
  onChange: (value: Value) => void
  /** The choice for everything comes first. */
  options: readonly ChipOption<Value>[]
  /** Stays below the header while the page scrolls: the period of a report. It must stand in the page itself, in no card. */
  sticky?: boolean
  /** Chips of another kind, at the end: a `Chip` that opens a calendar, say. */
  children?: ReactNode
}

/** One row of choices that scrolls sideways. */
export function FilterChips<Value extends string>({ label, value, onChange, options, sticky = false, children }: FilterChipsProps<Value>) {
  const row = useRef<HTMLFieldSetElement>(null)
  // The chosen chip comes to the middle, so that its neighbours can be seen.
  useEffect(() => {
    const chip = row.current?.querySelector<HTMLElement>('[aria-pressed="true"]')
    if (row.current && chip) row.current.scrollLeft = chip.offsetLeft - (row.current.clientWidth - chip.offsetWidth) / 2
  }, [value])

  return (
    <fieldset ref={row} aria-label={label} className={classes('chip-row', sticky && 'chip-row-sticky')}>
      {options.map((option) => (
        <Chip key={option.value} chosen={option.value === value} onClick={() => onChange(option.value)}>
          {option.tone && (
            <span aria-hidden className={classes('size-2 rounded-full', option.value === value ? 'bg-white' : DOTS[option.tone])} />
          )}
          {option.label}
          {option.count !== undefined && <span className="font-normal opacity-80">{option.count}</span>}
        </Chip>
      ))}
      {children}
    </fieldset>
  )
}

const DOTS: Record<Tone, string> = {
  neutral: 'bg-ink-3',
  primary: 'bg-primary',
  success: 'bg-success',
  warning: 'bg-warning',
  destructive: 'bg-destructive',
  gold: 'bg-gold',
  violet: 'bg-violet',
}
