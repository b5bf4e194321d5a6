import { useEffect, useRef } from 'react'

const BESIDE_THE_PAGE = 'script, [data-radix-focus-guard], [data-radix-popper-content-wrapper]'

/** Stands inside a menu or a list of choices that floats above the page: while it is open, nothing below can take the focus. */
export function HeldFocus() {
  const place = useRef<HTMLSpanElement>(null)
  useEffect(() => {
    // A closed list of choices is drawn too, outside of the document.
    if (!place.current?.isConnected) return
    const below = [...document.body.children].filter((part) => !part.matches(BESIDE_THE_PAGE) && !part.hasAttribute('inert'))
    for (const part of below) part.setAttribute('inert', '')
    return () => {
      for (const part of below) part.removeAttribute('inert')
    }
  }, [])
  return <span ref={place} hidden />
}
