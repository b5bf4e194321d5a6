import { useEffect, useState, useSyncExternalStore } from 'react'

/** Phone width. */
export const useIsMobile = () => useIsNarrowerThan(768)
/** Phone or small tablet: no room for a side column. */
export const useIsCompact = () => useIsNarrowerThan(1024)
/** Phone or tablet: beside the menu there is no room for a whole table. */
export const useShowsCards = () => useIsNarrowerThan(1280)

function useIsNarrowerThan(width: number): boolean {
  const query = `not all and (min-width: ${width}px)` // older iPhones don't know "<"
  return useSyncExternalStore(
    (onChange) => {
      const media = window.matchMedia(query)
      media.addEventListener('change', onChange)
      return () => media.removeEventListener('change', onChange)
    },
    () => window.matchMedia(query).matches,
  )
}

/** The value once it has rested for the delay. */
export function useDebouncedValue<T>(value: T, delayMs = 300): T {
  const [rested, setRested] = useState(value)
  useEffect(() => {
    const timer = setTimeout(() => setRested(value), delayMs)
    return () => clearTimeout(timer)
  }, [value, delayMs])
  return rested
}
