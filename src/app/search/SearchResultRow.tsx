/*
 * Draws one search result with its category, date, title and subtitle, and marks in both texts
 * what matches the query. Which row is active is decided by the parent; the row only shows it and
 * scrolls itself into view.
 */
import { useEffect, useRef } from 'react'
import { formatDateDmy, parseYmd } from '#/core/days'
import { markMatches, SEARCH_CATEGORIES, type SearchResult } from './searchRules'

/**
 * Unmarked pieces stay plain strings, and only matches get an element.
 */
export function HighlightMatch({ text, query }: { text: string; query: string }) {
  // The end of the piece in the text, used as key because the same match can occur twice. Pieces
  // "Ali", " V" and "ali" end at 3, 5 and 8, so the two marks get 3 and 8.
  let at = 0
  return markMatches(text, query).map((piece) => {
    at += piece.text.length
    if (!piece.marked) return piece.text
    return (
      <mark key={at} className="rounded-sm bg-gold-soft text-gold-ink">
        {piece.text}
      </mark>
    )
  })
}

export function SearchResultRow(props: { result: SearchResult; query: string; active: boolean; onSelect: () => void }) {
  const { result, query, active, onSelect } = props
  const { label, emoji } = SEARCH_CATEGORIES[result.category]
  const row = useRef<HTMLButtonElement>(null)
  // The arrow keys may have led out of sight.
  useEffect(() => {
    // With `nearest`, a row that is fully visible does not move the list.
    if (active) row.current?.scrollIntoView({ block: 'nearest' })
  }, [active])
  return (
    <button
      ref={row}
      type="button"
      aria-current={active || undefined}
      onClick={onSelect}
      className={`flex w-full items-center gap-3 rounded-field px-3 py-2.5 text-left ${active ? 'bg-primary-soft' : 'hover:bg-sunken'}`}
    >
      <span aria-hidden className="grid size-10 shrink-0 place-items-center rounded-xl bg-sunken text-lg">
        {emoji}
      </span>
      <span className="min-w-0 flex-1">
        <span className="block text-[11px] text-ink-3 uppercase tracking-wide">
          {label}
          {result.date && ` • ${formatDateDmy(parseYmd(result.date))}`}
        </span>
        <span className="block truncate font-semibold">
          <HighlightMatch text={result.title} query={query} />
        </span>
        <span className="block truncate text-sm text-ink-3">
          <HighlightMatch text={result.subtitle} query={query} />
        </span>
      </span>
    </button>
  )
}
