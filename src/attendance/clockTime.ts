import { formatDateTime } from '#/core/days'

/** "09:05" by the device's clock. */
export const clockTime = (moment: string | number): string => formatDateTime(moment).slice(-5)
