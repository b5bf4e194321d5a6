import { type DayKey, formatDateTime } from '#/core/days'

const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec']

/** "05 Sep" */
export const shortDate = (day: DayKey): string => `${day.slice(8, 10)} ${MONTHS[Number(day.slice(5, 7)) - 1]}`

/** "05 Sep 14:05" by the device's clock. */
export function shortMoment(moment: string): string {
  const [day = '', time] = formatDateTime(moment).split(' ')
  return `${shortDate(day.split('.').reverse().join('-'))} ${time}`
}
