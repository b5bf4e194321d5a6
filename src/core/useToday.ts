import { useSyncExternalStore } from 'react'
import { type DayKey, todayYmd } from './days'
import { tashkentDate } from './tashkent'

const LOOK_EVERY_MS = 20_000

/** Today, also when the page has been open past midnight or the phone has slept over it. */
export const useToday = (): DayKey => useSyncExternalStore(watchClock, todayYmd, todayYmd)

/** The same by the calendar in Tashkent, wherever the device is. */
export const useTashkentToday = (): DayKey => useSyncExternalStore(watchClock, () => tashkentDate(Date.now()))

/** Calls every now and then, and at once when somebody comes back to the page. Answers what ends it. */
export function watchClock(onChange: () => void) {
  const timer = setInterval(onChange, LOOK_EVERY_MS)
  document.addEventListener('visibilitychange', onChange)
  return () => {
    clearInterval(timer)
    document.removeEventListener('visibilitychange', onChange)
  }
}
