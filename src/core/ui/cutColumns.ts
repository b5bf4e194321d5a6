/**
 * As `ref` of the frame in which a table scrolls sideways. The styles learn where columns are out of sight: before those that stay
 * (`.stays`, side by side), or at the frame's end; and how wide the seen part of a cut one is, for half an amount would read as another.
 */
export function followCutColumns(frame: HTMLElement | null) {
  const table = frame?.querySelector('table')
  if (!frame || !table) return
  const adapt = () => {
    const boxes = (heads: string) => Array.from(table.querySelectorAll(heads), (head) => head.getBoundingClientRect())
    frame.style.setProperty('--last', `${boxes('thead .stays').at(-1)?.width ?? 0}px`) // the one before it stays beside it
    const end = frame.getBoundingClientRect().right
    const kept = boxes('thead .stays')
    const last = kept.at(-1)
    const edge = kept[0] && last && last.right > end - 2 ? kept[0].left : end
    const hidden = boxes('thead th:not(.stays)').find(({ right }) => right > edge + 1)
    frame.dataset.cut = hidden ? (edge === end ? 'end' : 'kept') : 'none'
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
