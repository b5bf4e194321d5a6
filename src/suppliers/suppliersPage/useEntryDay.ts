import { useState } from 'react'
import type { DayKey } from '#/core/days'
import { useToday } from '#/core/useToday'

/**
 * The day of an entry: today, unless the user has chosen another. `hold` keeps the day of an entry that is being stored, so that it is
 * the same entry when it has to be tried again after midnight; `release` lets it go.
 */
export function useEntryDay() {
  const today = useToday()
  const [chosen, choose] = useState<DayKey>()
  const [held, setHeld] = useState<DayKey>()
  const day = chosen ?? held ?? today
  return { day, chosen, choose, hold: () => setHeld(day), release: () => setHeld(undefined) }
}
