/** "09:05" by the device's clock. */
export const clockTime = (moment: string | number): string =>
  new Date(moment).toLocaleTimeString('uz-UZ', { hour: '2-digit', minute: '2-digit', hour12: false })
