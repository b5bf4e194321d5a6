import { transliterateForSearch } from '#/core/textSearch'

type Searched = { nom: string; telefon: string | null; izoh: string | null }

/** By the end of a phone number, or by words of name and note in any order. */
export function matchesSupplierSearch({ nom, telefon, izoh }: Searched, query: string): boolean {
  const wanted = transliterateForSearch(query)
  const digits = query.replace(/\D/g, '')
  if (digits.length >= 3 && /^[\d\s+()-]+$/.test(query)) return (telefon ?? '').replace(/\D/g, '').includes(digits)
  const text = `${transliterateForSearch(nom)} ${transliterateForSearch(izoh)}`
  return wanted.split(' ').every((word) => text.includes(word))
}
