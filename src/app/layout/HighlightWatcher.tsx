import { useEffect } from 'react'
import { useLocation, useNavigate } from 'react-router'

const LOOK_EVERY_MS = 150
const MOST_LOOKS = 21
const PULSE_MS = 2400
const MOST_SCROLLS = 5
/** Room for the header, the bottom menu and the bar above it. */
const EDGE_PX = 140

/** Serves every page of the layout: its rows only carry `data-highlight-id`. */
export function HighlightWatcher() {
  useHighlightScroll()
  return null
}

/** Scrolls to the row that "?highlight=" names, marks it for a moment and takes the parameter out of the address. */
function useHighlightScroll() {
  const { pathname, search } = useLocation()
  const navigate = useNavigate()

  useEffect(() => {
    const params = new URLSearchParams(search)
    const id = params.get('highlight')
    if (!id) return
    let looks = 0
    const timer = setInterval(() => {
      const row = document.querySelector(`[data-highlight-id="${CSS.escape(id)}"]`)
      looks += 1
      if (row || looks === MOST_LOOKS) clearInterval(timer)
      if (!row) return
      scrollToRow(row)
      row.classList.add('highlight-pulse')
      setTimeout(() => row.classList.remove('highlight-pulse'), PULSE_MS)
      params.delete('highlight')
      // A slow phone draws late what the page has just written there: its place on it.
      navigate({ pathname, search: params.toString() }, { replace: true, state: window.history.state?.usr })
    }, LOOK_EVERY_MS)
    return () => clearInterval(timer)
  }, [pathname, search, navigate])
}

/** A long list draws its rows on the way, which moves those below them: after each arrival it is corrected. */
function scrollToRow(row: Element) {
  let scrolls = 0
  const follow = () => {
    const { top, bottom } = row.getBoundingClientRect()
    const isInSight = top >= EDGE_PX && bottom <= window.innerHeight - EDGE_PX
    scrolls += 1
    if (isInSight || scrolls > MOST_SCROLLS) document.removeEventListener('scrollend', follow, true)
    else row.scrollIntoView({ behavior: scrolls === 1 ? 'smooth' : 'auto', block: 'center' })
  }
  document.addEventListener('scrollend', follow, true)
  follow()
}
