/** The bars that cover the edges of the window. */
type EdgeBar = '--top-bar' | '--bottom-menu' | '--menu-row' | '--action-bar'

const bars = new Map<HTMLElement, EdgeBar>()
let isMeasured = true

/** As `ref` of such a bar: its height stands in the variable of that name, for all that must not hide behind it. */
export const measureBar = (name: EdgeBar) => (bar: HTMLElement | null) => {
  if (!bar) return
  bars.set(bar, name)
  // The observer is too late for the first picture.
  if (isMeasured) queueMicrotask(measure)
  isMeasured = false
  const observer = new ResizeObserver(measure)
  observer.observe(bar, { box: 'border-box' })
  return () => {
    observer.disconnect()
    bars.delete(bar)
    document.documentElement.style.removeProperty(name)
  }
}

/** All at once: after each change of a variable the browser styles the whole page anew before it can tell a height. */
function measure() {
  isMeasured = true
  // Rounded down: no line of the page may show between two bars.
  const heights = [...bars].map(([bar, name]) => [name, Math.floor(bar.getBoundingClientRect().height)] as const)
  for (const [name, height] of heights) document.documentElement.style.setProperty(name, `${height}px`)
}
