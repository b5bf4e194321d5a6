/** The bars that cover the edges of the window. */
type EdgeBar = '--top-bar' | '--bottom-menu' | '--action-bar'

/** As `ref` of such a bar: its height stands in the variable of that name, for all that must not hide behind it. */
export const measureBar = (name: EdgeBar) => (bar: HTMLElement | null) => {
  if (!bar) return
  const { style } = document.documentElement
  const observer = new ResizeObserver(() => style.setProperty(name, `${bar.offsetHeight}px`))
  observer.observe(bar, { box: 'border-box' })
  return () => {
    observer.disconnect()
    style.removeProperty(name)
  }
}
