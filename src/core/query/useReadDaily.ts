import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useRef } from 'react'
import type { DayKey } from '#/core/days'
import { useToday } from '#/core/useToday'

/** Answers today. When the day changes while a page is open, everything on it is read anew: its "Bugun" is another day now. */
export function useReadDaily(): DayKey {
  const client = useQueryClient()
  const today = useToday()
  const readOn = useRef(today)
  useEffect(() => {
    if (readOn.current === today) return
    readOn.current = today
    void client.invalidateQueries({ type: 'active' })
  }, [client, today])
  return today
}
