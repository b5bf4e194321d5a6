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
  [/\P{ASCII}/gu, '?'],
]

/** Uzbek is written in both alphabets: "ШИФО, Ш. Валиев" becomes "SHIFO, Sh. Valiyev". */
function toLatin(text: string): string {
  return text.replace(/[Ѐ-ӿ]/g, (letter, position: number) => {
    const [before = ' ', after = ' '] = [text[position - 1], text[position + 1]]
    const small = letter.toLowerCase()
    const isYe = small === 'е' && /[^\p{L}]|[аеёиоуўэюяъь]/iu.test(before)
    const latin = isYe ? 'ye' : (CYRILLIC_TO_LATIN[small] ?? letter)
    if (letter === small) return latin
    const isAmongCapitals = /\p{Lu}/u.test(before + after)
    return isAmongCapitals ? latin.toUpperCase() : latin.charAt(0).toUpperCase() + latin.slice(1)
  })
}

/** As it stands on the paper: a column is measured by this, for it may be longer. The printer knows 7-bit characters only. */
export const toPrinterText = (text: string): string =>
  REPLACEMENTS.reduce((result, [signs, sign]) => result.replace(signs, sign), toLatin(text))

/** Of control characters just the line feed passes: a name must not hold commands. */
export function toPrinterBytes(text: string): number[] {
  return Array.from(toPrinterText(text), (char) => {
    const code = char.charCodeAt(0)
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
