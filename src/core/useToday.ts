import { useSyncExternalStore } from 'react'
import { type DayKey, todayYmd } from './days'
import { tashkentDate } from './tashkent'

const LOOK_EVERY_MS = 20_000

/** Today, also when the page has been open past midnight or the phone has slept over it. */
export const useToday = (): DayKey => useSyncExternalStore(watchCalendar, todayYmd, todayYmd)

/** The same by the calendar in Tashkent, wherever the device is. */
export const useTashkentToday = (): DayKey => useSyncExternalStore(watchCalendar, () => tashkentDate(Date.now()))

function watchCalendar(onChange: () => void) {
  const timer = setInterval(onChange, LOOK_EVERY_MS)
  document.addEventListener('visibilitychange', onChange)
  return () => {
    clearInterval(timer)
    document.removeEventListener('visibilitychange', onChange)
  }
}
