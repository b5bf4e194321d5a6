import { useEffect, useRef } from 'react'
import { afterPaint } from './afterPaint'

const BESIDE_THE_PAGE = 'script, [data-radix-focus-guard], [data-radix-popper-content-wrapper]'

/** Stands inside a menu or a list of choices that floats above the page: while it is open, nothing below can take the focus. */
export function HeldFocus() {
  const place = useRef<HTMLSpanElement>(null)
  useEffect(() => {
    let below: Element[] = []
    let isOpen = true
    // The whole page gets new styles by it, which takes a slow phone a moment.
    afterPaint(() => {
      // A closed list of choices is drawn too, outside of the document.
      if (!isOpen || !place.current?.isConnected) return
      below = [...document.body.children].filter((part) => !part.matches(BESIDE_THE_PAGE) && !part.hasAttribute('inert'))
      for (const part of below) part.setAttribute('inert', '')
    })
    return () => {
      isOpen = false
      for (const part of below) part.removeAttribute('inert')
    }
  }, [])
  return <span ref={place} hidden />
}
