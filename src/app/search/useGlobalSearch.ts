import { useEffect, useState } from 'react'
import { toRole } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { useDebouncedValue } from '#/core/viewport'
import type { SearchResult } from './searchRules'
import { searchAll, searchSourcesOf } from './searchSources'

/** The results of what was typed last; an answer that comes after newer letters is dropped. */
export function useGlobalSearch(query: string, enabled: boolean) {
  const role = toRole(useAuth().profile?.role)
  const debounced = useDebouncedValue(query.trim(), 300)
  const [answer, setAnswer] = useState<{ query: string; results: SearchResult[]; error?: unknown }>()
  const active = enabled && debounced.length >= 2

  useEffect(() => {
    if (!active) return
    let current = true
    const show = (results: SearchResult[], error?: unknown) => current && setAnswer({ query: debounced, results, error })
    searchAll(debounced, searchSourcesOf(role)).then(
      (results) => show(results),
      (error) => show([], error),
    )
    return () => {
      current = false
    }
  }, [debounced, active, role])

  const loading = active && answer?.query !== debounced
  return { results: active && answer ? answer.results : [], error: answer?.error, loading, debounced }
}
