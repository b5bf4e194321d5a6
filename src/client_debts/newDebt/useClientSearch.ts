import { useEffect, useEffectEvent, useState } from 'react'
import type { ClientMatch } from './findClient'

const noMatches: ClientMatch[] = []

/**
 * Looks for clients once the text has rested. An empty text looks for nobody. Only the answer to the present text counts, and a search
 * that failed has found nobody: the save asks once more.
 */
export function useClientSearch(
  text: string,
  delayMs: number,
  search: (text: string) => Promise<ClientMatch[]>,
  onFound?: (matches: ClientMatch[]) => void,
) {
  const [found, setFound] = useState({ text: '', matches: noMatches })
  const look = useEffectEvent(async (isCurrent: () => boolean) => {
    const matches = await search(text).catch(() => noMatches)
    if (!isCurrent()) return
    setFound({ text, matches })
    onFound?.(matches)
  })
  useEffect(() => {
    if (!text) return
    let isCurrent = true
    const timer = setTimeout(() => look(() => isCurrent), delayMs)
    return () => {
      isCurrent = false
      clearTimeout(timer)
    }
  }, [text, delayMs])
  const isAnswered = found.text === text
  return { matches: isAnswered ? found.matches : noMatches, isSearching: !isAnswered && text !== '' }
}
