import type { Place } from '../branchArea'

/** The middle of Tashkent, for a map of which nothing better is known. */
export const DEFAULT_MAP_CENTER: Place = [41.2995, 69.2401]
