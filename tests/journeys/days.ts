// The days of people and backend, wherever the test runs.

export const dayAfter = (days: number): string =>
  new Date(Date.now() + days * 24 * 3600_000).toLocaleDateString('sv-SE', { timeZone: 'Asia/Tashkent' })
export const today = (): string => dayAfter(0)

/** "31.12.2026" */
export const inUzbek = (day: string): string => day.split('-').reverse().join('.')
