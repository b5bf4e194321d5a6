import { type MouseEvent, useRef } from 'react'
import { useLocation, useNavigate } from 'react-router'
import { afterPaint } from '#/core/ui/afterPaint'
import { usePageState } from './usePageState'

/**
 * The entry of a menu that is marked. A tapped one lights up first, and only then its page is drawn: that takes a slow phone most of a
 * second, and who sees no answer taps again.
 */
export function useTappedEntry() {
  const { pathname } = useLocation()
  const navigate = useNavigate()
  const [tapped, setTapped] = usePageState<string | undefined>(undefined)
  const pressed = useRef<string>(undefined)

  /** For the `onPointerDown` of a link in a menu that does not scroll: the finger sees its answer before it has left the glass. */
  function press(path: string) {
    pressed.current = path
    setTapped(path)
    const ended = new AbortController()
    const release = () => {
      ended.abort()
      // The click comes right behind, unless the finger has slid away.
      setTimeout(() => pressed.current === path && setTapped(undefined), CLICK_COMES_MS)
    }
    for (const end of ['pointerup', 'pointercancel']) addEventListener(end, release, { signal: ended.signal })
  }

  /** For the `onClick` of a link. */
  function follow(event: MouseEvent, path: string, onLeave?: () => void) {
    if (event.metaKey || event.ctrlKey || event.shiftKey) return // the browser opens another tab
    event.preventDefault()
    pressed.current = undefined
    setTapped(path)
    afterPaint(() => {
      onLeave?.()
      navigate(path, { replace: path === pathname })
    })
  }
  return { marked: tapped ?? pathname, press, follow }
}

const CLICK_COMES_MS = 300
