/**
 * As `ref` of a text in one line, of so many pixels: with a large font it becomes as small as its room asks, for a name that is cut off
 * says nothing. Its classes are `overflow-hidden whitespace-nowrap`.
 */
export const fitText = (size: number) => (text: HTMLElement | null) => {
  if (text && text.scrollWidth > text.clientWidth) text.style.fontSize = `${(size * text.clientWidth) / (text.scrollWidth + 1)}px`
}
