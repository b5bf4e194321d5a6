import { SIGN, transliterateForSearch, withoutSigns, wordsOfSearch } from '#/core/textSearch'

type SearchCategory = 'supplier' | 'supplier_tx' | 'expense' | 'client_debt'

export type SearchResult = {
  id: string
  category: SearchCategory
  title: string
  subtitle: string
  date?: string
  href: string
  score: number
  /** The hit concerns a note or a reason text. */
  hasNote: boolean
}

export const SEARCH_CATEGORIES: Record<SearchCategory, { label: string; emoji: string }> = {
  supplier: { label: 'Distribyutor', emoji: '🏭' },
  supplier_tx: { label: 'Distribyutor amali', emoji: '🧾' },
  expense: { label: 'Xarajat', emoji: '💸' },
  client_debt: { label: 'Mijoz qarzi', emoji: '💳' },
}

export const SEARCH_FILTERS = [
  { value: 'all', label: 'Barchasi' },
  { value: 'notes', label: 'Izohlar' },
  { value: 'supplier', label: 'Distribyutor', page: '/suppliers' },
  { value: 'expense', label: 'Xarajat', page: '/expenses' },
  { value: 'client_debt', label: 'Mijoz qarzi', page: '/client-debts' },
] as const
export type SearchFilter = (typeof SEARCH_FILTERS)[number]['value']

export function matchesSearchFilter(result: SearchResult, filter: SearchFilter): boolean {
  if (filter === 'all') return true
  if (filter === 'notes') return result.hasNote
  if (filter === 'supplier') return result.category === 'supplier' || result.category === 'supplier_tx'
  return result.category === filter
}

/** How well a field fits what was typed, 0 to 100. */
export function matchScore(field: string | null | undefined, query: string): number {
  const text = transliterateForSearch(field)
  const wanted = transliterateForSearch(query)
  if (!text) return 0
  if (text === wanted) return 100
  if (text.startsWith(wanted)) return 80
  if (text.includes(` ${wanted}`)) return 60
  if (text.includes(wanted)) return 40
  // "Ergashev Botir" for Botir Ergashev
  const words = wordsOfSearch(wanted)
  if (words.length > 1 && words.every((word) => text.includes(word)))
    return words.every((word) => ` ${text}`.includes(` ${word}`)) ? 60 : 40
  return holdsInOrder(text, wanted) ? 20 : 0
}

function holdsInOrder(text: string, letters: string): boolean {
  let at = 0
  for (const letter of letters) {
    at = text.indexOf(letter, at) + 1
    if (at === 0) return false
  }
  return true
}

/** A whole one, however its digits are grouped. Anything else may be an invoice, which is found as it was written. */
const PHONE = /^(?:998)?[3-9]\d{8}$/

/** The only form of what was typed that enters a filter of the backend. */
export function searchQueryCleaner(query: string): string {
  const digits = query.replace(/[\s+()-]/g, '')
  if (PHONE.test(digits)) return digits
  return transliterateForSearch(query.replace(/[%,()]/g, ' ')).slice(0, 90)
}

/** Signs alone ("**", "__") would match every row. */
export function isSearchable(cleaned: string): boolean {
  return /[\p{L}\p{N}]/u.test(cleaned)
}

/** The results of a filter by kind: the groups in the order of their best result, each in the order of the scores. */
export function groupByCategory(results: readonly SearchResult[]): Map<SearchCategory, SearchResult[]> {
  const groups = new Map<SearchCategory, SearchResult[]>()
  for (const result of results) {
    const group = groups.get(result.category)
    if (group) group.push(result)
    else groups.set(result.category, [result])
  }
  return groups
}

/** The letters that the search takes for the same. */
const ALIKE = ['hx', 'kq', 'ou', 'fp']

function patternOf(letter: string): string {
  const alike = ALIKE.find((letters) => letters.includes(letter))
  return alike ? `[${alike}]` : letter.replace(/[.*+?^${}()|[\]\\]/, '\\$&')
}

/** The pattern of a word, whichever apostrophes stand in it. */
const anySpelling = (word: string) => [...word].map(patternOf).join(`${SIGN}*`)

/** Cuts a text into marked and unmarked pieces: every typed word of two letters or more is marked, the longer ones first. */
export function markMatches(text: string, query: string): { text: string; marked: boolean }[] {
  const words = [...new Set(withoutSigns(query).trim().toLowerCase().split(/\s+/))]
    .filter((word) => word.length >= 2)
    .sort((a, b) => b.length - a.length)
  if (words.length === 0) return text ? [{ text, marked: false }] : []
  const pattern = new RegExp(`(${words.map(anySpelling).join('|')})`, 'gi')
  return text
    .split(pattern)
    .map((piece, i) => ({ text: piece, marked: i % 2 === 1 }))
    .filter((piece) => piece.text)
}
