/**
 * As `ref` of a text in one line, of so many pixels: with a large font it becomes as small as its room asks, for a name that is cut off
 * says nothing. Its classes are `overflow-hidden whitespace-nowrap`. Its parent's width must not follow from it.
 */
export const fitText = (size: number) => (text: HTMLElement | null) => {
  const room = text?.parentElement
  if (!room) return
  // Not measured once: the home is built before it shows, and phones are turned.
  const observer = new ResizeObserver(() => {
    text.style.removeProperty('font-size')
    if (text.scrollWidth > text.clientWidth) text.style.fontSize = `${(size * text.clientWidth) / (text.scrollWidth + 1)}px`
  })
  observer.observe(room)
  return () => observer.disconnect()
}
