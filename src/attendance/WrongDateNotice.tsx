import { CalendarX } from 'lucide-react'
import { useEffect, useState } from 'react'
import { type DayKey, formatDateDmy, todayYmd } from '#/core/days'
import { tashkentDate } from '#/core/tashkent'
import { Notice } from '#/core/ui/Notice'
import { backendNow, compareClocks, noteClock, steadyBackendNow } from './capture/phoneClock'

const LOOK_EVERY_MS = 20_000

function readDays() {
  const phone = todayYmd()
  const backend = tashkentDate(backendNow())
  // Whoever has read the notice sets the clock right, and what was known of it is no longer true.
  const isSetRight = noteClock().is_clock_back || tashkentDate(steadyBackendNow() ?? backendNow()) === phone
  return { phone, backend: isSetRight ? phone : backend }
}

async function compareDays() {
  if (todayYmd() !== tashkentDate(backendNow())) await compareClocks()
  return readDays()
}

/** What is entered takes the phone's date. Where the backend has another one, its author is told before money lands on a foreign day. */
export function WrongDateNotice() {
  const [days, setDays] = useState<{ phone: DayKey; backend: DayKey }>()
  useEffect(() => {
    void compareClocks().then(() => setDays(readDays()))
    const timer = setInterval(() => void compareDays().then(setDays), LOOK_EVERY_MS)
    return () => clearInterval(timer)
  }, [])
  if (!days || days.phone === days.backend) return null
  return (
    <Notice title={`Telefonda sana noto‘g‘ri: ${formatDateDmy(days.phone)}`} tone="warning" icon={CalendarX}>
      Bugun {formatDateDmy(days.backend)}. Telefon sanasini to‘g‘rilang, aks holda yozuv boshqa kunga tushadi.
    </Notice>
  )
}
