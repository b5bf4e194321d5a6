/** Beside the title of a list that has not come yet. */
export function ListState({ query }: { query: { isLoading: boolean } }) {
  return query.isLoading && <span className="text-ink-3 text-sm">Yuklanmoqda…</span>
}
