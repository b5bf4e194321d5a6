import { replaceEqualDeep } from '@tanstack/react-query'
import { useState } from 'react'
import type { DayKey } from '#/core/days'
import { useToday } from '#/core/useToday'

/**
 * The day of an entry: today, unless the user has chosen another. `hold` keeps the day of an entry that is being stored, so that it is
 * the same entry when it has to be tried again after midnight; whatever else is entered then is of the new day. `release` lets it go.
 */
export function useEntryDay() {
  const today = useToday()
  const [chosen, choose] = useState<DayKey>()
  const [held, setHeld] = useState<{ entry: object; day: DayKey }>()
  const dayOf = (entry: object) => chosen ?? (held && replaceEqualDeep(held.entry, entry) === held.entry ? held.day : today)
  return {
    chosen,
    choose,
    dayOf,
    hold: (entry: object) => setHeld({ entry, day: dayOf(entry) }),
    release: () => setHeld(undefined),
  }
}
