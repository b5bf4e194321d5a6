import { useEffect } from 'react'
import { useLocation } from 'react-router'

/** Who uses keys or a screen reader goes on at the page's title. */
export function focusPage() {
  const page = document.querySelector('main')
  const start = page?.querySelector('h1') ?? page
  if (!start) return
  start.tabIndex = -1
  start.focus({ preventScroll: true })
}

/** Stands behind a page: the focus leaves the menu that led there. */
export function PageArrival() {
  return <Arrival key={useLocation().pathname} />
}

/** The first page leaves it to the browser, whose tab key then begins at the top. */
let isFirst = true

function Arrival() {
  useEffect(() => {
    if (isFirst) {
      isFirst = false
      return
    }
    // A field of the page may have it already, and a menu that slides away hands it over itself.
    if (!document.activeElement?.closest('main *, [role$="dialog"]')) focusPage()
  }, [])
  return null
}
