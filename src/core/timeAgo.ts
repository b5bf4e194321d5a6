/*
 * Words the time since a moment in Uzbek, rounding down; a moment later than `now` also reads
 * "hozirgina".
 */
import { MINUTE_MS } from '#/core/days'

/** "5 daqiqa oldin" */
export function timeAgo(moment: Date, now: number): string {
  const minutes = Math.floor((now - moment.getTime()) / MINUTE_MS)
  if (minutes < 1) return 'hozirgina'
  if (minutes < 60) return `${minutes} daqiqa oldin`
  const hours = Math.floor(minutes / 60)
  return hours < 24 ? `${hours} soat oldin` : `${Math.floor(hours / 24)} kun oldin`
}
