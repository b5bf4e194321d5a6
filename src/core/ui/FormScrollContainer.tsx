import { type ComponentProps, useEffect, useRef } from 'react'
import { classes } from '#/core/ui/classes'
import { followFields } from '#/core/ui/followFields'
import { useKeyboardInset } from '#/core/ui/useKeyboardInset'

const EDGE_PX = 16

type FormScrollContainerProps = ComponentProps<'div'> & {
  /** Room below the last field, in px. */
  extraPadding?: number
  /** "internal": it fills what height is left and scrolls by itself; "page": the page scrolls. */
  scrollMode?: 'internal' | 'page'
}

/** The fields of a form, always above the keyboard. Enter leads from one to the next; in the last one it sends the form. */
export function FormScrollContainer({ extraPadding = 24, scrollMode = 'internal', className, style, ...props }: FormScrollContainerProps) {
  const container = useRef<HTMLDivElement>(null)
  const bottom = useKeyboardInset() + extraPadding
  useEffect(() => (container.current ? followFields(container.current) : undefined), [])

  return (
    <div
      {...props}
      ref={container}
      className={classes(scrollMode === 'internal' && 'min-h-0 flex-1 overflow-y-auto overscroll-contain', className)}
      style={{ ...style, paddingBottom: bottom, scrollPaddingTop: EDGE_PX, scrollPaddingBottom: bottom + EDGE_PX }}
    />
  )
}
