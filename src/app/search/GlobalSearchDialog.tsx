/*
 * Searches while the user types, narrows the answer by source, and opens a result by tap or from
 * the keyboard. The typed text goes to `useGlobalSearch`, which gives back the results and
 * `debounced`, the text that the list goes by. The chips filter those results here, and the arrow
 * keys move through what is left. With fewer than two letters the saved searches take the place of
 * the list, and choosing one fills the field as if it had been typed.
 */
import { CircleX, Pin, PinOff, Search } from 'lucide-react'
import { type KeyboardEvent, useEffect, useRef, useState } from 'react'
import { useNavigate } from 'react-router'
import { toFriendlyError } from '#/core/backend/errors'
import { hapticTap } from '#/core/haptics'
import { toRole } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { Dialog, DialogContent, DialogTitle } from '#/core/ui/Dialog'
import { FilterChips } from '#/core/ui/FilterChips'
import { Spinner } from '#/core/ui/Spinner'
import { SearchResultRow } from './SearchResultRow'
import {
  addRecentSearch,
  clearRecentSearches,
  getPinnedSearches,
  getRecentSearches,
  isPinnedSearch,
  togglePinnedSearch,
} from './savedSearches'
import { isSearched } from './searchPages'
import {
  groupByCategory,
  matchesSearchFilter,
  SEARCH_CATEGORIES,
  SEARCH_FILTERS,
  type SearchFilter,
  type SearchResult,
} from './searchRules'
import { useGlobalSearch } from './useGlobalSearch'

/**
 * Holds no state of its own: the caller decides whether it is open, and both the dialog and the
 * panel report back through `onOpenChange`.
 */
export function GlobalSearchDialog({ open, onOpenChange }: { open: boolean; onOpenChange: (open: boolean) => void }) {
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      {/* On phones the bar to drag stands above the field: the close button comes down into the field's row. */}
      <DialogContent className="gap-0 overflow-hidden p-0 sm:max-w-xl max-sm:[&+button]:top-8.5">
        <DialogTitle className="sr-only">Qidirish</DialogTitle>
        {/* Lives as long as the dialog is open, so every opening starts empty. */}
        <SearchPanel onClose={() => onOpenChange(false)} />
      </DialogContent>
    </Dialog>
  )
}

function SearchPanel({ onClose }: { onClose: () => void }) {
  const navigate = useNavigate()
  const role = toRole(useAuth().profile?.role)
  const input = useRef<HTMLInputElement>(null)
  const [query, setQuery] = useState('')
  const [filter, setFilter] = useState<SearchFilter>('all')
  const { results, error, loading, debounced } = useGlobalSearch(query, true)
  // Filtered on each render from results already here. `index` counts through this list and not
  // through `results`, so the active row is one that the chip lets through.
  const shown = results.filter((result) => matchesSearchFilter(result, filter))

  // The position belongs to one list of results: other letters or another chip start at the top.
  const list = `${filter} ${debounced}`
  const [position, setPosition] = useState({ list, index: 0 })
  // Worked out while rendering, so no frame shows an old position in a new list. With `index` 3
  // stored for "all ali", typing one more letter makes the list "all alim": the names differ and 0
  // is used at once. The next arrow key stores a position under the new name.
  const index = position.list === list ? position.index : 0
  const active = shown[index]

  // The delay is short enough to close the dialog within it, so the timer is cleared on unmount.
  useEffect(() => {
    const timer = setTimeout(() => input.current?.focus(), 60)
    return () => clearTimeout(timer)
  }, [])

  // Both Enter and a tap on a row end here. The text is remembered as it stands in the field, and
  // the page that opens can tell from `fromSearch` in its location state where the user came from.
  const openResult = (result: SearchResult) => {
    addRecentSearch(query)
    hapticTap()
    onClose()
    navigate(result.href, { state: { fromSearch: true } })
  }

  const onKeyDown = (event: KeyboardEvent) => {
    // Other keys give `undefined` and fall through to the check for Enter; neither step is 0, so a
    // plain truth test will do.
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
    if (step) {
      event.preventDefault()
      // Stops at both ends instead of going round. With five results, down from 4 gives min(5, 4)
      // = 4. With none the upper bound is -1, and the outer `max` brings it back to 0, where
      // `active` is simply `undefined`.
      setPosition({ list, index: Math.max(0, Math.min(index + step, shown.length - 1)) })
    } else if (event.key === 'Enter') {
      event.preventDefault()
      // Until the new letters have their answer, the list shows that of the old ones.
      if (active && !loading && debounced === query.trim()) openResult(active)
    }
  }

  // The body below depends on `debounced`, not on `query`, so it does not jump at each letter.
  // Rows that were found win over an error. The error or the "nothing found" text appears only
  // when no row is shown and loading is over, which includes a chip that filters every result
  // away.
  return (
    <>
      <div className="flex items-center gap-3 border-b py-2 pr-14 pl-4">
        <Search aria-hidden size={20} className="shrink-0 text-ink-3" />
        <input
          ref={input}
          value={query}
          onChange={(event) => setQuery(event.target.value)}
          onKeyDown={onKeyDown}
          enterKeyHint="search"
          data-hint-fixed
          aria-label="Qidirish"
          placeholder="Qidirish: izoh, distribyutor, xarajat, mijoz qarzi..."
          className="h-12 min-w-0 flex-1 bg-transparent outline-none placeholder:text-ink-3"
        />
        {loading && <Spinner />}
        {query && (
          <button type="button" aria-label="Tozalash" onClick={() => setQuery('')} className="grid size-11 place-items-center text-ink-3">
            <CircleX aria-hidden size={18} />
          </button>
        )}
        <kbd className="hidden text-ink-3 text-xs sm:block">ESC</kbd>
      </div>

      <div className="shrink-0 px-4 py-2">
        <FilterChips
          label="Qayerdan"
          value={filter}
          onChange={setFilter}
          options={SEARCH_FILTERS.filter((option) => !('page' in option) || isSearched(option.page, role))}
        />
      </div>

      {/* Always of one height, so that the field stays where it is while results come and go. */}
      <div className="h-[60dvh] min-h-0 overflow-y-auto overscroll-contain px-2 pb-3">
        {debounced.length < 2 ? (
          <SavedSearches onChoose={setQuery} />
        ) : shown.length > 0 ? (
          [...groupByCategory(shown)].map(([category, group]) => (
            <section key={category} className="mb-2">
              <h3 className="px-3 py-1.5 font-semibold text-sm text-ink-2">
                {SEARCH_CATEGORIES[category].emoji} {SEARCH_CATEGORIES[category].label}
              </h3>
              {group.map((result) => (
                <SearchResultRow
                  key={result.id}
                  result={result}
                  query={debounced}
                  active={result === active}
                  onSelect={() => openResult(result)}
                />
              ))}
            </section>
          ))
        ) : (
          !loading && <p className="py-12 text-center text-ink-3">{error ? toFriendlyError(error) : 'Hech narsa topilmadi.'}</p>
        )}
      </div>

      <footer className="hidden justify-between border-t px-4 py-2.5 text-ink-3 text-xs sm:flex">
        <span>↑↓ Tanlash • Enter Ochish • Esc Yopish</span>
        <span>⌘K</span>
      </footer>
    </>
  )
}

/**
 * Works on a copy of what is stored, so each button that changes the store has to read it again.
 * The hint to type two letters depends on the recent searches alone and also stands below pinned
 * ones.
 */
function SavedSearches({ onChoose }: { onChoose: (text: string) => void }) {
  const [saved, setSaved] = useState(readSaved)
  const reload = () => setSaved(readSaved())
  return (
    <>
      {saved.pins.length > 0 && (
        <section className="mb-3 px-3">
          <h3 className="mb-2 font-semibold text-sm text-ink-2">Saqlangan</h3>
          <div className="flex flex-wrap gap-2">
            {saved.pins.map((text) => (
              <button
                key={text}
                type="button"
                onClick={() => onChoose(text)}
                className="min-h-11 rounded-full bg-gold-soft px-3.5 text-gold-ink"
              >
                {text}
              </button>
            ))}
          </div>
        </section>
      )}
      {saved.recents.length === 0 ? (
        <p className="py-12 text-center text-ink-3">Qidirish uchun kamida 2 ta harf kiriting</p>
      ) : (
        <section>
          <div className="flex items-center justify-between px-3">
            <h3 className="font-semibold text-sm text-ink-2">Oxirgi qidiruvlar</h3>
            <button
              type="button"
              className="h-11 font-semibold text-sm text-primary"
              onClick={() => {
                // The store changes first: read before that, the old entries would stay on the
                // screen.
                clearRecentSearches()
                reload()
              }}
            >
              Tozalash
            </button>
          </div>
          {saved.recents.map((text) => {
            // Asked at each render and not kept in state, so the icon turns when `reload` renders
            // the list anew.
            const pinned = isPinnedSearch(text)
            return (
              <div key={text} className="flex items-center rounded-field hover:bg-sunken">
                <button type="button" onClick={() => onChoose(text)} className="min-h-11 min-w-0 flex-1 truncate px-3 text-left">
                  {text}
                </button>
                <button
                  type="button"
                  title={pinned ? 'Olib tashlash' : 'Saqlash'}
                  aria-label={pinned ? 'Olib tashlash' : 'Saqlash'}
                  className={`grid size-11 place-items-center ${pinned ? 'text-gold-ink' : 'text-ink-3'}`}
                  onClick={() => {
                    togglePinnedSearch(text)
                    reload()
                  }}
                >
                  {pinned ? <PinOff aria-hidden size={17} /> : <Pin aria-hidden size={17} />}
                </button>
              </div>
            )
          })}
        </section>
      )}
    </>
  )
}

/**
 * Gives a new object each time, so React renders again after `setSaved` even if both lists hold
 * the same texts.
 */
function readSaved() {
  return { pins: getPinnedSearches(), recents: getRecentSearches() }
}
