import type { MouseEvent } from 'react'
import { useLocation, useNavigate } from 'react-router'
import { usePageState } from './usePageState'

/**
 * The entry of a menu that is marked. A tapped one lights up first, and only then its page is drawn: that takes a slow phone most of a
 * second, and who sees no answer taps again.
 */
export function useTappedEntry() {
  const { pathname } = useLocation()
  const navigate = useNavigate()
  const [tapped, setTapped] = usePageState<string | undefined>(undefined)

  /** For the `onClick` of a link. */
  function follow(event: MouseEvent, path: string, onLeave?: () => void) {
    if (event.metaKey || event.ctrlKey || event.shiftKey) return // the browser opens another tab
    event.preventDefault()
    setTapped(path)
    afterPaint(() => {
      onLeave?.()
      navigate(path, { replace: path === pathname })
    })
  }
  return { marked: tapped ?? pathname, follow }
}

const afterPaint = (task: () => void) => void requestAnimationFrame(() => setTimeout(task))
