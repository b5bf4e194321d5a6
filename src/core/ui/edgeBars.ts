/** The bars that cover the edges of the window. */
type EdgeBar = '--top-bar' | '--bottom-menu' | '--menu-row' | '--action-bar'

/** As `ref` of such a bar: its height stands in the variable of that name, for all that must not hide behind it. */
export const measureBar = (name: EdgeBar) => (bar: HTMLElement | null) => {
  if (!bar) return
  const { style } = document.documentElement
  // Rounded down: no line of the page may show between two bars.
  const measure = () => style.setProperty(name, `${Math.floor(bar.getBoundingClientRect().height)}px`)
  measure() // the observer is too late for the first picture
  const observer = new ResizeObserver(measure)
  observer.observe(bar, { box: 'border-box' })
  return () => {
    observer.disconnect()
    style.removeProperty(name)
  }
}
