import { Spinner } from '#/core/ui/Spinner'

/** Beside the title of a list that has not come yet. */
export function ListState({ query }: { query: { isLoading: boolean } }) {
  return query.isLoading && <Spinner label="Yuklanmoqda…" />
}
