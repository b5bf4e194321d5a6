const CYRILLIC_TO_LATIN: Record<string, string> = {
  а: 'a', б: 'b', в: 'v', г: 'g', ғ: "g'", д: 'd', е: 'e', ё: 'yo', ж: 'j', з: 'z', и: 'i', й: 'y', к: 'k', қ: 'q', л: 'l', м: 'm',
  н: 'n', о: 'o', ў: "o'", п: 'p', р: 'r', с: 's', т: 't', у: 'u', ф: 'f', х: 'x', ҳ: 'h', ц: 'ts', ч: 'ch', ш: 'sh', щ: 'sh', ъ: "'",
  ы: 'i', ь: '', э: 'e', ю: 'yu', я: 'ya',
} // biome-ignore format: a table

/** One way to write what people write in two alphabets, with several apostrophes, and with x or h. */
export function transliterateForSearch(text?: string | null): string {
  return (text ?? '')
    .toLowerCase()
    .replace(/[Ѐ-ӿ]/g, (letter) => CYRILLIC_TO_LATIN[letter] ?? letter)
    .normalize('NFD')
    .replace(/[\u0300-\u036F\u02BB\u02BC\u2018\u2019`´']/g, '')
    .replaceAll('x', 'h')
    .replace(/\s+/g, ' ')
    .trim()
}

type Searched = { nom: string; telefon: string | null; izoh: string | null }

/** By the end of a phone number, or by words of name and note in any order. */
export function matchesSupplierSearch({ nom, telefon, izoh }: Searched, query: string): boolean {
  const wanted = transliterateForSearch(query)
  const digits = query.replace(/\D/g, '')
  if (digits.length >= 3 && /^[\d\s+()-]+$/.test(query)) return (telefon ?? '').replace(/\D/g, '').includes(digits)
  const text = `${transliterateForSearch(nom)} ${transliterateForSearch(izoh)}`
  return wanted.split(' ').every((word) => text.includes(word))
}
