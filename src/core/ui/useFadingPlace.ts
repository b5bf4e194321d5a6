import { useLayoutEffect, useRef } from 'react'

/**
 * For the place of a dialog. Where a page takes the dialog away without closing it, its place fades all the same, and the second of two
 * quick taps does not press what lies below.
 */
export function useFadingPlace() {
  const place = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => () => fade(place.current), [])
  return place
}

function fade(place: HTMLElement | null) {
  if (!place) return // it has closed before
  const empty = place.cloneNode() as HTMLElement
  empty.dataset.state = 'closed'
  empty.onanimationend = () => empty.remove()
  place.before(empty)
}
