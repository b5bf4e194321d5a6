import type { CSSProperties } from 'react'

/** For an element of the class `figure`: at most `size` px high, and smaller when its card is too narrow for the text. */
export function figureStyle(size: number, figure: string, unit = ''): CSSProperties {
  const width = widthOf(figure) + (unit ? 0.35 + 0.7 * widthOf(unit) : 0)
  return { '--figure-size': `${size}px`, '--figure-width': width || 1 } as CSSProperties
}

/** In em, with some room to spare: phones let their owners choose a wide font. */
function widthOf(text: string): number {
  const signs = text.replace(/[\p{L}\d]/gu, '').length
  return (text.length - signs) * 0.7 + signs * 0.35
}
