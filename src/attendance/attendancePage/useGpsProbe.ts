import { useEffect, useState } from 'react'
import { getFreshPosition } from '../capture/freshPosition'
import { isMadeUp } from './arrivalGates'

const PROBE_EVERY_MS = 60_000

type Probe = { isAvailable: boolean | null; error: string | null }

const FAILURES: Record<number, string> = { 1: 'GPS ruxsati berilmagan', 2: 'GPS yoqilmagan' }

/** Whether the phone gives its position, tried every minute. */
export function useGpsProbe(): Probe {
  const [probe, setProbe] = useState<Probe>({ isAvailable: null, error: null })
  useEffect(() => {
    let isOpen = true
    const look = async () => {
      const found = await getFreshPosition().then(
        (fix) => (isMadeUp(fix) ? "GPS ma'lumotlari shubhali" : null),
        ({ code }) => FAILURES[code] ?? 'GPS aniqlanmadi',
      )
      if (isOpen) setProbe({ isAvailable: found === null, error: found })
    }
    void look()
    const timer = setInterval(() => void look(), PROBE_EVERY_MS)
    return () => {
      isOpen = false
      clearInterval(timer)
    }
  }, [])
  return probe
}
