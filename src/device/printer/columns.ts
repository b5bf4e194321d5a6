import { toPrinterText } from './escPos'
import { getCharsPerLine } from './savedPrinter'

/** Label at the left, value at the right; what does not fit beside its label stands below it. */
export function btRow(name: string, content: string, width = getCharsPerLine()): string {
  const [label, value] = [toPrinterText(name), toPrinterText(content)]
  const gap = width - label.length - value.length
  return gap <= 1 ? `${label}\n${value.padStart(width)}` : label + ' '.repeat(gap) + value
}

export const btDivider = (sign = '-', width = getCharsPerLine()): string => sign.repeat(width)

/** The text in lines between words; only a word longer than the line is cut. */
export function btWrap(text: string, width = getCharsPerLine()): string[] {
  const lines: string[] = []
  for (const word of toPrinterText(text).split(/\s+/).filter(Boolean)) {
    const line = lines.at(-1)
    if (line !== undefined && line.length + 1 + word.length <= width) lines[lines.length - 1] = `${line} ${word}`
    else lines.push(word)
  }
  return lines.flatMap((line) => line.match(new RegExp(`.{1,${width}}`, 'gu')) ?? [])
}

export function centerText(text: string, width: number): string {
  const line = toPrinterText(text).slice(0, width)
  return ' '.repeat(Math.floor((width - line.length) / 2)) + line
}
