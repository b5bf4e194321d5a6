import { expect, test, vi } from 'vitest'
import { addRecentSearch, getPinnedSearches, getRecentSearches, togglePinnedSearch } from './savedSearches'
import { markMatches, matchScore, type SearchResult } from './searchRules'
import { searchAll } from './searchSources'

const hit = (id: string, score: number) => ({ id, score }) as SearchResult
const source = (search: (query: { text: string; words: readonly string[] }) => Promise<SearchResult[]>) => ({ page: '/x', search })

test.each([
  ['Grand Pharm', 'grand pharm', 100],
  ['Grand Pharm', 'gra', 80],
  ['Grand Pharm', 'ph', 60],
  ['Grand Pharm', 'arm', 40],
  ['Grand Pharm', 'farm grand', 60],
  ['Grand Pharm', 'gpm', 20],
  ['Grand Pharm', 'xyz', 0],
  [null, 'a', 0],
])('%s for %s scores %i', (field, query, score) => {
  expect(matchScore(field, query)).toBe(score)
})

test('the backend gets the cleaned query, and nothing when only signs are left', async () => {
  const search = vi.fn(async () => [hit('a', 1)])
  await searchAll('(50)%', [source(search)])
  expect(search).toHaveBeenCalledExactlyOnceWith({ text: '(50)%', words: ['50'] })
  for (const signs of ['%%', '((', '**', '__']) expect(await searchAll(signs, [source(search)])).toEqual([])
  expect(search).toHaveBeenCalledOnce()
})

test('a failing or late source holds nobody up; equal scores keep the order of the sources', async () => {
  vi.useFakeTimers()
  vi.spyOn(console, 'error').mockImplementation(() => undefined)
  const found = searchAll('grand', [
    source(async () => [hit('a', 40)]),
    source(async () => {
      throw new Error('refused')
    }),
    source(() => new Promise((resolve) => setTimeout(resolve, 3000, [hit('late', 100)]))),
    source(async () => [hit('b', 40), hit('c', 80)]),
  ])
  await vi.advanceTimersByTimeAsync(2500)
  expect((await found).map((result) => result.id)).toEqual(['c', 'a', 'b'])
  vi.useRealTimers()
})

test('words are marked literally, whatever their case', () => {
  const marked = markMatches('Aspirin (100+) tabletka', 'TAB (100+) a').filter((piece) => piece.marked)
  expect(marked.map((piece) => piece.text)).toEqual(['(100+)', 'tab'])
  expect(markMatches('Olim Yo‘ldoshev', 'yuldosh')).toContainEqual({ text: 'Yo‘ldosh', marked: true })
})

const signIn = (id: string) => localStorage.setItem('sb-local-auth-token', JSON.stringify({ user: { id } }))

test('when no source answers, that is no empty result', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => undefined)
  await expect(searchAll('grand', [source(() => Promise.reject(new Error('503')))])).rejects.toThrow('network')
})

test('recent and pinned searches keep one entry a text, the latest first, for their user alone', () => {
  signIn('ali')
  for (const text of ['aspirin', 'x', 'Grand', 'ASPIRIN']) addRecentSearch(text)
  expect(getRecentSearches()).toEqual(['ASPIRIN', 'Grand'])
  for (let i = 0; i <= 20; i++) togglePinnedSearch(`pin ${i}`)
  togglePinnedSearch('PIN 20')
  expect(getPinnedSearches()).toHaveLength(19)
  signIn('vali')
  expect([getRecentSearches(), getPinnedSearches()]).toEqual([[], []])
  localStorage.setItem('gs.recent:vali', '{broken')
  expect(getRecentSearches()).toEqual([])
})
