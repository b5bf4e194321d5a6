import { tashkentParts } from '#/core/tashkent'

export type Season = 'winter' | 'spring' | 'summer' | 'autumn'

const SEASONS: readonly Season[] = ['winter', 'spring', 'summer', 'autumn']

/** By the calendar of Tashkent, also on a device that is somewhere else. */
export function seasonOf(moment: number | string | Date = Date.now()): Season {
  const month = Number(tashkentParts(moment).month)
  return SEASONS[Math.floor((month % 12) / 3)] ?? 'winter'
}

/** Whether something lies along the bottom edge, for which the header leaves room. */
export const SEASON_HAS_GROUND: Readonly<Record<Season, boolean>> = { winter: true, spring: true, summer: false, autumn: true }

const glow = (place: string, color: string, strength: number, end = '55%') =>
  `radial-gradient(circle at ${place}, hsl(${color} / ${strength}), transparent ${end})`
const background = (topRight: string, bottomLeft: string, from: string, to: string) =>
  `${topRight}, ${bottomLeft}, linear-gradient(135deg, ${from}, ${to})`

export const SEASON_BACKGROUNDS: Readonly<Record<Season, string>> = {
  winter: background(glow('100% 0', '195 80% 70%', 0.5), glow('0 100%', '230 80% 75%', 0.33), 'var(--color-primary)', 'hsl(222 75% 42%)'),
  spring: background(glow('100% 0', '190 85% 60%', 0.35), glow('0 100%', '95 65% 50%', 0.4), 'hsl(168 70% 33%)', 'hsl(200 75% 40%)'),
  summer: background(glow('92% 8%', '45 100% 65%', 0.6, '38%'), glow('0 100%', '190 90% 60%', 0.4), 'hsl(208 85% 46%)', 'hsl(222 78% 44%)'),
  autumn: background(glow('100% 0', '40 95% 60%', 0.5), glow('0 100%', '350 75% 55%', 0.4), 'hsl(24 78% 42%)', 'hsl(8 62% 38%)'),
}

export const AUTUMN_LEAF_COLORS = ['#F5B82E', '#F08C2B', '#E8642C', '#FFD45C', '#D9542A', '#F7A531', '#FFC94A', '#E97A2E', '#C9472A']

/** Numbers from 0 to 1 that look like chance and are the same on every device and every visit. */
export function seededRandoms(count: number, seed: number): number[] {
  let state = seed
  return Array.from({ length: count }, () => {
    state = (state * 9301 + 49297) % 233280
    return state / 233280
  })
}

/** The same numbers in rows, one for each thing that is drawn with them. */
export function seededRows(rows: number, width: number, seed: number): number[][] {
  const values = seededRandoms(rows * width, seed)
  return Array.from({ length: rows }, (_, row) => values.slice(row * width, (row + 1) * width))
}
