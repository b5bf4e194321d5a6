import { formatDateDmy, joinDays } from '#/core/days'
import type { Period } from './periods.ts'
import type { Branch, Pharmacy } from './pharmacy.ts'

export const SOM = "so'm"

export const capitalized = (text: string): string => text.charAt(0).toUpperCase() + text.slice(1)

/** "Bugungi savdo", "Shu oy savdo", "Bugungi savdo: Chilonzor" */
export function heading(subject: string, { name }: Period, branch?: Branch): string {
  return `${capitalized(name === 'bugun' ? 'bugungi' : name)} ${subject}${branch ? `: ${branch.nom}` : ''}`
}

export const branchName = ({ branches }: Pharmacy, id: string | null): string => branches.find((branch) => branch.id === id)?.nom ?? '—'

export const datesOf = ({ days }: Period): string => joinDays({ from: formatDateDmy(days.from), to: formatDateDmy(days.to) })

/** "kecha (31.12.2026)", "shu hafta (25.12.2026 — 31.12.2026)", or the date alone */
export function timeText(period: Period): string {
  const { name } = period
  const dates = datesOf(period)
  return name === dates ? name : `${name} (${dates})`
}
