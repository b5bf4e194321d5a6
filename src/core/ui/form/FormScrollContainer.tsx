import { type ComponentProps, useEffect, useRef } from 'react'
import { classes } from '#/core/ui/classes'
import { useKeyboardInset } from '#/core/ui/useKeyboardInset'
import { type FieldRules, followFields, scrollToField } from './followFields'

const EDGE_PX = 16
const SCROLL_DELAY_MS = 280
const SCROLL_PAUSE_MS = 350
/** A form that opens with a field in focus must not jump. */
const QUIET_START_MS = 400 + SCROLL_DELAY_MS

type FormScrollContainerProps = ComponentProps<'div'> & {
  /** Room below the last field, in px. */
  extraPadding?: number
  /** "internal": it fills what height is left and scrolls by itself; "page": the page scrolls. */
  scrollMode?: 'internal' | 'page'
}

/** Holds the fields of a form and keeps them above the keyboard. Enter leads to the next one; in the last it is the form's own. */
export function FormScrollContainer({ extraPadding = 24, scrollMode = 'internal', className, style, ...props }: FormScrollContainerProps) {
  const container = useRef<HTMLDivElement>(null)
  const bottom = useKeyboardInset() + extraPadding
  useEffect(() => (container.current ? followFields(container.current, formRules()) : undefined), [])

  return (
    <div
      {...props}
      ref={container}
      className={classes(scrollMode === 'internal' && 'min-h-0 flex-1 overflow-y-auto overscroll-contain', className)}
      style={{ ...style, paddingBottom: bottom, scrollPaddingTop: EDGE_PX, scrollPaddingBottom: bottom + EDGE_PX }}
    />
  )
}

function formRules(): FieldRules {
  let restsUntil = performance.now() + QUIET_START_MS
  return {
    // The kit's own choice lists are buttons with this role; in a form they hide a select that is not for people.
    fields: 'input, textarea, select:not([aria-hidden]), [role="combobox"]',
    hasOwnHint: (field) => field.hasAttribute('enterkeyhint'),
    scrollDelayMs: SCROLL_DELAY_MS,
    show(field) {
      if (performance.now() < restsUntil || isWellInSight(field)) return
      restsUntil = performance.now() + SCROLL_PAUSE_MS
      scrollToField(field, 'nearest')
    },
  }
}

/** Below the header with its label, and high enough to stay visible when the keyboard shows its suggestions. */
function isWellInSight(field: Element): boolean {
  const { top, bottom } = field.getBoundingClientRect()
  const covered = Number.parseFloat(getComputedStyle(document.documentElement).scrollPaddingTop) || EDGE_PX
  return top > covered && bottom < 0.65 * (window.visualViewport?.height ?? window.innerHeight)
}
