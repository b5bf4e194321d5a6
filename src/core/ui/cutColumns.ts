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
    const [first] = boxes('thead th')
    frame.style.scrollPaddingInline = `${first?.width ?? 0}px ${kept.reduce((sum, { width }) => sum + width, 0)}px`
    const edge = kept[0] && last && last.right > end - 2 ? kept[0].left : end
    const hidden = boxes('thead th:not(.stays)').find(({ right }) => right > edge + 1)
    frame.dataset.cut = hidden ? (edge === end ? 'end' : 'kept') : 'none'
    frame.style.setProperty('--cut', `${hidden ? Math.max(0, edge - hidden.left) : 0}px`)
  }
  // The browser takes a link for seen that lies below a column which stays.
  const showFocus = ({ target }: FocusEvent) => {
    if (!(target instanceof Element) || !target.matches(':focus-visible') || target.closest('.stays, tr > :first-child')) return
    target.scrollIntoView({ block: 'nearest', inline: 'nearest' })
  }
  const observer = new ResizeObserver(adapt)
  observer.observe(frame)
  observer.observe(table)
  frame.addEventListener('scroll', adapt, { passive: true })
  frame.addEventListener('focusin', showFocus)
  return () => {
    observer.disconnect()
    frame.removeEventListener('scroll', adapt)
    frame.removeEventListener('focusin', showFocus)
  }
}
