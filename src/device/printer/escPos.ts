import { CYRILLIC_TO_LATIN } from '#/core/textSearch'

const ESC = 27
const GS = 29
const LINE_FEED = 10

/** What the printer's own code page has in place of the signs that Uzbek texts and grouped numbers use. */
const REPLACEMENTS: readonly [RegExp, string][] = [
  [/[‘’ʻʼ`]/g, "'"],
  [/[“”«»]/g, '"'],
  [/[–—−·•]/g, '-'],
  [/…/g, '...'],
  [/№/g, 'No'],
  [/[\u00a0\u202f]/g, ' '],
]

function toLatin(word: string): string {
  const latin = Array.from(word.toLowerCase(), (letter) => CYRILLIC_TO_LATIN[letter] ?? letter).join('')
  if (word === word.toLowerCase()) return latin
  const isLoud = word.length > 1 && word === word.toUpperCase()
  return isLoud ? latin.toUpperCase() : latin.charAt(0).toUpperCase() + latin.slice(1)
}

/** As the printer writes it, which may be longer: a column is measured by this. Of Cyrillic letters it would print "?". */
export const toPrinterText = (text: string): string =>
  REPLACEMENTS.reduce((result, [signs, sign]) => result.replace(signs, sign), text.replace(/[Ѐ-ӿ]+/g, toLatin))

/** The printer knows 7-bit characters only. Of its control characters just the line feed passes: a name must not hold commands. */
export function toPrinterBytes(text: string): number[] {
  return [...toPrinterText(text)].map((char) => {
    const code = char.codePointAt(0) ?? 0
    if (code >= 128) return 63 // "?"
    return code < 32 && code !== LINE_FEED ? 32 : code
  })
}

export function bytesToBase64(bytes: readonly number[]): string {
  return btoa(bytes.map((byte) => String.fromCharCode(byte)).join(''))
}

/** Collects the byte stream of one print job. */
export class EscPosBuilder {
  #buffer: number[] = []
  // One command sets both, so each has to be remembered.
  #isTall = false
  #isWide = false

  /** Starts anew and resets the printer. */
  begin(): this {
    this.#buffer = []
    this.#isTall = false
    this.#isWide = false
    return this.#add(ESC, 64)
  }

  align(side: 'left' | 'center' | 'right'): this {
    return this.#add(ESC, 97, { left: 0, center: 1, right: 2 }[side])
  }

  bold(on = true): this {
    return this.#add(ESC, 69, on ? 1 : 0)
  }

  doubleHeight(on = true): this {
    this.#isTall = on
    return this.#addSize()
  }

  doubleWidth(on = true): this {
    this.#isWide = on
    return this.#addSize()
  }

  text(text: string): this {
    return this.#add(...toPrinterBytes(text))
  }

  feedCutPaper(): this {
    return this.#add(LINE_FEED, LINE_FEED, LINE_FEED, GS, 86, 66, 0)
  }

  bytes(): number[] {
    return [...this.#buffer]
  }

  #addSize(): this {
    return this.#add(GS, 33, (this.#isWide ? 16 : 0) + (this.#isTall ? 1 : 0))
  }

  #add(...bytes: number[]): this {
    for (const byte of bytes) this.#buffer.push(byte)
    return this
  }
}
