/**
 * As `ref` of the frame in which a table scrolls sideways. The styles learn where columns are out of sight: before the one that stays
 * (`.stays`), or at the frame's end; and how wide the seen part of a cut one is, for half an amount would read as another amount.
 */
export function followCutColumns(frame: HTMLElement | null) {
  const table = frame?.querySelector('table')
  if (!frame || !table) return
  const adapt = () => {
    const end = frame.getBoundingClientRect().right
    const kept = table.querySelector('thead .stays')
    const isAtEnd = !kept || kept.getBoundingClientRect().right < end - 2
    const edge = isAtEnd ? end : kept.getBoundingClientRect().left
    const hidden = [...table.querySelectorAll('thead th:not(.stays)')]
      .map((head) => head.getBoundingClientRect())
      .find(({ right }) => right > edge + 1)
    frame.dataset.cut = hidden ? (isAtEnd ? 'end' : 'kept') : 'none'
    frame.style.setProperty('--cut', `${hidden ? Math.max(0, edge - hidden.left) : 0}px`)
  }
  const observer = new ResizeObserver(adapt)
  observer.observe(frame)
  observer.observe(table)
  frame.addEventListener('scroll', adapt, { passive: true })
  return () => {
    observer.disconnect()
    frame.removeEventListener('scroll', adapt)
  }
}
