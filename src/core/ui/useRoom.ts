import { startTransition, useEffect, useRef, useState } from 'react'

/** How far out of sight rows are drawn, so that a quick finger does not see them come. */
const MARGIN_PX = 900

/**
 * For a part of a long list: while it is far out of sight it has no rows, only `room` for them, so that thousands cost no more
 * than some dozens. `isKept` draws it wherever it is.
 */
export function useRoom<Part extends HTMLElement>(rows: number, usualRowHeight: number, isKept: boolean) {
  const part = useRef<Part>(null)
  const [isNear, setIsNear] = useState(isKept)
  const [rowHeight, setRowHeight] = useState(usualRowHeight)

  useEffect(() => {
    const element = part.current
    if (!element) return
    const table = element.closest('table')
    const observer = new IntersectionObserver(
      ([entry]) => {
        if (!entry || (!entry.isIntersecting && element.contains(document.activeElement))) return
        const drawn = element.querySelectorAll(':scope > [data-highlight-id]').length
        if (!entry.isIntersecting && drawn > 0) {
          setRowHeight(entry.boundingClientRect.height / drawn)
          if (table) keepColumnWidths(table)
        }
        startTransition(() => setIsNear(entry.isIntersecting)) // never holds up the finger
      },
      { root: table?.parentElement, rootMargin: `${MARGIN_PX}px 0px` },
    )
    observer.observe(element)
    return () => observer.disconnect()
  }, [])

  return { part, room: isNear || isKept ? undefined : rows * rowHeight }
}

/** They follow the rows that are drawn, and would jump while one scrolls. */
function keepColumnWidths(table: HTMLTableElement) {
  for (const heading of table.tHead?.rows[0]?.cells ?? []) heading.style.minWidth = `${heading.offsetWidth}px`
}
