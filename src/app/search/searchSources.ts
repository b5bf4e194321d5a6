import { clientKeyOf } from '#/client_debts/clientDebts'
import { backendClient } from '#/core/backend/client'
import { logFailure } from '#/core/backend/requests'
import { groupBy } from '#/core/groupBy'
import { formatUz } from '#/core/numberFormat'
import type { Role } from '#/core/session/roles'
import { searchFor, transliterateForSearch, wordsOfSearch } from '#/core/textSearch'
import { NON_LOAN_EXPENSE_FILTER } from '#/payroll/employeeLoanAccounting'
import { isSearched, type SearchPage } from './searchPages'
import { isSearchable, matchScore, type SearchResult, searchQueryCleaner } from './searchRules'

const SEARCH_SOURCE_LIMIT = 8
const SOURCE_LIMIT_MS = 2500
/** Enough to find eight clients among their debts. */
const SEARCHED_DEBTS = 40

/** `text` is the query as typed, for the scores. The backend looks for each of the cleaned `words` in the `search_text` of its rows. */
type Query = { text: string; words: readonly string[] }
type Source = { page: SearchPage; search: (query: Query) => Promise<SearchResult[]> }

/** "Ergashev Botir" finds Botir Ergashev, "dori darmon" Dori-Darmon. */
const holding = <Rows extends { ilike(column: 'search_text', pattern: string): Rows }>(rows: Rows, words: readonly string[]): Rows =>
  words.reduce((found, word) => found.ilike('search_text', `%${word}%`), rows)

const joined = (...parts: (string | null | undefined)[]) => parts.filter(Boolean).join(' • ')
const best = (query: string, ...fields: (string | null)[]) => Math.max(...fields.map((field) => matchScore(field, query)))

async function searchSuppliers({ text, words }: Query): Promise<SearchResult[]> {
  const rows = backendClient
    .from('suppliers')
    .select('id, nom, telefon, izoh, branches(nom)')
    .eq('is_deleted', false)
    .is('archived_at', null)
  const { data } = await holding(rows, words).limit(SEARCH_SOURCE_LIMIT).throwOnError()
  return data.map((row) => ({
    id: row.id,
    category: 'supplier',
    title: row.nom,
    subtitle: joined(row.branches?.nom, row.telefon, row.izoh),
    href: `/suppliers?highlight=${row.id}`,
    score: best(text, row.nom, row.izoh, row.telefon),
    hasNote: searchFor(text)(row.izoh),
  }))
}

async function searchSupplierTransactions({ text, words }: Query): Promise<SearchResult[]> {
  const rows = backendClient
    .from('supplier_transactions')
    .select('id, supplier_id, sabab, sana, miqdor, tur, invoice_number, suppliers(nom)')
    .eq('is_deleted', false)
  const { data } = await holding(rows, words).order('sana', { ascending: false }).limit(SEARCH_SOURCE_LIMIT).throwOnError()
  return data.map((row) => {
    const invoiceMatches = searchFor(text)(row.invoice_number)
    return {
      id: row.id,
      category: 'supplier_tx',
      title: row.suppliers?.nom ?? 'Distribyutor amali',
      subtitle: joined(row.invoice_number && `📄 ${row.invoice_number}`, row.sabab),
      date: row.sana,
      href: `/suppliers?supplier=${row.supplier_id}&highlight=${row.id}`,
      score: Math.max(matchScore(row.sabab, text), invoiceMatches ? 80 : 0),
      hasNote: Boolean(row.sabab) || invoiceMatches,
    }
  })
}

async function searchExpenses({ text, words }: Query): Promise<SearchResult[]> {
  const rows = backendClient.from('expenses').select('id, sabab, sana, miqdor, turi, branches(nom)').eq('is_deleted', false)
  const { data } = await holding(rows, words)
    // What the list of expenses leaves out would lead nowhere.
    .or(NON_LOAN_EXPENSE_FILTER)
    .neq('turi', 'supplier_expense')
    .order('sana', { ascending: false })
    .limit(SEARCH_SOURCE_LIMIT)
    .throwOnError()
  return data.map((row) => ({
    id: row.id,
    category: 'expense',
    title: row.sabab || 'Xarajat',
    subtitle: joined(row.branches?.nom, row.turi, `${formatUz(row.miqdor)} so'm`),
    date: row.sana,
    href: `/expenses?highlight=${row.id}`,
    score: matchScore(row.sabab, text),
    hasNote: Boolean(row.sabab),
  }))
}

async function searchClientDebts({ text, words }: Query): Promise<SearchResult[]> {
  const rows = backendClient.from('client_debts').select('id, branch_id, client_name, phone, notes, remaining_amount, branches(nom)')
  const { data } = await holding(rows, words).order('remaining_amount', { ascending: false }).limit(SEARCHED_DEBTS).throwOnError()
  // A row is a debt, and those of one client must not hide all others: his highest one stands for him.
  const clients = groupBy(data, ({ branch_id, client_name, phone }) => `${branch_id} ${clientKeyOf(client_name, phone)}`)
  return [...clients.values()].slice(0, SEARCH_SOURCE_LIMIT).flatMap(([row]) =>
    row
      ? {
          id: row.id,
          category: 'client_debt',
          title: row.client_name,
          subtitle: joined(row.phone, row.notes, row.branches?.nom),
          href: `/client-debts?highlight=${row.id}`,
          score: best(text, row.client_name, row.notes, row.phone),
          hasNote: searchFor(text)(row.notes),
        }
      : [],
  )
}

export const SEARCH_SOURCES: readonly Source[] = [
  { page: '/suppliers', search: searchSuppliers },
  { page: '/suppliers', search: searchSupplierTransactions },
  { page: '/expenses', search: searchExpenses },
  { page: '/client-debts', search: searchClientDebts },
]

export const searchSourcesOf = (role: Role) => SEARCH_SOURCES.filter(({ page }) => isSearched(page, role))

const ofAnyVowels = (letters: string) => letters.replace(/[aeiou]/g, '_')
/** The pattern of a long word with any vowels: "Tashkent" for "Toshkent", "Ergashov" for "Ergashev". */
const withAnyVowels = (word: string) => (/^\p{L}{6,}$/u.test(word) ? ofAnyVowels(word) : word)

/** Throws when no source answers. What nobody is called is looked for once more, with other vowels. */
export async function searchAll(typed: string, sources: readonly Pick<Source, 'search'>[]): Promise<SearchResult[]> {
  const cleaned = searchQueryCleaner(typed)
  if (!isSearchable(cleaned)) return []
  const words = wordsOfSearch(cleaned)
  const found = await askSources({ text: typed, words }, sources)
  const other = words.map(withAnyVowels)
  if (found.length > 0 || `${other}` === `${words}`) return found
  // At the backend "_" is any sign, so that "nadira" is found in "Shahardan dori".
  const isMeant = ({ title, subtitle }: SearchResult) => {
    const text = ofAnyVowels(transliterateForSearch(`${title} ${subtitle}`))
    return other.every((word, index) => word === words[index] || text.includes(word))
  }
  return (await askSources({ text: typed, words: other }, sources)).filter(isMeant)
}

/** Asks all at once. One that fails or is late gives nothing and holds nobody up. */
async function askSources(query: Query, sources: readonly Pick<Source, 'search'>[]): Promise<SearchResult[]> {
  const lists = await Promise.all(
    sources.map(({ search }) => {
      const late = new Promise<null>((resolve) => setTimeout(resolve, SOURCE_LIMIT_MS, null))
      const found = search(query).catch((error) => {
        logFailure('search', error)
        return null
      })
      return Promise.race([found, late])
    }),
  )
  if (lists.every((list) => list === null)) throw new Error('network: no source has answered')
  return lists.flatMap((list) => list ?? []).sort((a, b) => b.score - a.score)
}
